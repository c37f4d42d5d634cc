// Reacts to the buttons of the base and to taps on buildings, usually by opening a window.
#pragma once
#include "base/open_base.h"
#include "base/scene/hud.h"
#include "base/scene/traffic.h"
#include "player/player.h"

namespace base {

class Controls : public engine::Owner {
 public:
  Controls(Site&, Hud&, Traffic&);

 private:
  void pressed(const ButtonPressed&);
  void tapped(int building);
  void speedUp(const SpeedUp&);    // asks first if few horns are left, or if the tap may be a mistake
  void spendHorn(const SpeedUp&);  // also shows the horn
  bool endWait(const SpeedUp&);
  template <class Request>
  void open(const Request&);  // opens another part's window
  template <class Window, class... Building>
  void show(Building...);  // opens a window of the base

  Site& site;
  Hud& hud;
  Traffic& traffic;
  kit::Context& context;
  player::Player& player;
  engine::Task pause;  // after a tap on a resource bar, ignores further taps on the bars for 1 s
};

}
