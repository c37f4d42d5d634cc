#pragma once
#include <deque>

#include "kit/context.h"
#include "kit/windows.h"

namespace kit {

// Congratulations on the base, one after another. Lives as long as the base scene that owns it.
class NoticeScheduler : public engine::Owner {
 public:
  // `isReady`: is the base what the player sees?
  NoticeScheduler(Group& sceneView, Context&, std::function<bool()> isReady);
  void plan(open::Congratulation);  // now, or after those that wait

 private:
  void work();  // shows what waits as soon as the base is seen again
  Group& view;
  Context& context;
  const std::function<bool()> isReady;
  std::deque<open::Congratulation> queue;
  bool isBusy = false;  // one is shown, or waits for its moment
};

}
