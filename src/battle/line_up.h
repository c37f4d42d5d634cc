#pragma once
#include "core/geometry.h"

namespace battle {
struct BattleSetup;
struct LevelMap;

// The facing (1-16) in which an army that was placed here waits for the first shot: toward the enemy.
int frontOf(const LevelMap&, core::Cell);

// Puts the placed armies in order: everybody looks to the front, and whoever was put on another one's place
// moves aside, long vehicles farther than men.
void lineUp(BattleSetup&);

}
