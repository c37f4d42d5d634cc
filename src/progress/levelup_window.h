// The window of a promotion: the player gives a general new skill points.
#pragma once
#include "kit/window.h"
#include "player/player.h"
#include "progress/gadget_card.h"

namespace progress {

// If the player closes the window early, the remaining points are given out automatically.
class LevelupWindow : public kit::Popup {
 public:
  LevelupWindow(Parent, kit::Context&, int general);
  void hide(bool remove = true) override;

 private:
  void draw();
  void drawGeneral(kit::Pane, const player::General&);
  void drawSkill(kit::Pane row, const Skill&, bool isOpen);
  void learn(int skill);
  player::Player& player;
  const int general;
  int points;                // points to give out; buying premium here adds more at once
  std::vector<int> learned;  // skills in the order in which the player chose them
  Group* content;
};

}
