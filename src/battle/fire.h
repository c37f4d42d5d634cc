// How units aim and fire.
#pragma once
#include "battle/unit.h"

namespace battle {
struct World;

void shoot(World&, Unit&, float ms);                        // aims, and fires the weapons that are loaded
bool isReadyToFireAt(World&, Unit&, core::Cell, float ms);  // once the gun is loaded, turns it to the cell
// A salvo or a single shell. The seed decides where the shots fall: with the same seed, the other device of an
// online battle repeats them exactly.
void fireAtCell(World&, Unit&, core::Cell, std::uint64_t seed);
}
