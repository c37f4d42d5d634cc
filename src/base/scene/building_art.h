// Sizes and places of the pictures of the base: buildings with their flags, signs, smoke, pumps and lights,
// pieces of roads, and the landscape. tools/art_world draws the pictures and writes these numbers to a file.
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
  Vec at;  // from the middle of the building's footprint
  float scale = 1;
};
struct Look {
  std::vector<Vec> outline;  // corners of the area that answers taps, counted from the middle of the picture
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
  Vec size, shift;         // shift: from the middle of the footprint to the middle of the picture
  std::optional<Box> box;  // the scaffolding during an upgrade
  std::map<std::string, Look, std::less<>> pictures;
  // The key is a road ("3") or a cell of a road ("3:20-11"). If both exist, the pictures for the cell are
  // drawn.
  std::map<std::string, std::vector<Join>, std::less<>> joins;
};

class BaseArt {
 public:
  explicit BaseArt(const std::filesystem::path& resources);
  const KindArt& kind(int id) const;
  // The position of a landscape picture. If the picture is for land that was added to the base, x = 0 is the
  // left edge of that land.
  Vec place(std::string_view piece) const;
  // Positions of the station's pictures, measured from the middle of its footprint. `buffers`: at the ends of
  // the tracks. `cover`: the picture that hides the second track until the player buys that track.
  std::vector<Vec> rails, buffers;
  Vec cover;

 private:
  std::map<int, KindArt> kinds;
  std::map<std::string, Vec, std::less<>> places;
};

}
