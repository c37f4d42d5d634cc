// Stores a battle's losses and statistics in the saved game.
#pragma once
#include "battle/battle.h"
#include "battle/referee.h"
#include "player/player.h"

namespace battlefield {

// Removes the fallen units from the saved game. If the game is closed during the battle, the player gets the
// living units back at the next start. Call it each second.
void saveSurvivors(player::Player&, const battle::Battle&);
// Saves the refund for a hired army that cost `price`: the share of its living units. If the game ends before
// the battle does, the player gets the refund at the next start. Call it each second.
void saveHireRefund(player::Player&, const battle::Battle&, int price);

// Adds a battle's losses and kills to the player's statistics, and the kills also to the daily tasks.
void countLosses(player::Player&, const battle::Tally&);
struct DuelKind {
  bool isHunt = false;  // for the super-heavy tank; otherwise a fight for zones
  bool isBaseArmy = false;
};
void countDuel(player::Player&, const battle::Outcome&, const DuelKind&);

}
