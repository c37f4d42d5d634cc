#pragma once
#include "battlefield/open_battle.h"
#include "data/data.h"

namespace campaign {

struct Rewards {
  int medals = 0, steel = 0, soldiers = 0;
};

// A medal for each new goal, and a third of what the lost units cost.
Rewards rewardsFor(const data::Dictionary&, const battle::Outcome&, bool isAutoArmy);

// Writes a finished battle into the player's data, all or nothing: goals, statistics, rewards, and the units
// that come back. The windows only show what stands here already.
Rewards recordVictory(data::Data&, const battlefield::OpenBattle&, const battle::Outcome&);
void recordDefeat(data::Data&, const battlefield::OpenBattle&, const battle::Outcome&);

}
