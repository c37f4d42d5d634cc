// Barrages: a long-range gun or launcher fires at a cell again and again. Only these functions change
// Unit::barrage.
#pragma once
#include "battle/unit.h"

namespace battle {
struct World;
class Units;
class Vision;

// The least and the greatest screenDistance() to a cell that this gun or launcher can fire at. With a certain
// gadget of its general, it can fire at all cells.
struct BarrageRange {
  float least, greatest;
  bool contains(float distance) const { return distance >= least && distance <= greatest; }
};
BarrageRange barrageRange(const Unit&);
// Does this side see the cell, and would shells there only hit its own units, as far as it knows?
bool hitsOnlyFriends(const Units&, const Vision&, Side, core::Cell);

// On a cell or, with `target`, on a unit. If the unit is already firing, it goes on with this target.
void startBarrage(Unit&, core::Cell, UnitId target = {});
// Fires a number of salvos, each on a random one of these cells.
void startSalvos(World&, Unit&, const std::vector<core::Cell>&, int salvos);
void stopBarrage(Unit&);
// Computer-controlled long-range guns in range fire back at this unit.
void fireBackAt(World&, UnitId by);
// One step of a unit that fires at cells. True: it doesn't follow its path or fire at units in this step.
bool stepBarrage(World&, Unit&, float ms);
}
