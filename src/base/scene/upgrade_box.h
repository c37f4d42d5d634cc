// The scaffolding around a building during its upgrade. It shows the time left, and a button that finishes the
// upgrade at once. Each tap sends the event SpeedUp.
#pragma once
#include "base/scene/building_art.h"
#include "kit/countdown.h"

namespace player {
struct Building;
}

namespace base {

class UpgradeBox : public engine::Group {
 public:
  UpgradeBox(engine::Parent, kit::Context&, const KindArt::Box&, const player::Building&);
  bool canSpeedUp() const { return boost; }
  void speedUp();  // only an animation: a countdown from 20 to 0 within a second
  void vanish();

 private:
  void shine(engine::Ms delay);

  engine::Group* boost;  // the button; nullptr after speedUp()
  engine::Picture* glint;
  kit::Label* left;
  kit::Countdown countdown;
  engine::Task fastCountdown;
};

}
