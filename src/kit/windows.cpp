#include "kit/windows.h"

#include <algorithm>

namespace kit {

engine::Group& Windows::present() const {
  if (auto* overlay = app.scenes.overlay()) return *overlay;
  if (auto* scene = app.scenes.current()) return *scene;
  return app.stage();
}

void Windows::take(Seen& seen, const engine::Node& gone) {
  std::erase_if(seen, [&](const engine::Ref<engine::Node>& known) { return !known || known.get() == &gone; });
}

bool Windows::isAny(const Seen& seen) {
  return std::ranges::any_of(seen, [](const engine::Ref<engine::Node>& node) { return bool(node); });
}

bool Windows::isAnyOpen() const { return isAny(standing); }

void Windows::stands(engine::Node& window) {
  take(standing, window);
  standing.emplace_back(window);
}

void Windows::leaves(engine::Node& window) { take(standing, window); }

void Windows::teaches(engine::Node& lesson) {
  take(lessons, lesson);
  lessons.emplace_back(lesson);
}

void Windows::hasTaught(engine::Node& lesson) { take(lessons, lesson); }

void Windows::whenFree(engine::Owner& owner, std::function<void()> open) {
  constexpr engine::Ms LOOK_AGAIN = 250;
  if (!isAny(standing) && !isAny(lessons)) return open();
  owner.after(LOOK_AGAIN, [this, &owner, open = std::move(open)] { whenFree(owner, open); });
}

}
