#pragma once
#include "kit/window.h"

namespace battlefield {

// For battles without a result window of their own: says how it ended, and leads to another try or home.
class EndBox : public kit::Popup {
 public:
  EndBox(engine::Parent, kit::Context&, std::string text, std::function<void()> again,
         std::function<void()> home);
};

}
