// The windows that show the result of a campaign battle. recordVictory() credits the payout.
#pragma once
#include "campaign/payout.h"
#include "kit/window.h"

namespace campaign {

void showVictory(kit::Context&, engine::App&, const battlefield::OpenBattle&, const battle::Outcome&,
                 const Payout&);
void showDefeat(kit::Context&, engine::App&, const battlefield::OpenBattle&, const battle::Outcome&);
void showDisconnect(kit::Context&, engine::App&);

// The looks of a result window, which is 860 wide and up to 690 high.
enum class Result {
  victory,  // rays turn behind the content, and the headline's ribbon drops in
  defeat,   // 560 high
  offer,    // like `defeat`, but 690 high
};
// Creates a result window with only a headline and, under the headline, the text `below`.
kit::Popup& resultFrame(kit::Context&, engine::App&, Result, const std::string& headline,
                        const std::string& below, bool hasCross);

}
