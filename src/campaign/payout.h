// Saves what a finished campaign battle has changed: the army, objectives, money and statistics.
#pragma once
#include "battlefield/open_battle.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace campaign {

struct Payout {
  int medals = 0, steel = 0, soldiers = 0;
};

// A medal for each new objective, and a third of the price of the lost units. `isAutoArmy`: a ready army has
// fought, so nothing is repaid for losses.
Payout payoutFor(const store::Dictionary&, const battle::Outcome&, bool isAutoArmy);

// Saves a victory in one transaction: objectives, statistics, payout and surviving units. Returns nullopt if
// it couldn't be saved; then try again.
std::optional<Payout> recordVictory(player::Player&, const battlefield::OpenBattle&, const battle::Outcome&);
void recordDefeat(player::Player&, const battlefield::OpenBattle&, const battle::Outcome&);

}
