/*
 * Shows planned congratulations one after another, each when the windows are free and the scene is
 * ready.
 */
#include "base/scene/notices.h"

#include "core/constants.h"
#include "core/lessons.h"
#include "home/lessons.h"

namespace base {

using namespace engine;
using namespace kit;

NoticeScheduler::NoticeScheduler(Group& sceneView, Context& context, std::function<bool()> isReady)
    : Owner(sceneView.app()), view(sceneView), context(context), isReady(std::move(isReady)) {}

void NoticeScheduler::plan(Congratulation notice) {
  queue.push_back(std::move(notice));
  work();
}

void NoticeScheduler::work() {
  constexpr Ms LOOK_AGAIN = 250;
  // `isBusy` stays set from the request until the window is removed, so plan() only queues
  // meanwhile.
  if (queue.empty() || isBusy) return;
  isBusy = true;
  const auto goOn = [this] {
    isBusy = false;
    work();
  };
  context.windows.whenFree(*this, [this, goOn] {
    // The notice is still in the queue here, so a delay loses nothing.
    if (!isReady()) return void(after(LOOK_AGAIN, goOn));
    const Congratulation notice = queue.front();
    queue.pop_front();
    Node& window = view.add<CongratulationWindow>(context, notice);
    own(window.onRemove([this, notice, goOn] {
      // The lesson waits for the last window, so that no further congratulation follows it.
      if (queue.empty() && notice.subject == Congratulation::researched &&
          notice.id == core::FIELD_GUNS_RESEARCH)
        home::teachIfDue(app().bus, context.player, core::lesson::FIRST_GUN, home::Due::next);
      goOn();
    }));
  });
}

}
