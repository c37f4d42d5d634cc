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
  enum Action { join, share, upload_photo };
  // `join` and `share` call the listener when the network has answered.
  void performAction(Action, std::function<void(bool isDone)> listener = {});
  bool alreadyShared = false;  // while this is true, sharing does nothing
  bool isThere() const { return network.hasNetwork(); }

 private:
  void uploadPhoto();
  kit::Context& context;
  engine::Phone& network;
};

}
