// Who has won a battle of two whose lines are cut. Whose own is gone for good fights on against an army that nobody
// leads, while the other one, who hears nothing any more, is given the victory. The server knows, and is asked until it
// has said so. Who can't reach that one either, because his own line is gone or the server, doesn't know how it has
// ended: he hears it when he is back.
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
  // `told` is called when the other one has won, when a victory that was in doubt is one, and when nobody can say.
  DisconnectOutcome(engine::Owner& scene, api::Server&, const Session&, const Battle&,
                    std::function<void()> told);

  bool isLost() const { return state == lost; }
  bool isUnheard() const { return state == unheard; }
  bool isInDoubt() const { return state == claimed; }
  bool confirms();  // our victory. False: the other one has perhaps won, too, and `told` will be called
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
  enum { open, claimed, lost, unheard, settled } state = open;  // claimed: we have won here
  bool isAsking = false;
  int confirmed = 0;          // so often the server has said that nobody has won yet
  engine::Ms unanswered = 0;  // since it was heard last
};

}
