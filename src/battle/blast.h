// Explosions on the ground: they damage buildings and units, break fences, set off mines and leave craters.
#pragma once
#include <deque>

#include "battle/constants.h"
#include "battle/ids.h"
#include "battle/munitions.h"
#include "core/geometry.h"

namespace battle {

struct World;

struct Blast {
  core::Cell at;
  float damage = 0;
  // The damage ends at this distance (see BattleRules::blastsByScreenDistance).
  float radius = BOMB_DAMAGE_RADIUS;
  // Mines don't set off other mines. Flak that bursts on the ground damages only the centre cell.
  Munition munition = Munition::bomb;
  Attack attack = Attack::other;
  UnitId by;
  Side side = Side::none;    // whose shell, bomb or mine it is; none: a mine of the level
  Side spares = Side::none;  // this side takes no damage, except on the centre cell
};

class Blasts {
 public:
  explicit Blasts(World&);
  void blast(const Blast&);
  // Breaks the fence on this cell, and sets off the mines there if `setOffMines` is set.
  void destroyOn(core::Cell, bool setOffMines);
  void addCrater(core::MapPoint);  // adds a crater if the ground is suitable and no other crater is near
  const std::deque<core::MapPoint>& craters() const { return holes; }  // oldest first, at most 20

 private:
  void damageAround(const Blast&);
  World& world;
  std::deque<core::MapPoint> holes;
};

// Damages a building. If this destroys it, its garrison comes out. A hit that only the other device counts
// (countsHit()) leaves 1 hit point, and that device reports the ruin.
void hitBuilding(World&, BuildingId, float damage, Side blastOf = Side::none);

}
