#pragma once
#include "base/model/unit_bonuses.h"
#include "kit/window.h"

namespace base {

// The figures of a kind of unit, and what the player's general adds to them.
class UnitInfoWindow : public kit::Popup {
 public:
  UnitInfoWindow(engine::Parent, kit::Context&, int dictUnitId);

 private:
  struct Shown {
    const char* icon;
    double value;
    Figure raised;  // none: no general changes it
  };
  void addFigure(const Shown&, engine::Vec at, bool isLarge, const std::map<Figure, double>& bonuses);
};

}
