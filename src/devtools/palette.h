// The window from which the staging editor takes units.
#pragma once
#include "battle/staging.h"
#include "battlefield/field.h"
#include "engine/widgets.h"
#include "kit/window.h"

namespace devtools {

// Each tap adds a unit in the middle of the visible map. The units that are added before the window closes
// form a group and are selected, so that they can be moved and turned together.
class Palette : public kit::Popup {
 public:
  Palette(engine::Parent, kit::Context&, battlefield::Field&, battle::Staging&);

 private:
  void addSides();
  void addUnits();
  void bring(int kind);
  battlefield::Field& field;
  battle::Staging& staging;
  battle::Side side = battle::Side::own;
  int placed = 0, group = 1;
};

}
