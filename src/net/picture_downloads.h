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

  // Another player's avatar in the caches folder; an empty path if there is none.
  void getAvatar(engine::Owner&, std::int64_t playerId, std::function<void(const std::filesystem::path&)>);
  // The picture of a unit. `id`: its row in cached_images, which then says that the picture is there.
  void downloadSheetImageFromServer(int id, FileDone = {});
  // All missing pictures of units, five at a time. Those that the game has already tried to show come first.
  void downloadSomeSheets();

 private:
  void useDownloadedPictures();
  bool requestMissing(const std::string& name);             // true: the picture will come
  void getPicture(const std::string& name, FileDone = {});  // "vehicles/tiger"

  Connection& connection;
  player::Player& player;
  std::set<std::string> requested;  // since the game started, so that a missing picture isn't requested again
  int unitsComing = 0;
};

}
