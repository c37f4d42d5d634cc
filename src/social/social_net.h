// Connects to the player's social network: joins the community, shares the game, and copies the player's name
// and photo from there.
#pragma once
#include "engine/app.h"
#include "kit/context.h"

namespace social {

class SocialNet : public engine::Owner {
 public:
  SocialNet(engine::App& app, kit::Context& context, engine::Phone& network)
      : Owner(app), context(context), network(network) {}
  // Both call `done` when the network has answered.
  void joinCommunity(std::function<void(bool isDone)> done);
  void share(std::function<void(bool isDone)> done);
  void copyProfile();          // name and photo
  bool alreadyShared = false;  // while this is true, share() does nothing
  bool isAvailable() const { return network.hasNetwork(); }

 private:
  kit::Context& context;
  engine::Phone& network;
};

}
