// The menu of buildings that can be built: a strip of tiles in two rows.
#pragma once
#include <map>

#include "home/deals.h"
#include "kit/window.h"
#include "kit/windows.h"
#include "player/player.h"

namespace kit {
class Pane;
}

namespace base {

class ConstructionMenu : public kit::Popup {
 public:
  ConstructionMenu(engine::Parent, kit::Context&);

 private:
  void tile(engine::Group&, int kind);
  kit::Button& addButton(const kit::Pane& foot, int kind, const home::Construction&);
  void choose(int kind);
  void guide();
  player::Player& player;
  std::map<int, const kit::Button*> buttons;  // by the kind of building
};

}
