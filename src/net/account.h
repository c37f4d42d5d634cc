// The player's account on the game server: registration, the player's data there, and push notifications from
// the server.
#pragma once
#include <string>
#include <vector>

#include "api/account.h"
#include "net/connection.h"

namespace net {

class Account : public engine::Owner {
 public:
  Account(api::Gateway&, Connection&);

  // If a registration is already running, waits for it, because each one gives the player a new id. After a
  // failure, tries again later.
  void registerUser(Done = {});
  void getMyData(Done = {});  // stores what the server knows of the player

  // Push notifications that the server sends after `seconds`.
  void remind(std::int64_t seconds, std::string text);
  void remind(const std::vector<std::int64_t>& seconds, std::string text);

  // These two tell the server how the player found the game. A setting then marks the report as sent.
  void sendReferer(std::string referer);
  void sendAdID(std::string advertisingId);

 private:
  bool storeData(const api::GetMyData::Answer&);

  api::Gateway& gateway;
  Connection& connection;
  player::Player& player;
  std::vector<Done> waiting;    // for the answer to the running registration
  engine::Ms untilNextTry = 0;  // pause before the next attempt to register; 0: no attempt is planned
};

}
