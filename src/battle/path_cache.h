// The precomputed paths of a level, from the file cache<map_id>.txt. The file is one line of JSON, in which
// the key of each path is a digest of its start and goal. Without the file, the paths of the mission script
// are searched while the battle loads.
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

struct PathEnds {
  core::Cell from, to;
  // The gun or house at the goal: its index in the level's units or in BattleMap::buildings(). -1: neither.
  int goalObject = -1;
};

struct PathCacheFile {
  struct Entry {
    core::Cell from, to;
    std::vector<core::Cell> steps;
  };
  std::vector<Entry> paths;
  std::map<std::pair<int, int>, std::vector<PathEnds>> events;  // by mission event and unit kind
  // For online maps. The key joins unit kind and two zones: "2412" is kind 24 from zone 1 to zone 2.
  std::map<std::string, PathEnds, std::less<>> zones;
};

Read<PathCacheFile> readPathCache(std::string_view text, std::string name, int width, int height);
std::string writePathCache(const PathCacheFile&);

// Searches the paths between the five zones of an online map, for several kinds of soldiers and a tank.
PathCacheFile prepareZonePaths(const LevelMap&, std::uint64_t seed);

}
