/*
 * Builds both looks of every tab up front, and choose() switches between them by visibility, so a
 * change of tab creates nothing. A tap goes through choose() before it reaches the callback, which
 * therefore already sees the new index in tab().
 */
#include "kit/tabs.h"

#include "kit/sounds.h"

namespace kit {

using namespace engine;

Tabs::Tabs(Parent parent, Context& context, std::vector<std::string> labels, std::function<void(int)> chosen,
           float width)
    : Group(parent) {
  constexpr float HEIGHT = 60, GAP = 6;
  const std::string kind = width < 175 ? "small-" : width > 230 ? "wide-" : "";
  // The middle of the first tab. Three tabs of width 200 span 612, so the middles are at -206, 0
  // and 206.
  float x = -(float(labels.size()) * (width + GAP) - GAP) / 2 + width / 2;
  for (int i = 0; i < int(labels.size()); ++i, x += width + GAP) {
    auto& tab = add<Group>();
    tab.place({x, -HEIGHT / 2});
    auto& plain = tab.add<Picture>("gui/kit/tab-" + kind + "def", Vec{width, HEIGHT});
    auto& active = tab.add<Picture>("gui/kit/tab-" + kind + "active", Vec{width, HEIGHT});
    auto& label =
        tab.add<Label>(std::move(labels[std::size_t(i)]), TextStyle{.size = 25, .shadowShift = {0, 2}});
    label.fit(width - 28);
    tabs.push_back({&plain, &active, &label});
    tab.onTouch([](const Touch&) { return true; });
    tab.onTap([this, i, chosen, &context](const Tap&) {
      // A tap on the selected tab makes no sound and doesn't run the callback.
      if (i == current) return true;
      context.sounds.click();
      choose(i);
      if (chosen) chosen(i);
      return true;
    });
  }
  choose(0);
}

void Tabs::choose(int chosen) {
  current = chosen;
  for (int i = 0; i < int(tabs.size()); ++i) {
    Tab& tab = tabs[std::size_t(i)];
    const bool isActive = i == chosen;
    tab.active->visible = isActive;
    tab.plain->visible = !isActive;
    tab.label->setColor(isActive ? Colour{} : rgb(0xC9C6AE));
  }
}

}
