// The window of a promotion: the player gives a general new skill points.
#pragma once
#include "kit/window.h"
#include "player/player.h"
#include "progress/gadget_card.h"

namespace progress {

// If the player closes the window early, the remaining points are given out automatically.
class PromotionWindow : public kit::Popup {
 public:
  PromotionWindow(Parent, kit::Context&, int general);
  void hide() override;

 private:
  void rebuild();
  void drawGeneral(kit::Pane, const player::General&);
  void drawSkill(kit::Pane row, const Skill&, bool isOpen);
  void learn(int skill);
  player::Player& player;
  const int general;
  int points;  // all points of this promotion, also those in `learned`; buying premium adds more
  std::vector<int> learned;  // one entry for each point given out: the skill that got it
  Group* content;
};

}
