// The start positions of an army.
#pragma once
#include "core/geometry.h"

namespace battle {
struct BattleSetup;
struct LevelMap;

// The cell of the placement field that lies on the army's start cell (LevelMap::start) in the level.
constexpr core::Cell FIELD_START{5, 5};

// The facing (1-16) in which placed units wait: toward the enemy.
int frontOf(const LevelMap&, core::Cell);

// Turns the placed armies to the front, and moves units apart that were placed on the same cell, long
// vehicles farther than soldiers. Units with a facing stay as they are.
void lineUp(BattleSetup&);

}
