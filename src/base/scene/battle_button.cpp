#include "base/scene/battle_button.h"

#include <algorithm>

#include "base/scene/hud_buttons.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/press.h"
#include "kit/windows.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using namespace kit;

// After this time, the strip beside the button slides out, or shakes if it is open
constexpr engine::Ms IDLE = 10'000;
constexpr Vec STRIP{420, 110};
constexpr float IN = -STRIP.x;  // x of the closed strip; the open strip is at 0

int offeredMission(const player::Player& player) {
  const int last = player.dict.missions.size(), current = int(player.getSetting("current_mission"));
  auto counts = player.records.reachedObjectiveCounts();
  if (current < last || counts[current] == 0) return current;
  for (int mission = 1; mission <= last; ++mission)
    if (counts[mission] < int(core::OBJECTIVES.size())) return mission;
  return 0;
}

BattleButton::BattleButton(Parent parent, Context& context)
    : Group(parent), context(context), offered(offeredMission(context.player)) {
  if (offered > 0) build();
  main = &add<Button>(
      context,
      ButtonStyle{.image = {"basescene/battle-btn" + std::to_string(context.player.edition.party)},
                  .label = context.texts["to_battle"],
                  .labelSize = 28,
                  .yShift = 53,
                  .labelWidth = 168},
      [this] { app().bus.send(ButtonPressed{ButtonPressed::toBattle}); });
  if (offered == 0) return;
  opener =
      &add<Button>(context, ButtonStyle{.image = {"basescene/battle-panel-open"}, .tapPause = 300}, [this] {
        openPanel();
        ignoreRepeatedTaps(app());  // a second tap would press the battle button beneath
      });
  opener->place({92, -62});
  reset();
}

void BattleButton::build() {
  arm = &add<Group>();
  auto& clip = arm->add<Clip>(STRIP);
  clip.place({100 + STRIP.x / 2, 14});
  panel = &clip.add<Group>();
  panel->x = IN;
  panel->add<Picture>("basescene/battle-panel", STRIP);

  // If the mission was won before, shows a medal for each of its objectives. The medal is grey if the player
  // hasn't reached the objective yet.
  const auto reached = context.player.records.reachedObjectives(offered);
  const bool isWon = !reached.empty();
  panel->add<Label>(std::to_string(offered), TextStyle{.size = 40, .colour = GOLD})
      .place({-164, isWon ? -12.f : -5.f});
  for (const core::Objective objective : core::OBJECTIVES)
    if (isWon)
      panel
          ->add<Picture>(reached.contains(objective) ? "gui/missions/medal" : "gui/missions/medal-bw",
                         Vec{12, 12.5f})
          .place({-200 + 12 * float(objective), 20});
  constexpr float MIDDLE = -22, WIDTH = 210;
  if (const auto* mission = context.player.dict.missions.find(offered))
    write(*panel, mission->name.text, 24, {MIDDLE, -20}, {}, WIDTH);
  write(*panel, context.texts["base_army"], 17, {MIDDLE, 2}, CREAM, WIDTH);
  write(*panel, context.texts["base_army_desc"], 17, {MIDDLE, 19}, CREAM, WIDTH);
  const int price = context.player.dict.missions[offered].army_price;
  panel->add<Icon>(context, store::Currency::steel, 0.42f).place({129, -17});
  auto& cost = panel->add<Label>(std::to_string(price), TextStyle{.size = 24});
  cost.place({129, 10});
  cost.fit(56);

  auto& cross = panel->add<Group>();
  cross.place({186, -4});
  cross.add<Picture>("basescene/battle-panel-close");
  cross.add<Box>(Vec{100, 100}, Colour{0, 0, 0, 0}).touchWhenHidden = true;

  const auto rest = [this] {  // ends the shaking of the strip
    panel->stop();
    panel->x = 0;
    arm->stop();
    arm->rotation = 0;
  };
  cross.onTap([this, rest, &cross](const Tap&) {
    rest();
    playPress(context, cross, Press::press);
    reset();
    closePanel();
    ignoreRepeatedTaps(app());
    return true;
  });
  panel->onTap([this, rest, price](const Tap&) {
    if (isPressed) return true;
    isPressed = true;
    rest();
    playPress(context, *panel, Press::press, [this, price, before = context.windows.timesOpened()] {
      isPressed = false;
      if (context.windows.timesOpened() != before) return;
      app().bus.send(ButtonPressed{ButtonPressed::missionPanel, price, offered});
    });
    return true;
  });
}

bool BattleButton::isPanelOpen() const { return panel && panel->x >= 0; }

void BattleButton::reset() {
  if (!panel) return;
  idle.cancel();
  idle = every(IDLE, [this](int) { callAttention(); });
}

void BattleButton::callAttention() {
  if (covers && covers(arm->boundsOnScreen())) return closePanel();
  if (isPanelOpen())
    shakePanel();
  else
    openPanel();
}

void BattleButton::openPanel() {
  if (!panel || isPanelOpen()) return;
  reset();
  opener->visible = false;
  panel->stop();
  panel->to({.x = 0}, {800, 0, ease::outBounce});
}

void BattleButton::closePanel() {
  if (!isPanelOpen()) return;
  panel->to({.x = IN}, {500, 0, ease::inQuart}, [this] { opener->visible = true; });
}

void BattleButton::shakePanel() {
  if (!isPanelOpen()) return;
  panel->stop();
  panel->x = 0;
  arm->stop();
  arm->rotation = 0;
  if (isTiltNext)
    arm->to({.rotation = 30}, {600, 0, ease::inBack},
            [this] { arm->to({.rotation = 0}, {500, 0, ease::outBounce}); });
  else
    panel->to({.x = -150}, {200}, [this] { panel->to({.x = 0}, {500, 0, ease::outBounce}); });
  isTiltNext = !isTiltNext;
}

}
