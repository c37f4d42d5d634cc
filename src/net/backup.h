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

  // Outcome::unsent: the player has no password. Outcome::refused: the last backup has more battles.
  void saveGameBackup(Done = {});
  // Saves if the last backup isn't from today, or lacks a purchase or a gift. `isForced`: saves in any case.
  void doAutosave(bool isForced = false);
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
  std::string gameData() const;
  Loading restore(const api::LoadGame::Answer&);

  api::Gateway& gateway;
  Connection& connection;
  player::Player& player;
};

}
