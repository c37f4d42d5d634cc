// A queue of congratulations: shows them one after another while the base is in view.
#pragma once
#include <deque>

#include "kit/context.h"
#include "kit/windows.h"

namespace base {

class NoticeScheduler : public engine::Owner {
 public:
  // `isReady`: does the player see the base?
  NoticeScheduler(engine::Group& sceneView, kit::Context&, std::function<bool()> isReady);
  void plan(kit::open::Congratulation);  // shows it now, or after those that wait

 private:
  void work();  // shows the next one as soon as the base is in view again
  engine::Group& view;
  kit::Context& context;
  const std::function<bool()> isReady;
  std::deque<kit::open::Congratulation> queue;
  bool isBusy = false;  // one is shown, or about to be
};

}
