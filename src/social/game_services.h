// Signs the player in at the platform's game services.
#pragma once
#include "engine/app.h"
#include "kit/context.h"
#include "net/client.h"

namespace social {

struct GPGCSuccess {};  // sent on the bus after the player has signed in

class User : public engine::Owner {
 public:
  User(engine::App& app, kit::Context& context, net::Client& client, engine::Phone& services)
      : Owner(app), context(context), client(client), services(services) {}
  void init();  // signs in

 private:
  void sendPicture(const std::string& address);
  kit::Context& context;
  net::Client& client;
  engine::Phone& services;
};

}
