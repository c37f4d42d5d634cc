// Decides who has won an online battle after a lost connection. Each device may have gone on without the
// other, so both players may seem to have won. The server knows the result, and this class asks until the
// server answers. If the server can't be reached either, the result stays open until the next visit to the
// base.
#pragma once
#include <cstdint>
#include <functional>

#include "api/server.h"
#include "engine/owner.h"

namespace online {

class Session;

class DisconnectOutcome {
 public:
  struct Battle {
    std::int64_t id = 0;
    bool isHost = true;
  };
  // `told` is called when the opponent has won, when a doubtful victory is confirmed, and when the result
  // stays open.
  DisconnectOutcome(engine::Owner& scene, api::Server&, const Session&, const Battle&,
                    std::function<void()> told);

  bool isLost() const { return state == lost; }
  bool isUnheard() const { return state == unheard; }
  bool isInDoubt() const { return state == claimed; }
  bool confirms();  // confirms our victory. False: the opponent may have won, too, and `told` will be called
  void close() { state = settled; }

 private:
  bool mayHaveMissedTheEnd() const;
  bool isSure() const;
  void step(), ask(), end(bool isLost);

  engine::Owner& scene;
  api::Server& server;
  const Session& session;
  const Battle battle;
  const std::function<void()> told;
  // `claimed`: we have won on this device; `unheard`: the server didn't answer.
  enum { open, claimed, lost, unheard, settled } state = open;
  bool isAsking = false;
  int confirmed = 0;          // how often the server has said that there is no winner yet
  engine::Ms unanswered = 0;  // ms since the server's last answer
};

}
