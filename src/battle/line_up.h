// The start positions of an army.
#pragma once
#include "core/geometry.h"

namespace battle {
struct BattleSetup;
struct LevelMap;

// Online armies are placed on a small field. Its cell FIELD_START becomes the army's start cell in the level
// (LevelMap::start).
constexpr core::Cell FIELD_START{5, 5};

// The facing (1-16) toward the enemy, for a unit that is placed on this cell.
int facingToEnemy(const LevelMap&, core::Cell);

// Turns the placed armies toward the enemy, and moves units apart that were placed too close together. Units
// that already have a facing stay as they are.
void lineUp(BattleSetup&);

}
