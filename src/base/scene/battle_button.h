#pragma once
#include "kit/button.h"
#include "player/player.h"

namespace base {

// The big battle button in the lower left corner of the base, with a strip that offers the next mission for
// steel. The strip comes out when the player idles, then shakes for attention. Sends ButtonPressed::toBattle
// and ::missionPanel. Its origin is the middle of the round button.
class BattleButton : public engine::Group {
 public:
  BattleButton(engine::Parent, kit::Context&);
  void reset();  // the player has done something: idle time begins anew
  void openPanel();
  void shakePanel();
  bool isPanelOpen() const;
  const engine::Node& button() const { return *main; }  // without the strip
  int mission() const { return offered; }  // 0: all missions are won completely, so there is no strip
  // The strip keeps in where it would cover something that waits for the player.
  std::function<bool(const engine::Rect& strip)> covers;

 private:
  void build();
  void closePanel();
  void callAttention();
  kit::Context& context;
  const int offered;
  kit::Button* main;
  kit::Button* opener = nullptr;
  engine::Group* arm = nullptr;  // turns about the button when the strip tilts
  engine::Group* panel = nullptr;
  engine::Task idle;
  bool isTiltNext = true, isPressed = false;
};

// The mission that the strip offers: the current one, or when all were played, the first that lacks a goal.
int offeredMission(const player::Player&);

}
