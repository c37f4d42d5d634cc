#pragma once
#include <deque>

#include "battle/ids.h"
#include "battle/munitions.h"
#include "battle/numbers.h"
#include "core/geometry.h"

namespace battle {

struct World;

struct Blast {
  core::Cell at;
  float damage = 0;
  float radius = BOMB_DAMAGE_RADIUS;   // picture units
  Munition munition = Munition::bomb;  // what the view shows
  Attack attack = Attack::other;
  UnitId by;
  Side side = Side::none;    // whose it is
  Side spares = Side::none;  // no area damage for this side; the centre cell is hit all the same
  bool isMine = false;       // doesn't set off other mines
  bool antiAir = false;      // a shell that came down again: only the centre cell
  bool ofLevel = false;      // a mine of the level: each device counts its harm
};

// Explosions on the ground: buildings, units around, fences,
// mines and the craters they leave. Tells event::Burst.
class Blasts {
 public:
  explicit Blasts(World&);
  void blast(const Blast&);
  void destroyOn(core::Cell, bool setOffMines);  // also what a tank does to a fence it drives over
  void crater(core::MapPoint);                   // if the ground allows one
  const std::deque<core::MapPoint>& craters() const { return holes; }  // oldest first, at most 20

 private:
  World& world;
  std::deque<core::MapPoint> holes;
};

// The walls take a blow; at the last stage the garrison comes out.
void hitBuilding(World&, BuildingId, float damage);

// Puts a destroyed building's garrison out on the nearest free cell.
void evacuate(World&, BuildingId);

}
