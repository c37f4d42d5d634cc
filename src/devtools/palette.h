#pragma once
#include "battle/staging.h"
#include "battlefield/field.h"
#include "engine/widgets.h"
#include "kit/window.h"

namespace devtools {

// All units that have a picture. Each tap puts one more into the middle of the map's visible part; those of
// one visit are a group and selected, ready to be moved and turned. Later a second tap on one of them selects
// them again.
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
