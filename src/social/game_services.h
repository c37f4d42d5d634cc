// Signs the player in at the platform's game services.
#pragma once
#include "engine/app.h"
#include "kit/context.h"
#include "net/client.h"

namespace social {

struct SignedIn {};  // sent on the bus after the player has signed in

class GameServices : public engine::Owner {
 public:
  GameServices(engine::App& app, kit::Context& context, net::Client& client, engine::Phone& phone)
      : Owner(app), context(context), client(client), phone(phone) {}
  void signIn();

 private:
  void sendPicture(const std::string& address);
  kit::Context& context;
  net::Client& client;
  engine::Phone& phone;
};

}
