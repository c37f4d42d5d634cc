// Downloads levels, and the path caches that belong to them, into the caches folder.
#pragma once
#include <set>
#include <string>

#include "net/connection.h"
#include "net/download.h"

namespace net {

class LevelDownloads : public engine::Owner {
 public:
  explicit LevelDownloads(Connection&);

  // Checks the downloaded text; unset: accepts everything.
  std::function<bool(std::string_view text)> isLevel;
  void getMissionLevel(engine::Owner&, std::string level, FileDone);
  void getOnlineLevel(engine::Owner&, std::string level, FileDone);

  // Downloads the mission's path cache: paths that were searched beforehand. It is downloaded again after each
  // update of the game.
  void getMissionPathCache(int mission, bool isPacked, FileDone = {});

 private:
  void getLevel(engine::Owner&, std::string_view folder, std::string level, FileDone);
  void getPathCache(std::string level, FileDone);
  const std::string& levelsVersion();

  Connection& connection;
  player::Player& player;
  std::set<std::string, std::less<>> freshLevels;  // downloaded since the game started
  std::string version;                             // empty until levelsVersion() is called
};

}
