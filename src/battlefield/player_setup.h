// Reads the general's bonuses for a battle from the saved game, and stores the battle's losses and statistics
// there.
#pragma once
#include "battle/battle.h"
#include "battle/referee.h"
#include "battle/setup.h"
#include "player/player.h"

namespace store::dict {
struct Gadget;
}

namespace battlefield {

battle::General currentGeneral(const player::Player&);
// Gives the general a gadget. If the gadget's bonus is for one kind of unit only, adds the bonus, too.
// Bonuses for all units are already in General::skillPoints.
void applyGadget(battle::General&, const store::dict::Gadget&);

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
