#pragma once
#include <vector>

#include "battle/setup.h"

namespace battle {

struct World;

// A mission event that fired: who comes or goes, from which cells to which.
struct FiredEvent {
  const MissionEvent* event = nullptr;
  std::vector<core::Cell> from, to;
  std::vector<UnitId> linked;  // units already there that the event takes
};

// Carries out the mission script: spawns, marches, raids, tows, salvoes, garrisons, landings.
class Script {
 public:
  explicit Script(World&);
  void prepare(const std::vector<MissionEvent>&);  // finds the ways of all events before the battle starts
  void carryOut(const FiredEvent&);
  const PathCacheFile& prepared() const { return paths; }

 private:
  World& world;
  PathCacheFile paths;
};

}
