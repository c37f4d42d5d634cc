#pragma once
#include "campaign/rewards.h"
#include "kit/window.h"

namespace campaign {

// What follows a campaign battle. The rewards stand in the player's data before this window opens.
void showVictory(kit::Context&, engine::App&, const battlefield::OpenBattle&, const battle::Outcome&,
                 const Rewards&);
void showDefeat(kit::Context&, engine::App&, const battlefield::OpenBattle&, const battle::Outcome&);
void showDisconnect(kit::Context&, engine::App&);  // nothing is won, lost or written

// The empty window of a result, with a headline and a line below it. 860 x 690, or less high.
enum class Result {
  victory,  // rays turn behind what is put into the window, and the headline's ribbon drops in
  defeat,   // 560 high
  offer,    // a defeat with room for more
};
kit::Popup& resultFrame(kit::Context&, engine::App&, Result, const std::string& headline,
                        const std::string& below, bool hasCross);

}
