// The statistics of a unit, with the bonuses of the player's general.
#pragma once
#include "home/unit_bonuses.h"
#include "kit/pane.h"
#include "kit/window.h"

namespace base {

class UnitInfoWindow : public kit::Popup {
 public:
  UnitInfoWindow(engine::Parent, kit::Context&, int dictUnitId);

 private:
  struct Shown {
    const char *icon, *text;
    home::Figure figure;
    bool isTime = false;  // in ms, and less is better
  };
  void addFigure(kit::Pane, const Shown&, const store::dict::Unit&,
                 const std::map<home::Figure, double>& bonuses);
};

}
