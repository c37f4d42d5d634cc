#pragma once
#include "kit/window.h"
#include "player/player.h"
#include "progress/gadget_card.h"

namespace progress {

// A general has won often enough: the player gives out the skill points. Whoever closes it leaves that to the
// general himself.
class LevelupWindow : public kit::Popup {
 public:
  LevelupWindow(Parent, kit::Context&, int general);
  void hide(bool remove = true) override;

 private:
  void draw();
  void learn(int skill);
  player::Player& player;
  const int general;
  int points;                // to give out in all; premium that he buys here brings more at once
  std::vector<int> learned;  // skills, in the order of the player's taps
  Group* content;
};

}
