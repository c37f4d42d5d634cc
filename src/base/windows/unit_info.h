// The statistics of a unit, with the bonuses of the player's general.
#pragma once
#include "kit/pane.h"
#include "kit/window.h"
#include "store/dict_units.h"

namespace base {

class UnitInfoWindow : public kit::Popup {
 public:
  UnitInfoWindow(engine::Parent, kit::Context&, int dictUnitId);

 private:
  struct Shown {
    const char *icon, *text;
    float store::dict::Unit::* figure;
    bool isTime = false;  // in ms, and less is better
  };
  void addFigure(kit::Pane, const Shown&, const store::dict::Unit&, float inBattle);
};

}
