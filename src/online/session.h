// One device's side of an online battle: the connection to the opponent's device, from the first contact to
// the last report. It passes reports between the relay and the battle. Incoming ones are checked here for
// their form, and by the battle for plausibility.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "api/peer_connection.h"
#include "battle/peer/report.h"
#include "battle/rules.h"
#include "engine/types.h"

namespace online {

class Session {
 public:
  enum State : std::uint8_t {
    calling,   // waits for the opponent's device
    together,  // both fight; only the opponent's messages are accepted from now on
    alone,     // the opponent didn't come, or a connection is lost; nothing more is sent or received
  };
  Session(std::unique_ptr<api::PeerConnection>, bool isHost,
          std::function<void(const std::string&)> log = {});

  void step(engine::Ms elapsed);  // call it each frame, before the battle's step
  State state() const { return now; }
  void goAlone();  // stops waiting for the opponent
  // The battle is over: the opponent's device gets no answer any more if it asks to join.
  void close() { isClosed = true; }
  battle::Peer peer() const;
  bool isCut() const;  // our own connection was lost, or this device was paused
  // The opponent was gone when our connection returned, so the battle may have ended without us.
  bool cameBackToNobody() const;

  // Reports received since the last call.
  std::vector<battle::Report> take() { return std::exchange(heard, {}); }
  void tell(const battle::Report&);

  void point(core::MapPoint);  // sends where the player taps; partners show this to each other
  std::function<void(core::MapPoint)> pointed;

 private:
  void hear(const api::Message&);
  void begin(const std::string& owner);
  void drop(const std::string& what);

  std::unique_ptr<api::PeerConnection> connection;
  const bool isHost;
  const std::function<void(const std::string&)> log;
  State now = calling;
  bool wasCut = false, isClosed = false;
  std::string other;  // the opponent's name on the relay
  std::vector<battle::Report> heard;
  engine::Ms sinceCall = 0, silence = 0;
  engine::Ms absence = 0;  // ms of this silence in which we ourselves were offline
  double reportsLeft = 0;  // how many more reports the rate limit accepts now
  double answersLeft = 0;  // how many more answers may be sent now
  int dropped = 0;
};

}
