// The backup of the player's game on the server, protected by the player's name and password.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>

#include "api/account.h"
#include "net/connection.h"

namespace net {

// Sent on the bus when the server has stored the player's first backup.
struct FirstBackup {};

class Backup : public engine::Owner {
 public:
  Backup(api::Gateway&, Connection&);

  // Refused while the player has no password, and if the last backup has more battles.
  void saveGameBackup(Done = {});
  // Saves if the last backup isn't from today, or lacks a purchase or a gift. `isForced`: saves in any case.
  void doAutosave(bool isForced = false);
  // Replaces the player's game by the one in the backup. `password`: MD5 hash of the typed password.
  void loadGameBackup(std::string login, std::string password, Done);
  int otherEdition = 0;  // the backup's edition if it differs from this game's; otherwise 0

 private:
  std::string gameData() const;
  Outcome restore(const api::LoadGame::Answer& account, const nlohmann::json& backup);

  api::Gateway& gateway;
  Connection& connection;
  player::Player& player;
};

}
