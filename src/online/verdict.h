// Who has won a battle of two whose lines are cut. Whose own is gone for good fights on against an army that nobody
// leads, while the other one, who hears nothing any more, is given the victory. The server knows, and is asked until it
// has said so; who can't reach that one either has left the battle, as if his game had ended.
#pragma once
#include <cstdint>
#include <functional>

#include "api/server.h"
#include "engine/owner.h"

namespace online {

class Session;

class Verdict {
 public:
  struct Battle {
    std::int64_t id = 0;
    bool isHost = true;
  };
  // `told` is called when the other one has won, and when a victory that was in doubt is one.
  Verdict(engine::Owner& scene, api::Server&, const Session&, const Battle&, std::function<void()> told);

  bool isLost() const { return state == lost; }
  bool isInDoubt() const { return state == claimed; }
  bool confirms();  // our victory. False: the other one has perhaps won, too, and `told` will be called
  void close() { state = settled; }

 private:
  bool mayHaveMissedTheEnd() const;
  bool isSure() const;
  void step(), ask(), tell(), lose();

  engine::Owner& scene;
  api::Server& server;
  const Session& session;
  const Battle battle;
  const std::function<void()> told;
  enum { open, claimed, lost, settled } state = open;  // claimed: we have won here
  bool isAsking = false;
  int confirmed = 0;          // so often the server has said that nobody has won yet
  engine::Ms unanswered = 0;  // since it was heard last
};

}
