#pragma once
#include "base/scene/hud.h"
#include "base/scene/traffic.h"
#include "player/player.h"

namespace base {

// What happens when the player presses a button or taps a building: a window opens, or he leaves for battle.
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
  engine::Task pause;  // a second tap on a bar opens no second shop
};

}
