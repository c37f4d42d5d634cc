// The result windows after a campaign battle. The rewards are credited before they open.
#pragma once
#include "campaign/rewards.h"
#include "kit/window.h"

namespace campaign {

void showVictory(kit::Context&, engine::App&, const battlefield::OpenBattle&, const battle::Outcome&,
                 const Rewards&);
void showDefeat(kit::Context&, engine::App&, const battlefield::OpenBattle&, const battle::Outcome&);
void showDisconnect(kit::Context&, engine::App&);  // the battle doesn't count

// The looks of a result window, which is 860 wide and up to 690 high.
enum class Result {
  victory,  // rays turn behind the content, and the headline's ribbon drops in
  defeat,   // 560 high
  offer,    // a defeat with room for an offer
};
// Creates an empty result window with a headline and the text `below` under it.
kit::Popup& resultFrame(kit::Context&, engine::App&, Result, const std::string& headline,
                        const std::string& below, bool hasCross);

}
