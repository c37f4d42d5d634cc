#pragma once
#include "battlefield/open_battle.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace campaign {

struct Rewards {
  int medals = 0, steel = 0, soldiers = 0;
};

// A medal for each new goal, and a third of what the lost units cost.
Rewards rewardsFor(const store::Dictionary&, const battle::Outcome&, bool isAutoArmy);

// Writes a finished battle into the player's data, all or nothing: goals, statistics, rewards, and the units
// that come back. The windows only show what stands here already. Nothing: the disk refused, so it is still owed.
std::optional<Rewards> recordVictory(player::Player&, const battlefield::OpenBattle&, const battle::Outcome&);
void recordDefeat(player::Player&, const battlefield::OpenBattle&, const battle::Outcome&);

}
