// A small window with the result of a developers' test battle. The player can repeat the battle or go to the
// base.
#pragma once
#include "battle/outcome.h"
#include "kit/window.h"

namespace battlefield {

class EndBox : public kit::Popup {
 public:
  EndBox(engine::Parent, kit::Context&, std::string title, const std::string& reason,
         std::function<void()> again, std::function<void()> home);
};

std::string reasonOf(const core::Texts&, battle::EndReason);

}
