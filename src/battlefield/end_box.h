// A small result window for developers' test battles, which have no result screen of their own. It offers
// another try, or the way home.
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
