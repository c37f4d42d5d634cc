// Reacts to the buttons of the base and to taps on buildings, usually by opening a window.
#pragma once
#include "base/scene/hud.h"
#include "base/scene/traffic.h"
#include "player/player.h"

namespace base {

class Controls : public engine::Owner {
 public:
  Controls(Site&, Hud&, Traffic&);

 private:
  void pressed(const kit::ButtonPressed&);
  void tapped(int building);
  void boost(const BoostProcess&);
  template <class Window>
  void open(const Window& window);

  Site& site;
  Hud& hud;
  Traffic& traffic;
  kit::Context& context;
  player::Player& player;
  engine::Task pause;  // after a tap on a resource bar, ignores further taps on the bars for 1 s
};

}
