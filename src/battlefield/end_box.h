#pragma once
#include "battle/outcome.h"
#include "kit/window.h"

namespace battlefield {

// For battles without a result window of their own: says how it ended, and leads to another try or home.
class EndBox : public kit::Popup {
 public:
  EndBox(engine::Parent, kit::Context&, std::string title, const std::string& reason,
         std::function<void()> again, std::function<void()> home);
};

// Why a battle was lost.
std::string reasonOf(const core::Texts&, battle::EndReason);

}
