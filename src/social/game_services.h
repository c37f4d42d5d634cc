// The player as the game services of his platform know him.
#pragma once
#include "engine/app.h"
#include "kit/context.h"
#include "net/client.h"

namespace social {

struct GPGCSuccess {};  // on the bus: he is signed in, and his number is stored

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
