// The panel with the player's army at the right edge of the screen. The base beside it can still be used.
#pragma once
#include "engine/widgets.h"
#include "kit/context.h"

namespace base {

class ArmyPanel : public engine::Group {
 public:
  ArmyPanel(engine::Parent, kit::Context&);

 private:
  void rebuild();
  void addUnit(engine::Group& cell, int id, int number);
  void close();
  bool isClosing = false;
  kit::Context& context;
  engine::Group* slider;
  engine::ScrollView* list;
  engine::Group* footer;
};

}
