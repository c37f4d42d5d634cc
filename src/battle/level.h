// The parsed and checked content of a level file: tile layers, object groups and tilesets. Some files
// are downloaded, so the parser has limits and accepts only data, no code.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace battle {

struct Tile {
  int id = 0;         // within its tileset
  std::string image;  // such as "assets/images/terrain/way1.png"
  float width = 0, height = 0;
  // For tiles that show a thing, such as a house or a fence
  bool isBuilding = false, isBridge = false, isTower = false, isDestructible = false;
  std::string ruin;  // picture of a broken fence or wall, such as "buildings/env/fence-x-broken.png"
  float offsetX = 0;
  bool sortedByFoot = false;
  // For layers that the player doesn't see: what a cell with this tile means
  int zone = 0, startOf = 0, seaWay = 0, sightLimit = 0;
  bool noArtillery = false;
  // For tiles that stand for a unit
  int unitKind = 0, side = 0;
};

struct Tileset {
  int firstId = 1;
  std::vector<Tile> tiles;
};

struct LevelObject {
  std::uint32_t tile = 0;  // without the flip bits
  bool flippedX = false, flippedY = false;
  float x = 0, y = 0;  // map units, 32 to a cell
  float rotation = 0, height = 0;
  std::string name;
  int garrisonUnit = 0, garrisonCount = 0, garrisonSide = 0;
  int trainHeading = 0;
  std::vector<int> cars;
};

struct LevelLayer {
  std::string name;
  bool isObjects = false;
  int width = 0, height = 0;
  std::vector<std::uint32_t> data;  // row by row, 0 for an empty cell
  std::vector<LevelObject> objects;
};

struct LevelFile {
  std::string name;        // without folder and ending
  std::string trenchType;  // "winter": pillboxes and the holes of dug-in vehicles get winter pictures
  std::vector<Tileset> tilesets;
  std::vector<LevelLayer> layers;

  const LevelLayer* layer(std::string_view name) const;  // the last one of this name
  const Tile* tile(std::uint32_t id) const;              // nullptr: no such tile
};

// The content of a file. If the file has an error, `problem` describes the error, and `value` is empty.
template <class T>
struct Read {
  T value;
  std::string problem;  // "level3:12: layer "NoWay" has 24 of 25 cells"
  explicit operator bool() const { return problem.empty(); }
};

Read<LevelFile> readLevel(std::string_view text, std::string name);
Read<LevelFile> readLevelFile(const std::string& path);

}
