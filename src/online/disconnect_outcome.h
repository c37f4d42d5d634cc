// Finds out who has won an online battle after the connection was lost. Both devices may have continued the
// battle alone, and each player may have won on their own device. So this class asks the server whether the
// opponent has reported a victory. If the server doesn't answer, the result stays unknown, and the game asks
// again at the base.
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
  // Calls `told` when the opponent has won, and when the result stays unknown. If claimVictory() has returned
  // false, also calls it as soon as our victory is sure.
  DisconnectOutcome(engine::Owner& scene, api::Server&, const Session&, const Battle&,
                    std::function<void()> told);

  bool isLost() const { return state == lost; }
  bool isUnheard() const { return state == unheard; }
  bool isInDoubt() const { return state == claimed; }
  // Call it when we have won on this device. True: the victory is sure. False: the opponent may have won, too,
  // and `told` will be called later.
  bool claimVictory();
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
  // `claimed`: we have won on this device, but the victory isn't sure yet. `unheard`: the result stays unknown.
  enum { open, claimed, lost, unheard, settled } state = open;
  bool isAsking = false;
  int confirmed = 0;          // how often the server has said that there is no winner yet
  engine::Ms unanswered = 0;  // ms for which the server hasn't answered
};

}
