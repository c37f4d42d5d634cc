#pragma once
#include "engine/widgets.h"
#include "kit/context.h"

namespace battlefield {

// The five objectives of a mission side by side, with those that the player has reached already. Shows one
// after the other by itself until somebody touches it. Its origin is the middle of its left edge.
class Objectives : public engine::Group {
 public:
  Objectives(engine::Parent, kit::Context&, int mission, bool isPacked);

 private:
  void add(kit::Context&, int number, const std::string& title, const std::string& text, bool isReached);
  engine::ScrollView* strip;
  double lastTouch = -1e9;
  int shown = 1, direction = 1;
};

}
