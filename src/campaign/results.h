#pragma once
#include "campaign/rewards.h"
#include "kit/window.h"

namespace campaign {

// What follows a campaign battle. The rewards stand in the player's data before this window opens.
void showVictory(kit::Context&, engine::App&, const battlefield::OpenBattle&, const battle::Outcome&,
                 const Rewards&);
void showDefeat(kit::Context&, engine::App&, const battlefield::OpenBattle&, const battle::Outcome&);
void showDisconnect(kit::Context&, engine::App&);  // nothing is won, lost or written

// The empty window of a result: its picture, a headline and a line below it. 860 x 690, or less high.
kit::Popup& resultFrame(kit::Context&, engine::App&, const char* picture, const std::string& headline,
                        const std::string& below, bool isWon);

}
