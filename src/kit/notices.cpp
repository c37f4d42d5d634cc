#include "kit/notices.h"

#include "kit/lessons.h"
#include "player/player.h"

namespace kit {

NoticeSheduler::NoticeSheduler(Group& sceneView, Context& context, std::function<bool()> isReady)
    : Owner(sceneView.app()), view(sceneView), context(context), isReady(std::move(isReady)) {}

void NoticeSheduler::plan(open::Notice notice) {
  queue.push_back(std::move(notice));
  work();
}

void NoticeSheduler::work() {
  constexpr Ms LOOK_AGAIN = 250;
  looking.cancel();
  if (queue.empty() || isShowing) return;
  if (!isReady()) {
    looking = after(LOOK_AGAIN, [this] { work(); });
    return;
  }
  const open::Notice notice = queue.front();
  queue.pop_front();
  Node* window = context.windows.open(notice, &view);
  if (!window) return work();
  isShowing = true;
  own(window->onRemove([this, notice] {
    isShowing = false;
    if (queue.empty() && notice.subject == open::Notice::researched && notice.research.dict_research_id == 2)
      tutorial(app().bus, context.player, 28, 1);
    after(0, [this] { work(); });  // this one still counts as open
  }));
}

}
