#pragma once
#include "battlefield/action_panel.h"
#include "battlefield/group_bar.h"

namespace battlefield {

// What a player commands with: group bar and action panel, wired to a field and to each other. A scene adds
// its other controls to it.
class CommandPanel : public engine::Group {
 public:
  CommandPanel(engine::Parent, kit::Context&, Field&, int places = 0);  // places: as GroupBar takes them
  GroupBar& groups;
  ActionPanel& actions;
  std::function<void(const battle::Event&)> heard;  // every event, after the groups
  void close();  // the battle is over: nobody commands any more, and the controls fade

 private:
  Field& field;
};

}
