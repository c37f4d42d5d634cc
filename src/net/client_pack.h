// Everything below assets/ but the fonts, as one archive on the game's server, for a device that got the
// program without it or with old files. Unpacked files lie in the caches folder under flat names, such as
// "assets_images_gui_loading_hex.png", where the game finds its pictures first.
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
  std::string source, target;  // "../assets/images/gui/loading/hex.png" and the flat name
  std::uint64_t size = 0;
  bool operator==(const PackFile&) const = default;
};
using PackIndex = std::vector<PackFile>;

std::string writePackIndex(const PackIndex&);
std::optional<PackIndex> readPackIndex(std::string_view text);  // nothing: a part of it makes no sense
bool isPackThere(const PackIndex&, const std::filesystem::path& folder);  // all files, with their sizes

class ClientPack : public engine::Owner {
 public:
  ClientPack(engine::App&, std::string address, int edition);

  // Looks what the server has, and fetches it when something is missing here. `done` tells whether all is
  // there.
  void fetch(std::function<void(double part)> progress, std::function<void(bool)> done);
  // Builds index and archive in the documents folder. The server inside the game hands them out, too.
  void create(std::function<void(bool)> done);

 private:
  void download(PackIndex, std::function<void(double part)> progress, std::function<void(bool)> done);
  void show(const PackIndex&);  // from now on the game draws these pictures
  std::function<void(bool)> told(std::function<void(bool)> done, std::string problem) const;
  const std::string address, name;  // of both files, without ending
};

}
