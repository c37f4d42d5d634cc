// Shows congratulations in the base, one after another and never over an open window.
#pragma once
#include <deque>

#include "base/windows/notices.h"
#include "kit/context.h"
#include "kit/windows.h"

namespace base {

class NoticeScheduler : public engine::Owner {
 public:
  // `isReady`: tells whether the base is the visible scene.
  NoticeScheduler(engine::Group& sceneView, kit::Context&, std::function<bool()> isReady);
  void plan(Congratulation);

 private:
  void work();  // shows the next congratulation, or waits until that is possible
  engine::Group& view;
  kit::Context& context;
  const std::function<bool()> isReady;
  std::deque<Congratulation> queue;
  bool isBusy = false;  // a congratulation is shown, or waits for a free moment
};

}
