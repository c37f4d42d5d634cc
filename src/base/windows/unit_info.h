#pragma once
#include "home/unit_bonuses.h"
#include "kit/window.h"

namespace base {

// The figures of a kind of unit, and what the player's general adds to them.
class UnitInfoWindow : public kit::Popup {
 public:
  UnitInfoWindow(engine::Parent, kit::Context&, int dictUnitId);

 private:
  struct Shown {
    const char *icon, *text;
    home::Figure figure;
    bool isTime = false;  // in ms, and the shorter the better
  };
  void addFigure(const Shown&, float y, const store::dict::Unit&,
                 const std::map<home::Figure, double>& bonuses);
};

}
