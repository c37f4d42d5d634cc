// Connects a battle with the player's account: the general's bonuses before it, losses and statistics after
// it.
#pragma once
#include "battle/battle.h"
#include "battle/referee.h"
#include "player/player.h"

namespace store::dict {
struct Gadget;
}

namespace battlefield {

battle::General currentGeneral(const player::Player&);
// Adds a gadget and its bonus for one kind of unit. Bonuses for all units are already in the general's rates.
void applyGadget(battle::General&, const store::dict::Gadget&);

// Stores which units are still alive. If the game ends before the battle does, they return to the player's
// stock at the next start. Call it each second.
void saveSurvivors(player::Player&, const battle::Battle&);
// Like saveSurvivors(), for a hired army: the price of its survivors is paid back.
void saveHireRefund(player::Player&, const battle::Battle&, int price);

// Adds the units lost and destroyed in a battle to the player's statistics and quests, however it ended.
void countLosses(player::Player&, const battle::Tally&);
struct DuelKind {
  int gameType = 1;  // 1: fight for zones, 2: hunt for a tank
  bool isBaseArmy = false;
  bool isChosenOpponent = false;  // a friend was challenged by name: the victory doesn't count for the clan
};
void countDuel(player::Player&, const battle::Outcome&, const DuelKind&);

}
