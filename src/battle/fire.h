// How units aim and fire: at their targets, and at cells (barrages).
#pragma once
#include "battle/unit.h"

namespace battle {
struct World;

void shoot(World&, Unit&, float ms);  // aims, and fires the weapons that are loaded
// Fires a salvo or a single shell. The seed decides where the shots fall: with the same seed, the other
// device of an online battle repeats them exactly.
void fireAtCell(World&, Unit&, core::Cell, std::uint64_t seed);
void startBarrage(Unit&, core::Cell, UnitId target = {});  // on a cell or, with `target`, on a unit
// One frame of a unit that fires at cells. True: it doesn't follow its path or fire at units in this frame.
bool stepBarrage(World&, Unit&, float ms);
}
