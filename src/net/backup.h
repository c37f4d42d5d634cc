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

  // Outcome::unsent: the player has no password. Outcome::refused: another device has saved a newer game.
  void saveGameBackup(Done = {});
  void doAutosave();  // saves if the last backup isn't from today, or lacks a purchase or a gift

  // What the player learns after saving or loading. `password` is the MD5 hash of the typed one.
  enum Result {
    saved,
    loaded,
    serverIsAhead,  // another device has saved a newer game, so this one wasn't saved
    wrongLogin,
    tooManyTries,
    otherEdition,  // the backup belongs to a game of another edition
    diskFull,      // store::DiskFull has told it
    failed,        // no answer, or a damaged backup
  };
  // Changes the password, then saves. If the server is ahead, the new password opens the last backup. So a player
  // who has forgotten the old one can load that backup.
  void saveWithPassword(std::string password, std::function<void(Result)>);
  // Replaces the player's game by the one in the backup. `edition`: the backup's edition if it is another one,
  // otherwise 0.
  void loadGameBackup(std::string login, std::string password, std::function<void(Result, int edition)>);

 private:
  bool isMadeToday() const;      // the last backup, even if it is still being sent
  bool hasAllPurchases() const;  // the server has them with the last backup
  Result restore(const api::LoadGame::Answer&, bool isOwnGame);

  api::Server& server;
  Connection& connection;
  player::Player& player;
};

}
