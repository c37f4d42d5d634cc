#pragma once
#include <deque>

#include "kit/context.h"
#include "kit/windows.h"

namespace base {

// Congratulations on the base, one after another. Lives as long as the base scene that owns it.
class NoticeScheduler : public engine::Owner {
 public:
  // `isReady`: is the base what the player sees?
  NoticeScheduler(engine::Group& sceneView, kit::Context&, std::function<bool()> isReady);
  void plan(kit::open::Congratulation);  // now, or after those that wait

 private:
  void work();  // shows what waits as soon as the base is seen again
  engine::Group& view;
  kit::Context& context;
  const std::function<bool()> isReady;
  std::deque<kit::open::Congratulation> queue;
  bool isBusy = false;  // one is shown, or waits for its moment
};

}
