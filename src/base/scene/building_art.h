// Where flags, signs, chimneys, pumps and lights belong on each picture of a building. The tool that draws
// the pictures also writes these places to a file.
#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/types.h"

namespace base {

using engine::Vec;

struct Spot {
  Vec at;  // from the building's origin
  float scale = 1;
};
struct Look {                // of one picture
  std::vector<Vec> outline;  // the area that answers taps, from the middle of the picture
  std::vector<Spot> flags, signs, chimneys, pumps, lights;
};
struct Join {  // a picture that joins a building's entrance to a road of the background
  std::string picture;
  float scale = 1;
  Vec at;
};
struct KindArt {
  struct Box {
    std::string picture;
    Vec size, shift;
  };
  Vec size, shift;         // size of the picture, and its middle from the building's origin
  std::optional<Box> box;  // the scaffolding during an upgrade
  std::map<std::string, Look, std::less<>> pictures;
  std::map<std::string, std::vector<Join>, std::less<>> joins;  // by road; "3:20-11": one cell of road 3
};

class BaseArt {
 public:
  explicit BaseArt(const std::filesystem::path& resources);
  const KindArt& kind(int dictBuildingId) const;
  Vec place(std::string_view piece) const;  // place of a picture of the landscape
  std::vector<Vec> rails, buffers;          // relative to the station
  Vec cover;  // place of the picture that hides the second track until it is bought

 private:
  std::map<int, KindArt> kinds;
  std::map<std::string, Vec, std::less<>> places;
};

}
