// The big battle button in the lower left corner of the base. A strip beside it offers a mission with a ready
// army, which costs steel. The strip slides out by itself, and then shakes from time to time.
#pragma once
#include "kit/button.h"
#include "player/player.h"

namespace base {

// Its origin is the middle of the round button.
class BattleButton : public engine::Group {
 public:
  BattleButton(engine::Parent, kit::Context&);
  void reset();  // restarts the time until the strip slides out or shakes
  void openPanel();
  void shakePanel();
  bool isPanelOpen() const;
  const engine::Node& button() const { return *main; }  // without the strip
  int mission() const { return offered; }               // 0: all objectives are reached, so there is no strip
  // Whether the strip covers one of the pins over the buildings. Called before the strip slides out by itself
  // or shakes. If true, the strip closes or stays closed.
  std::function<bool(const engine::Rect& strip)> covers;

 private:
  void build();
  void closePanel();
  void callAttention();
  kit::Context& context;
  const int offered;
  kit::Button* main;
  kit::Button* opener = nullptr;
  engine::Group* arm = nullptr;  // contains the strip, and turns to tilt it
  engine::Group* panel = nullptr;
  engine::Task idle;
  bool isTiltNext = true, isPressed = false;
};

// The mission that the strip offers: the current one. After the campaign, the first one whose objectives
// aren't all reached. 0: none.
int offeredMission(const player::Player&);

}
