// Opens the award window, and the online window's pages for wars and the cup, with invented data on any day of
// the week.
#pragma once
#include "kit/context.h"
#include "kit/open_windows.h"

namespace devtools {

void openAward(kit::Context&, kit::Group& view, kit::open::Award::Occasion);
void openRace(kit::Context&, kit::Group& view);
void openRoyalBattle(kit::Context&, kit::Group& view);
void openBattleOfTheBest(kit::Context&, kit::Group& view);
void openRecruitment(kit::Context&, kit::Group& view);  // as if the player were invited to the cup

}
