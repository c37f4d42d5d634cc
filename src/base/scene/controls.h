// Answers the buttons of the base and taps on buildings: opens a window, or leaves for a battle.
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
  engine::Task pause;  // ignores a second tap on a bar, which would open a second shop
};

}
