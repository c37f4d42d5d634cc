// A cache of precomputed paths for a level, stored beside it as cache<map_id>.txt: one line of JSON, where each
// path stands under a digest of its start and goal. Without this file the battle searches the paths of the
// mission script while it loads.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "battle/level.h"
#include "core/geometry.h"

namespace battle {

struct LevelMap;

struct PreparedPath {
  core::Cell from, to;
  int link = -1;  // a gun's index in the level's units, or a house's index in Map::buildings(); -1: neither
};

struct PathCacheFile {
  struct Entry {
    core::Cell from, to;
    std::vector<core::Cell> steps;
  };
  std::vector<Entry> paths;
  std::map<std::pair<int, int>, std::vector<PreparedPath>> events;  // by mission event and unit kind
  // For online maps. The key joins unit kind and two zones: "2412" is kind 24 from zone 1 to zone 2.
  std::map<std::string, PreparedPath, std::less<>> zones;
};

Read<PathCacheFile> readPathCache(std::string_view text, std::string name, int width, int height);
std::string writePathCache(const PathCacheFile&);

// Searches the paths between the five zones of an online map, for several kinds of soldiers and a tank.
PathCacheFile prepareZonePaths(const LevelMap&, std::uint64_t seed);

}
