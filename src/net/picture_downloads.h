// Downloads pictures that the game lacks: units, maps, and the avatars of other players.
#pragma once
#include <set>
#include <string>

#include "net/connection.h"
#include "net/download.h"

namespace net {

class PictureDownloads : public engine::Owner {
 public:
  explicit PictureDownloads(Connection&);

  // Finds or downloads another player's avatar. The path is empty if there is none.
  void getAvatar(engine::Owner&, std::int64_t playerId, std::function<void(const std::filesystem::path&)>);
  // Downloads the picture of a unit, and marks it as downloaded in cached_images. `id`: the unit's row there.
  void downloadSheetImageFromServer(int id, FileDone = {});
  // Downloads all missing pictures of units, five at a time. Those that the game has already tried to show
  // come first.
  void downloadSomeSheets();

 private:
  void listNewUnits();
  void useDownloadedPictures();
  bool requestMissing(const std::string& name);             // true: the picture will be downloaded
  void getPicture(const std::string& name, FileDone = {});  // name: such as "vehicles/jagdtiger"

  Connection& connection;
  player::Player& player;
  std::set<std::string> requested;  // since the game started; a failed download isn't tried again
  std::set<std::string> coming;     // those whose download isn't over
  int unitsComing = 0;
};

}
