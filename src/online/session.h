// The battle of two people as one of their devices takes part in it: from the first call, by which they find
// each other, to the last word. It stands between the line and the battle. What comes in is checked here and
// by the battle, which asks of each report whether the other side's army could have done that.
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
    calling,   // is the other one there?
    together,  // both fight. Only what he says is heard from now on
    alone,     // nobody came, or he is gone for good: nothing more is said or heard
  };
  Session(std::unique_ptr<api::PeerConnection>, bool isHost,
          std::function<void(const std::string&)> log = {});

  void step(engine::Ms elapsed);  // each frame, before the battle's
  State state() const { return now; }
  void goAlone();                    // waits no longer
  void close() { isClosed = true; }  // the battle is over: whoever calls now wants another one
  battle::Peer peer() const;
  bool isCut() const;  // it is our own line that is lost, or we who were away
  // He was gone when we came back: perhaps he had ended the battle without us.
  bool cameBackToNobody() const;

  std::vector<battle::Report> take() { return std::exchange(heard, {}); }  // what he has told since
  void tell(const battle::Report&);

  void point(core::MapPoint);  // partners show each other where they tap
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
  std::string other;  // by which name he goes
  std::vector<battle::Report> heard;
  engine::Ms sinceCall = 0, silence = 0;
  engine::Ms absence = 0;  // our own within this silence
  double patience = 0;     // reports that may still come now
  double answers = 0;      // that we may still give now
  int dropped = 0;
};

}
