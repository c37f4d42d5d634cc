// The client pack: all files below assets/ except the fonts, as one archive on the server. It is for devices
// that have the program without these files, or with old ones. Unpacked files are in the caches folder under
// flat names, such as "assets_images_gui_loading_hex.png". The game shows these pictures instead of its own,
// unless its own are newer.
#pragma once
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/app.h"

namespace net {

struct PackFile {
  std::string source, target;  // such as "../assets/images/gui/loading/hex.png", and the flat name
  std::uint64_t size = 0;
  bool operator==(const PackFile&) const = default;
};
using PackIndex = std::vector<PackFile>;

std::string writePackIndex(const PackIndex&);
std::optional<PackIndex> readPackIndex(std::string_view text);            // nothing: the index is invalid
bool isPackThere(const PackIndex&, const std::filesystem::path& folder);  // all files, with the right sizes

class ClientPack : public engine::Owner {
 public:
  ClientPack(engine::App&, std::string address, int edition);

  // Reads the server's index. Downloads the archive if a file of the index is missing in the caches folder, or
  // has another size there. `done` tells whether the folder has all files now.
  void fetch(std::function<void(double part)> progress, std::function<void(bool)> done);
  // Writes the index and the archive into the documents folder and to the server inside the game.
  void create(std::function<void(bool)> done);

 private:
  void download(PackIndex, std::function<void(double part)> progress, std::function<void(bool)> done);
  void show(const PackIndex&);  // the game uses these pictures from now on
  std::function<void(bool)> logged(std::function<void(bool)> done, std::string problem) const;
  const std::string address, name;  // name: file name of the index and the archive, without extension
};

}
