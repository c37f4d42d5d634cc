// The places of flags, signs, chimneys, pumps and lights on each picture of a building. The tool that draws the
// pictures also writes the file with these places, so that they agree.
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
struct Join {  // a piece of road between an entrance and a road of the ground picture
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
  std::optional<Box> box;  // the scaffolding
  std::map<std::string, Look, std::less<>> pictures;
  std::map<std::string, std::vector<Join>, std::less<>> joins;  // by road; "3:20-11" is one cell of road 3
};

class BaseArt {
 public:
  explicit BaseArt(const std::filesystem::path& resources);
  const KindArt& kind(int dictBuildingId) const;
  Vec place(std::string_view piece) const;  // where a loose piece of the land lies
  std::vector<Vec> rails, buffers;          // from the station's origin
  Vec cover;                                // of the picture over the second track

 private:
  std::map<int, KindArt> kinds;
  std::map<std::string, Vec, std::less<>> places;
};

}
