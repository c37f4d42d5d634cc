// Mines. A unit of the other side that comes near sets a mine off. An explosion on the mine's cell or beside it
// can set it off, too, but not the explosion of another mine. A mine explodes a second after it was set off.
// Enemy mines are invisible until they are set off.
#pragma once
#include <vector>

#include "battle/ids.h"
#include "core/geometry.h"

namespace battle {
struct World;
struct Unit;

struct Mine {
  MineId id;
  Side side = Side::own;
  core::MapPoint at;
  core::Cell cell;
  float damage = 0;
  Controller laidBy = Controller::script;  // script: from the level or its mission script
  float fuseMs = -1;                       // time since the mine was set off; -1: not yet
  bool armed() const { return fuseMs < 0; }
};
constexpr float MINE_REACH = 50;  // a unit sets off a mine if screenDistance() is less

class Mines {
 public:
  explicit Mines(World& world) : world(world) {}
  MineId lay(Side, core::MapPoint, float damage, Controller);
  void setOffOn(core::Cell);                    // sets off all mines on this cell, of both sides
  void setOffNear(core::MapPoint by, Side of);  // a unit at `by` sets off one nearby mine of the other side
  void step(double ms);
  const std::vector<Mine>& all() const { return lying; }
  const Mine* find(MineId) const;

 private:
  World& world;
  std::vector<Mine> lying;
  std::uint32_t count = 0;
};

// The crew of a minelayer begins to work. Three seconds later, stepUnit() calls finishLayingMine().
void startLayingMine(World&, Unit& minelayer);
void finishLayingMine(World&, Unit& minelayer);

}
