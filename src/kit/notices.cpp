#include "kit/notices.h"

#include "kit/lessons.h"
#include "player/player.h"

namespace kit {

NoticeSheduler::NoticeSheduler(Group& sceneView, Context& context, std::function<bool()> isReady)
    : Owner(sceneView.app()), view(sceneView), context(context), isReady(std::move(isReady)) {}

Node* NoticeSheduler::show(const open::Notice& notice, Group& where, std::function<void()> over) {
  Node* window = context.windows.open(notice, &where);
  if (!window) {
    over();
    return nullptr;
  }
  showing++;
  own(window->onRemove([this, over = std::move(over)] {
    showing--;
    over();
  }));
  return window;
}

bool NoticeSheduler::showNext() {
  if (queue.empty()) return false;
  const open::Notice notice = queue.front();
  queue.pop_front();
  show(notice, view, [this] { showNext(); });
  return true;
}

void NoticeSheduler::plan(open::Notice notice) {
  if (!queue.empty() || !isReady()) return queue.push_back(std::move(notice));
  show(notice, app().stage(), [this, notice] {
    if (!showNext() && notice.subject == open::Notice::researched && notice.research.dict_research_id == 2)
      tutorial(app().bus, context.player, 28, 1);
  });
}

void NoticeSheduler::work() {
  if (showing == 0 && isReady()) showNext();
}

}
