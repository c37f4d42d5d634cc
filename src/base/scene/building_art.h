// How the base's buildings are put together: where flags, chimneys, pumps and signs sit on each picture.
// Written by the tool that draws the pictures, so code and pictures agree.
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
  std::vector<Vec> outline;  // what answers a tap; from the middle of the picture
  std::vector<Spot> flags, signs, chimneys, pumps, lights;
};
struct Join {  // a bit of road that closes the gap between an entrance and a road of the ground picture
  std::string picture;
  float scale = 1;
  Vec at;
};
struct KindArt {
  struct Box {
    std::string picture;
    Vec size, shift;
  };
  Vec size, shift;         // of the picture; its middle from the building's origin
  std::optional<Box> box;  // scaffolding
  std::map<std::string, Look, std::less<>> pictures;
  std::map<std::string, std::vector<Join>, std::less<>> joins;  // by road, "3:20-11" for one cell of it
};

class BaseArt {
 public:
  explicit BaseArt(const std::filesystem::path& resources);
  const KindArt& kind(int dictBuildingId) const;
  Vec place(std::string_view piece) const;  // of a loose piece of the land
  std::vector<Vec> rails, buffers;          // from the station's origin
  Vec cover;                                // over the second track

 private:
  std::map<int, KindArt> kinds;
  std::map<std::string, Vec, std::less<>> places;
};

}
