#include "kit/windows.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>
#include <typeinfo>

namespace kit {

engine::Group& Windows::currentView() const {
  if (auto* scene = app.scenes.current()) return *scene;
  return app.stage();
}

void Windows::removeFrom(Nodes& seen, const engine::Node& gone) {
  std::erase_if(seen, [&](const engine::Ref<engine::Node>& known) { return !known || known.get() == &gone; });
}

bool Windows::isAny(const Nodes& seen) {
  return std::ranges::any_of(seen, [](const engine::Ref<engine::Node>& node) { return bool(node); });
}

namespace {

std::string nameOf(const engine::Node& window) {
  const std::type_info& type = typeid(window);
  int failed = 0;
  char* name = abi::__cxa_demangle(type.name(), nullptr, nullptr, &failed);
  const std::string found = name ? name : type.name();
  std::free(name);
  return found;
}

// The node's index at each level of the display tree. A node with a larger result is drawn later.
std::vector<int> drawOrder(const engine::Node& node) {
  std::vector<int> way;
  for (const engine::Node* at = &node; at->parent(); at = at->parent())
    for (int i = 0; i < at->parent()->count(); ++i)
      if (&at->parent()->child(i) == at) way.insert(way.begin(), i);
  return way;
}

}

void Windows::reportOverlap(const engine::Node& window, bool mayCover) const {
  // If the last touch was more than PRESS_TIME ms ago, the window opened by itself.
  constexpr engine::Ms PRESS_TIME = 600;
  if (!window.shown()) return;
  for (const Nodes* seen : {&openWindows, &lessons})
    for (const engine::Ref<engine::Node>& other : *seen) {
      if (other.get() == &window) break;  // compare only with windows that opened earlier
      if (!other || !other->shown()) continue;
      if (drawOrder(*other) > drawOrder(window))
        app.log(nameOf(window) + " opens beneath " + nameOf(*other), engine::Level::error);
      else if (!mayCover && app.now() - app.input.lastTouch() > PRESS_TIME)
        app.log(nameOf(window) + " covers " + nameOf(*other) + " by itself", engine::Level::error);
    }
}

bool Windows::isAnyOpen() const { return isAny(openWindows); }
bool Windows::isShowingGoods() const { return isAny(shownGoods); }

void Windows::windowOpened(engine::Node& window, bool mayCover) {
  removeFrom(openWindows, window);
  openWindows.emplace_back(window);
  ++count;
  app.bus.send(WindowOpens{});
  window.after(0, [this, &window, mayCover] { reportOverlap(window, mayCover); });
}

void Windows::windowClosed(engine::Node& window) { removeFrom(openWindows, window); }

void Windows::holdSurprises(engine::Node& lesson) {
  removeFrom(lessons, lesson);
  lessons.emplace_back(lesson);
}

void Windows::releaseSurprises(engine::Node& lesson) { removeFrom(lessons, lesson); }

void Windows::goodsShown(engine::Node& goods) {
  removeFrom(shownGoods, goods);
  shownGoods.emplace_back(goods);
}

void Windows::whenFree(engine::Owner& owner, std::function<void()> open) {
  constexpr engine::Ms RETRY_DELAY = 250;
  constexpr engine::Ms UNTOUCHED_TIME = 1000;  // without touches, before the window opens
  const bool isCalm = app.now() - app.input.lastTouch() >= UNTOUCHED_TIME;
  if (isCalm && !isAny(openWindows) && !isAny(lessons) && !isAny(shownGoods)) {
    surprise = true;
    open();
    surprise = false;
    return;
  }
  owner.after(RETRY_DELAY, [this, &owner, open = std::move(open)] { whenFree(owner, open); });
}

}
