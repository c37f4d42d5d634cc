/*
 * Walks the scene tree from the last child to the first and answers with the screen position of
 * the first lesson or map pointer that can be seen.
 */
#include "app/lesson_target.h"

#include "battlefield/map_pointer.h"
#include "kit/lesson.h"

namespace app {

namespace {

std::optional<engine::Vec> topmost(engine::Group& group) {
  for (int i = group.count(); i-- > 0;) {
    engine::Node& node = group.child(i);
    if (!node.visible || node.alpha <= 0) continue;
    if (const auto* lesson = dynamic_cast<kit::Lesson*>(&node)) {
      // An unseen lesson doesn't end the search: the nodes before it still get their turn.
      if (lesson->isSeen()) return lesson->tapPoint();
    } else if (dynamic_cast<battlefield::MapPointer*>(&node)) {
      return node.toScreen();
    } else if (auto* inner = dynamic_cast<engine::Group*>(&node)) {
      if (const auto found = topmost(*inner)) return found;
    }
  }
  return {};
}

}

std::optional<engine::Vec> lessonTarget(engine::App& app) { return topmost(*app.stage().parent()); }

}
