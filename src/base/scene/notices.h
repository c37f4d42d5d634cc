// Shows congratulations one after another, while the player sees the base.
#pragma once
#include <deque>

#include "kit/context.h"
#include "kit/windows.h"

namespace base {

class NoticeScheduler : public engine::Owner {
 public:
  // `isReady`: tells whether the player sees the base.
  NoticeScheduler(engine::Group& sceneView, kit::Context&, std::function<bool()> isReady);
  void plan(kit::open::Congratulation);  // adds a congratulation to the queue

 private:
  void work();  // shows the next congratulation when the player sees the base
  engine::Group& view;
  kit::Context& context;
  const std::function<bool()> isReady;
  std::deque<kit::open::Congratulation> queue;
  bool isBusy = false;  // a congratulation is shown, or about to be
};

}
