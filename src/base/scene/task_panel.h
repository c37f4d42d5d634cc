#pragma once
#include "kit/button.h"
#include "kit/countdown.h"
#include "player/quests.h"

namespace base {

// The player's current task: a round button with its reward that unfolds into a strip with goal,
// progress and time; once the goal is reached, a strip with the buttons to take the reward.
// Its origin is the left edge, half way down.
class TaskPanel : public engine::Group {
 public:
  enum Event {
    timeOver,  // also while it is being made
    taken,     // the reward was taken and credited: the next task may begin
  };
  TaskPanel(engine::Parent, kit::Context&, std::function<void(TaskPanel&, Event)> listener);
  const bool is_bad;  // there is no task: the panel is empty
  void update();      // progress may have moved
  void fold();        // to its round button
  bool isOpen() const { return !isFolded; }

 private:
  void buildStrip(const char* picture);
  void buildTask(const player::Quests::CurrentQuest&);
  void buildReward();
  void unfold();
  void showProgress(const player::Quests::CurrentQuest&);
  void runOut(std::int64_t seconds);
  void take();
  void drawReward(engine::Group&, float side);
  kit::Context& context;
  const std::function<void(TaskPanel&, Event)> listener;
  bool isCompleted = false, isFolded = true, isMoving = false;
  kit::Button* mbutton = nullptr;
  engine::Group* strip = nullptr;
  engine::Picture* fill = nullptr;
  kit::TextShadow *count = nullptr, *clock = nullptr;
  kit::Countdown countdown;
};

}
