// A window of the staging editor (staging_scene.h): the developer adds units to the battle.
#pragma once
#include <vector>

#include "battle/staging.h"
#include "battlefield/field.h"
#include "engine/widgets.h"
#include "kit/window.h"

namespace devtools {

// A tap on a picture adds a unit near the middle of the visible map. All units that are added before the window
// closes form one group. The group is selected, so that the developer can move and turn it as a whole.
class Palette : public kit::Popup {
 public:
  Palette(engine::Parent, kit::Context&, battlefield::Field&, battle::Staging&);

 private:
  void addSides();
  void addUnits();
  void addUnit(int kind);
  battlefield::Field& field;
  battle::Staging& staging;
  battle::Side side = battle::Side::own;
  std::vector<engine::Box*> marks;  // one for each side; only the chosen side's is visible
  int placed = 0, group = 1;
};

}
