// The player's controls in a battle: group bar and action panel, connected to the battlefield and to each
// other.
#pragma once
#include "battlefield/action_panel.h"
#include "battlefield/group_bar.h"

namespace battlefield {

class CommandPanel : public engine::Group {
 public:
  CommandPanel(engine::Parent, kit::Context&, Field&, int slots = 0);  // `slots`: see GroupBar
  GroupBar& groups;
  ActionPanel& actions;
  void close();  // the battle is over: controls fade, and taps give no more orders

 private:
  Field& field;
};

}
