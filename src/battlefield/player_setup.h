#pragma once
#include "battle/battle.h"
#include "battle/referee.h"
#include "player/player.h"

namespace store::dict {
struct Gadget;
}

namespace battlefield {

// The player's general with his skills and gadgets, as a battle wants them.
battle::General currentGeneral(const player::Player&);
// His rates know of those that work for all units.
void applyGadget(battle::General&, const store::dict::Gadget&);

// Should the game end before the battle does, those who live now come home at the next start. Asked each second.
void keepLiving(player::Player&, const battle::Battle&);
void keepHire(player::Player&, const battle::Battle&,
              int price);  // and the price of a hired army's survivors is his

// What a battle adds to the player's statistics and quests, however it ended.
void countLosses(player::Player&, const battle::Tally&);
// Beside that, what a battle of two players adds to the big quests, and to the player's clan.
struct DuelKind {
  int gameType = 1;  // as in battle::OnlineTerms
  bool isBaseArmy = false;
  bool isChosenOpponent = false;  // challenged by name: no victory for the clan
};
void countDuel(player::Player&, const battle::Outcome&, const DuelKind&);

}
