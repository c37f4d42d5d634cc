#include "base/scene/base_lessons.h"

#include <utility>

#include "base/scene/pin.h"
#include "core/constants.h"
#include "core/lessons.h"
#include "home/lessons.h"
#include "kit/open_windows.h"
#include "kit/overlays.h"
#include "kit/tutor.h"
#include "player/home_base.h"
#include "player/lessons.h"
#include "store/dictionary.h"

namespace base {

namespace lesson = core::lesson;

using namespace engine;

using Lit = home::BaseLesson::Lit;

BaseLessons::BaseLessons(Site& site, Hud& hud)
    : Owner(site.view.app()), site(site), hud(hud), context(site.context), player(site.player) {
  listen<home::LessonIsDue>(
      [this](const home::LessonIsDue& lesson) { show(lesson.step, lesson.isRepeated); });
}

void BaseLessons::greet(bool isFromBattle) {
  for (const home::BaseLesson& lesson : home::baseLessons())
    if (!isShown) home::teachIfDue(app().bus, player, lesson.step, home::Due::inTurn);
  if (isFromBattle && !isShown) home::teachIfDue(app().bus, player, lesson::TANK_FACTORY, home::Due::next);
}

void BaseLessons::show(int step, bool isRepeated) {
  constexpr Ms LOOK_AGAIN = 250;
  constexpr Ms UNTOUCHED_TIME = 1000;  // without touches: the player may be about to collect more goods
  if (!context.tutor.isOn() || (player.lessons.isPassed(step) && !isRepeated)) return;
  if (context.tutor.wasDismissed(step)) return;
  // Collecting steel starts the lesson about the tank factory, but not if the player collected the steel during
  // another lesson.
  if (step == lesson::TANK_FACTORY && hasJustTaken()) return;
  // Waits until no window or lesson is open and the player rests, but BATTLE_BUTTON directly follows another
  // lesson. A newer lesson replaces the waiting one.
  const bool isActive =
      step != lesson::BATTLE_BUTTON && app().now() - app().input.lastTouch() < UNTOUCHED_TIME;
  if (isActive || context.windows.isAnyOpen() || context.tutor.isBusy()) {
    waiting.cancel();
    waiting = after(LOOK_AGAIN, [this, step, isRepeated] {
      if (home::canFollow(player, step)) show(step, isRepeated);
    });
    return;
  }
  if (step == lesson::ONLINE_BATTLES && !context.windows.has<kit::open::OnlineWindow>()) return;
  if (step == lesson::BIG_TASKS && !hud.quests()) return;
  if (home::baseLesson(step).isShortWhenRepeated && player.lessons.isPassed(step)) {
    const std::string& words = player.dict.help[step].text;
    const Ms reading = kit::readingTime(words);
    site.view.add<kit::Hint>(context, words, reading);
    if (step == lesson::BATTLE_BUTTON) after(reading + 300, [this] { hud.battle().openPanel(); });
    isShown = true;
    return;
  }
  isShown = true;
  context.tutor.say(site.view, {.lesson = step,
                                .target = named(step),
                                .keptVisible = [this] { return std::vector{hud.battle().boundsOnScreen()}; },
                                .size = 0.12f,
                                .words = context.texts["press_button"],
                                .ended = [this, step](kit::LessonEnd how) { closed(step, how); }});
}

// The button that the player can press while the officer speaks. Most lessons have none.
kit::Target BaseLessons::named(int step) {
  const Lit lit = home::baseLesson(step).lit;
  const Node* control = lit == Lit::battleButton   ? &hud.battle().button()
                        : lit == Lit::onlineButton ? hud.network()
                        : lit == Lit::tasksButton  ? hud.quests()
                                                   : nullptr;
  kit::Target target = control ? kit::Target(*control) : kit::Target();
  // The player may also collect goods. This ends the lesson, like a press on the button.
  target.isAlternative = [this](Vec at) {
    if (!isPin(at)) return false;
    tookAt = app().now();
    return true;
  };
  return target;
}

bool BaseLessons::isPin(Vec onScreen) const {
  if (hud.hit(hud.toLocal(onScreen))) return false;  // a button in front of the pin gets the tap
  const Group& signs = site.land->above();
  for (int i = 0; i < signs.count(); ++i)
    if (const auto* pin = dynamic_cast<const Pin*>(&signs.child(i)))
      if (pin->boundsOnScreen().contains(onScreen)) return true;
  return false;
}

bool BaseLessons::hasJustTaken() const {
  constexpr Ms CREDITED = 500;  // a tap on a pin collects goods and may start a lesson, all within this time
  return app().now() - tookAt < CREDITED;
}

void BaseLessons::closed(int step, kit::LessonEnd how) {
  // Interrupted lessons don't count as passed. Collecting goods interrupts a lesson, too.
  if (how == kit::LessonEnd::lost || (how == kit::LessonEnd::pressed && hasJustTaken())) return;
  player.lessons.pass(step);
  if (how == kit::LessonEnd::read) point(step);
}

void BaseLessons::light(int step, kit::Target target, float size, const char* words) {
  target.isUseful = [this, step] { return home::canFollow(player, step); };
  context.tutor.light(
      site.view, {.lesson = step, .target = std::move(target), .size = size, .words = context.texts[words]});
}
void BaseLessons::light(int step, const BuildingView* building, bool isAgain) {
  if (!building) return;
  // Folds the task panel, which may cover a building at the land's left end.
  if (hud.task()) hud.task()->fold();
  // Shows buildings near the upper edge farther left, because the clans' button can cover the middle there.
  constexpr float HIGH = 200, ASIDE = 230;
  const float middle = building->x + (building->y < HIGH ? ASIDE : 0);
  site.land->showPoint(middle, [this, step, isAgain, building = Ref<const BuildingView>(*building)] {
    if (!building || context.windows.isAnyOpen() || context.tutor.isBusy()) return;
    const auto pressed = [this, step, isAgain, id = building->id](kit::LessonEnd how) {
      // Lights the building again if the tap only collected something there.
      constexpr Ms OPENING = 900;
      if (how != kit::LessonEnd::pressed || isAgain) return;
      after(OPENING, [this, step, id] {
        if (!context.windows.isAnyOpen()) light(step, site.find(id), true);
      });
    };
    context.tutor.light(
        site.view, {.lesson = step,
                    .target = {*site.land, site.land->onScreen(Vec{building->x, building->y - 20}),
                               [this, step, building] { return building && home::canFollow(player, step); }},
                    .size = 0.2f,
                    .words = context.texts["tap_on_building"],
                    .ended = pressed});
  });
}

const BuildingView* BaseLessons::worthUpgrading(int kind) const {
  const BuildingView* other = nullptr;
  for (const BuildingView* view : site.buildings()) {
    const player::Building& row = view->row();
    if (row.dict_building_id != kind || row.isUpgrading()) continue;
    if (row.level == 1) return view;
    if (!other) other = view;
  }
  return other;
}

void BaseLessons::point(int step) {
  if (step == lesson::WELCOME)
    return home::teachIfDue(app().bus, player, lesson::BATTLE_BUTTON, home::Due::next);
  switch (home::baseLesson(step).lit) {
    case Lit::buildButton:
      return light(step, hud.build(), 0.12f);
    case Lit::extendButton:
      site.land->scrollTo(site.land->range(), {.time = 500, .ease = ease::inOutQuad},
                          [this, step] { light(step, hud.extend(), 0.15f); });
      return;
    case Lit::task:
      if (hud.task() && !hud.task()->isOpen())
        light(step, {*hud.task(), hud.task()->toScreen({64, 0})}, 0.11f);
      return;
    case Lit::laboratory:
      return light(step, site.firstOf(player.edition.labId));
    case Lit::oldLaboratory:
      return light(step, worthUpgrading(player.edition.labId));
    case Lit::oldHeadquarters:
      return light(step, worthUpgrading(player.edition.hqId));
    case Lit::tankFactory:
      return light(step, site.firstOf(player.edition.tankFactoryId));
    case Lit::artilleryFactory:
      return light(step, site.firstOf(core::ARTILLERY_FACTORY));
    case Lit::station:
      return light(step, site.firstOf(core::RAILWAY_STATION));
    default:  // the tutor itself lights the button that named() returned
      return;
  }
}

}
