#pragma once
#include "core/geometry.h"

namespace battle {
struct BattleSetup;
struct LevelMap;

// Armies are placed on a field of their own. On it this cell is where the level begins that side's ground.
constexpr core::Cell FIELD_START{5, 5};

// The facing (1-16) in which an army that was placed here waits for the first shot: toward the enemy.
int frontOf(const LevelMap&, core::Cell);

// Puts the placed armies in order: everybody looks to the front, and whoever was put on another one's place
// moves aside, long vehicles farther than men. Who has a facing already stands there, and stays.
void lineUp(BattleSetup&);

}
