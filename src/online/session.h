// The connection to the other player's device during an online battle. The devices send each other reports
// about the battle. Session checks the form of incoming reports; the battle checks whether they can be true.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "api/peer_connection.h"
#include "battle/peer/report.h"
#include "core/token_bucket.h"
#include "engine/types.h"

namespace online {

class Session {
 public:
  enum State : std::uint8_t {
    calling,   // waits for the other device
    together,  // both players fight; messages from anybody else are ignored
    alone,  // the other player didn't come, or the two devices have lost each other; the connection is closed
  };
  Session(std::unique_ptr<api::PeerConnection>, bool isHost,
          std::function<void(const std::string&)> log = {});

  void step(engine::Ms elapsed);  // call it each frame, before the battle's step
  State state() const { return current; }
  void goAlone();  // closes the connection; the state becomes `alone`
  // Call it when the battle is over, so that the host no longer answers guests who ask to join.
  void refuseGuests() { isClosed = true; }
  battle::Connection connectionState() const;
  // The other device is silent because of us: this one was offline or paused for most of the silence, or shortly
  // before it.
  bool isCut() const;

  // The reports received since the last take().
  std::vector<battle::Report> take() { return std::exchange(heard, {}); }
  void tell(const battle::Report&);

  // Partners in a tank hunt see each other's taps: point() sends a tap, `pointed` gets the partner's taps.
  void point(core::MapPoint);
  std::function<void(core::MapPoint)> pointed;

 private:
  void hear(const api::Message&);
  void begin(const std::string& sender);
  void drop(const std::string& what);

  std::unique_ptr<api::PeerConnection> connection;
  const bool isHost;
  const std::function<void(const std::string&)> log;
  State current = calling;
  bool isClosed = false;
  std::string other;  // api::Message::sender of the other player's messages
  std::vector<battle::Report> heard;
  engine::Ms sinceCall = 0, silence = 0;
  engine::Ms absence = 0;  // how long this device was offline or paused since the other one's last answer
  // Limits for the other player's reports and taps, and for answers to the other player's questions. An army
  // of 35 units sends about 40 reports a second, or more in a fight. The relay disconnects clients that send too
  // much.
  core::TokenBucket reportLimit{2000, 400}, answerLimit{10, 10};
  int dropped = 0;
};

}
