// The backup of the player's game on the server, protected by the player's name and password.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>

#include "api/account.h"
#include "api/server.h"
#include "net/connection.h"

namespace net {

// Sent on the bus when the server has stored the player's first backup, if the game made it by itself.
struct FirstBackup {};

class Backup : public engine::Owner {
 public:
  Backup(api::Server&, Connection&);

  // Outcome::unsent: the player has no password. Outcome::refused: the last backup has more battles.
  void saveGameBackup(Done = {});
  // Changes the password (an MD5 hash), then saves. If the game is refused, the new password opens the last
  // backup. So a player who has forgotten the old one can load that backup.
  void saveWithPassword(std::string password, Done);
  void doAutosave();  // saves if the last backup isn't from today, or lacks a purchase or a gift
  enum Loading {
    loaded,
    wrongLogin,
    tooManyTries,
    otherEdition,  // the backup belongs to a game of another edition
    unsaved,       // the disk is full (store::DiskFull)
    failed,        // no answer, or a damaged backup
  };
  // Replaces the player's game by the one in the backup. `password`: MD5 hash of the typed password.
  // `edition`: the backup's edition if it is another one, otherwise 0.
  void loadGameBackup(std::string login, std::string password, std::function<void(Loading, int edition)>);

 private:
  Loading restore(const api::LoadGame::Answer&);

  api::Server& server;
  Connection& connection;
  player::Player& player;
};

}
