#include "online/tab_column.h"

#include "kit/animations.h"
#include "kit/sounds.h"

namespace online {

using namespace engine;

TabColumn::TabColumn(Parent parent, kit::Context& context, std::function<void(Tab)> chosen)
    : Group(parent), context(context) {
  constexpr Vec SIZE{WIDTH, 104};
  for (int i = 0; i < TABS; ++i) {
    Button& button = buttons[std::size_t(i)];
    button.group = &add<Group>();
    button.group->place({-WIDTH / 2, (float(i) - (TABS - 1) / 2.f) * STEP});
    const std::string picture = "gui/netplay/panel-btn-" + std::to_string(i + 1);
    button.plain = &button.group->add<Picture>(picture + "-def", SIZE);
    button.chosen = &button.group->add<Picture>(picture + "-active", SIZE);
    button.chosen->visible = false;
    button.group->onTouch([](const Touch&) { return true; });
    button.group->onTap([&button, chosen, i, &context](const Tap&) {
      if (!button.isActive || button.chosen->visible) return true;
      context.sounds.click();
      chosen(Tab(i));
      return true;
    });
  }
}

void TabColumn::choose(Tab tab) {
  constexpr float CHOSEN_SHIFT = 20;
  for (int i = 0; i < TABS; ++i) {
    Button& button = buttons[std::size_t(i)];
    const bool isChosen = i == int(tab);
    button.plain->visible = !isChosen;
    button.chosen->visible = isChosen;
    button.group->to({.x = -WIDTH / 2 - (isChosen ? CHOSEN_SHIFT : 0)}, {150, 0, ease::outQuad});
  }
}

void TabColumn::setActive(Tab tab, bool isActive, const char* reason) {
  Button& button = at(tab);
  button.isActive = isActive;
  button.group->alpha = isActive ? 1 : 0.55f;
  button.plain->look.saturation = isActive ? 1 : 0;
  if (!button.reason) {
    constexpr float VISIBLE_WIDTH = 78;  // the frame covers the tabs' right edge
    button.reason = &button.group->add<kit::RichText>(
        "", kit::RichStyle{.size = 17, .width = VISIBLE_WIDTH, .lineHeight = 17, .shadowShift = {1, 2}});
    button.reason->x = -14;
  }
  button.reason->setText(context.texts[reason]);
  button.reason->y = 46 - button.reason->height() / 2;
  button.reason->visible = !isActive;
}

void TabColumn::countDown(Tab tab, std::int64_t seconds) {
  Button& button = at(tab);
  if (button.timer) button.timer->remove();
  if (seconds <= 0) return;
  auto& timer = button.group->add<kit::CountdownPlate>(
      context,
      [this, tab] {
        if (countdownEnded) countdownEnded();
        countDown(tab, 0);
      },
      core::HOUR, kit::CountdownPlate::inHours);
  timer.scale(0.72f);
  timer.place({-4, 36});
  timer.start(seconds);
  button.timer = timer;
}

void TabColumn::mark(Tab tab, bool isMarked) {
  Button& button = at(tab);
  if (button.sign) button.sign->remove();
  if (!isMarked) return;
  auto& sign = button.group->add<Picture>("gui/force/excl-icon");
  sign.place({-38, -30});
  kit::pulse(sign, {.time = 800, .range = 0.04f});
  button.sign = sign;
}

}
