// The visibility grid for the fog of war: the cells that each side sees. They are computed again only after
// refresh(), and at most once in BattleRules::visionPeriodMs. In battles without fog, they are computed every
// BattleRules::visionPeriodWithoutFogMs, even without refresh().
#pragma once
#include <array>
#include <vector>

#include "battle/ids.h"
#include "battle/rules.h"
#include "core/geometry.h"

namespace battle {

struct World;
struct Unit;

class Vision {
 public:
  explicit Vision(World&);
  bool sees(Side side, core::Cell cell) const { return fields[int(side)].at(cell); }
  // Whether this side sees the unit: the side owns the unit, sees its cell, or the unit has just fired.
  bool shows(Side viewer, const Unit&) const;
  const core::Grid<std::uint8_t>& field(Side side) const { return fields[int(side)]; }
  int version() const { return passes; }  // increases with each rebuild
  void refresh() { wanted = true; }       // call it when a unit has joined, fired or died
  // Call it when this unit has moved or turned, has got up, or lies down by order. takeCover() doesn't call it:
  // under fire, a soldier sees as far as before until it moves or turns.
  void refresh(Unit&);
  void step(double ms);

 private:
  void rebuild();
  World& world;
  std::array<core::Grid<std::uint8_t>, 3> fields;
  bool wanted = true;
  double timer = 1e9;  // so that the first step rebuilds the grid
  int passes = 0;
};

// Where a unit stands and looks. `facing`: 1 to 8; 1 is toward larger x, 3 toward larger y.
struct Viewpoint {
  core::Cell from;
  int facing = 1;
  double vision = 0;
  bool isLying = false;
};
// The cells that a unit sees: a rectangle, most of it ahead. High ground can hide the cells behind it.
std::vector<core::Cell> visibleCells(const Viewpoint&, const BattleRules::Sight&,
                                     const core::Grid<std::uint8_t>& sightLimit);

}
