#include "base/scene/upgrade_box.h"

#include <algorithm>

#include "base/open_base.h"
#include "base/scene/building_view.h"
#include "kit/press.h"
#include "kit/windows.h"
#include "player/home_base.h"

namespace base {

using namespace engine;

UpgradeBox::UpgradeBox(Parent parent, kit::Context& context, const KindArt::Box& art,
                       const player::Building& building)
    : Group(parent), countdown(*this) {
  add<Picture>(art.picture, art.size).place(art.shift);

  Group& timer = add<Group>();
  constexpr float CLEAR = 232;  // y on the land; farther up, the clans' button would cover the timer
  timer.y = std::max(-20.f, CLEAR - parent.group.y);
  timer.scale(1.25f);
  boost = &timer.add<Group>();
  boost->y = -52;
  boost->add<Picture>("basescene/build-speedup-btn");
  boost->add<Picture>("basescene/build-speedup-icon", Vec{26, 25}).place({42, -6});
  boost->add<kit::Label>("1", TextStyle{.size = 20}).place({23, -7});
  auto& faster = boost->add<kit::Label>(context.texts["accelerate"], TextStyle{.size = 18});
  faster.place({-20, -7});
  faster.fit(70);
  Picture& plate = timer.add<Picture>("basescene/upgrade-timer-bg");
  glint = &timer.add<Picture>("basescene/upgrade-timer-bg");
  glint->look.exposure = 0.9f;
  glint->look.tint = {1, 1, 0.8f, 0.7f};
  glint->wipe = {Wipe::linear, 0, 0, 0.1f};
  timer.add<Picture>("gui/building/build-icon-green", Vec{40, 0}).place({-58, -3});
  auto& title = timer.add<kit::Label>(context.texts["building_upgrade"],
                                      TextStyle{.size = 14, .colour = rgb(0xE8E2C4)});
  title.place({20, -15});
  title.fit(104);
  left = &timer.add<kit::Label>("00:00", TextStyle{.size = 22});
  left->place({20, 2});
  shine(500);

  countdown.start(building.time_end - context.player.now(),
                  [this](std::int64_t seconds) { left->setText(core::clockText(seconds)); });
  // A tap on the countdown may be a mistake. So may a tap on a button that has only just appeared.
  const auto request = [&](bool isButton) {
    return [this, &context, id = building.id, shown = app().now(), isButton] {
      constexpr Ms EARLY = 1500;
      const bool isSure = isButton && app().now() - shown > EARLY;
      // Ignores taps while received goods are shown.
      if (!context.windows.isShowingGoods()) app().bus.send(SpeedUp{.id = id, .isSure = isSure});
    };
  };
  kit::onPress(context, plate, request(false), kit::Press::press, &timer);
  kit::onPress(context, *boost, request(true), kit::Press::press, &timer);
}

void UpgradeBox::shine(Ms delay) {
  glint->wipe.shown = 0;
  glint->alpha = 1;
  glint->to({.shown = 1}, {1500, delay, ease::inQuart});
  glint->to({.alpha = 0}, {600, delay + 1000}, [this] { shine(800); });
}

void UpgradeBox::speedUp() {
  std::exchange(boost, nullptr)->to({.y = 0, .alpha = 0}, {200, 0, ease::inCubic});
  countdown.stop();
  fastCountdown = every(50, [this](int n) { left->setText(core::formatTime(20 - n, ":").text); }, 20);
}

void UpgradeBox::vanish() {
  countdown.stop();
  fastCountdown.cancel();
  to({.alpha = 0}, {300}, [this] { remove(); });
  by({.y = -100}, {150, 0, ease::inBack});
}

}
