// Shows the online window's pages for wars and cups with invented players, because there is no war on most
// days.
#pragma once
#include "kit/context.h"

namespace devtools {

void openRace(kit::Context&, kit::Group& view);
void openRoyalBattle(kit::Context&, kit::Group& view);
void openBattleOfTheBest(kit::Context&, kit::Group& view);
void openRecruitment(kit::Context&, kit::Group& view);  // as if the player were invited to the cup

}
