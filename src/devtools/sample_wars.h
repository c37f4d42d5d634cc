#pragma once
#include "kit/context.h"

namespace devtools {

// The pages of the online window on which clans and the best fight. Most days nobody does, so they show made-up
// fighters for some minutes.
void openRace(kit::Context&, kit::Group& view);
void openRoyalBattle(kit::Context&, kit::Group& view);
void openBattleOfTheBest(kit::Context&, kit::Group& view);
void openRecruitment(kit::Context&, kit::Group& view);  // as if a cup invited the player

}
