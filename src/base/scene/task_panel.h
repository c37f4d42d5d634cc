// The player's current daily task: a round button with the reward. It unfolds into a strip with goal,
// progress and time. When the goal is reached, the strip has the buttons that take the reward.
#pragma once
#include "kit/button.h"
#include "kit/countdown.h"
#include "player/quests.h"

namespace base {

// The panel's origin is the middle of its left edge.
class TaskPanel : public engine::Group {
 public:
  // `ended`: the task has failed, or the player has got the reward. Needs a current task.
  TaskPanel(engine::Parent, kit::Context&, std::function<void()> ended);
  void update();
  void fold();  // closes the strip, so that only the round button is seen
  bool isOpen() const { return !isFolded; }

 private:
  void buildStrip(const char* picture);
  void buildTask(const player::Quests::DailyTask&);
  void buildReward();
  void unfold();
  void showState(const player::Quests::DailyTask&);
  void take();
  void drawReward(engine::Group&, float side);
  kit::Context& context;
  const std::function<void()> ended;
  bool isCompleted = false, isFolded = true, isMoving = false;
  kit::Button* roundButton = nullptr;
  engine::Group* strip = nullptr;
  engine::Picture* fill = nullptr;
  kit::Label *count = nullptr, *clock = nullptr;
  kit::Countdown countdown;
};

}
