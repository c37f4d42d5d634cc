/*
 * Decides which lesson of the base is shown, then guides the player to what it spoke of. greet()
 * tries the lessons for an arrival in order; a lesson that begins reaches show(), which may
 * refuse, postpone or show it. When it is closed, point() marks it as passed and puts a spotlight
 * on a control or a building. Both moments come in as kit::TutorialStep events, so lessons begun
 * elsewhere take the same path.
 */
#include "base/scene/teacher.h"

#include "core/constants.h"
#include "core/lessons.h"
#include "kit/lessons.h"
#include "kit/overlays.h"
#include "player/estate.h"
#include "store/dictionary.h"

namespace base {

namespace lesson = core::lesson;

using namespace engine;

namespace {

struct Lesson {
  int step, occasion;
};
// What may be taught on arrival; the first that is shown ends the row.
constexpr Lesson ON_ARRIVAL[] = {
    {lesson::BATTLE_BUTTON, 2},      {lesson::LABORATORY, 2},      {lesson::FIRST_RESEARCH, 1},
    {lesson::FIRST_TANK, 2},         {lesson::TANK_FACTORY, 2},    {lesson::GUNS_READY, 1},
    {lesson::MORE_LAND, 1},          {lesson::SECOND_RIG, 2},      {lesson::UPGRADE_HEADQUARTERS, 1},
    {lesson::UPGRADE_LABORATORY, 2}, {lesson::NEXT_RESEARCH, 1},   {lesson::FIRST_GUN, 2},
    {lesson::ONLINE_BATTLES, 1},     {lesson::UPGRADE_STATION, 1}, {lesson::BIG_TASKS, 2}};
constexpr Ms LOOK_AGAIN = 250;

}

Teacher::Teacher(Site& site, Hud& hud)
    : Owner(site.view.app()), site(site), hud(hud), context(site.context), player(site.player) {
  overlay = &site.view.add<kit::Tutorial>(context);
  overlay->place(app().stage().centre());
  // Beginnings go to show() whatever their kind; ends count only for lessons of the base.
  listen<kit::TutorialStep>([this](const kit::TutorialStep& lesson) {
    if (kit::isTutorialOff(player)) return;
    if (lesson.phase == kit::TutorialStep::began)
      show(lesson.step, lesson.forcibly);
    else if (lesson.kind == kit::Tutorial::base)
      point(lesson.step);
  });
}

void Teacher::greet(bool isFromBattle) {
  show(lesson::WELCOME, false);
  for (const Lesson& lesson : ON_ARRIVAL) {
    // show() sets isShown, so a lesson that was refused leaves the turn to the next one.
    if (isShown) return;
    kit::tutorial(app().bus, player, lesson.step, lesson.occasion);
  }
  // The last try after a battle: a lesson that is also in the row, but with occasion 1 instead of
  // 2.
  if (isFromBattle && !isShown) kit::tutorial(app().bus, player, lesson::TANK_FACTORY, 1);
}

void Teacher::show(int step, bool forcibly) {
  if (kit::isTutorialOff(player) || (kit::isLessonPassed(player, step) && !forcibly)) return;
  // Two lessons speak of the online lobby, which lies above the base. The others speak of the base itself.
  const bool isAbove = step == lesson::LOBBY || step == lesson::NAME;
  if (!isAbove && context.windows.isAnyOpen())
    return void(after(LOOK_AGAIN, [this, step, forcibly] { show(step, forcibly); }));
  // One leads to the lobby, one to a button that comes with the first new land.
  if (step == lesson::ONLINE_BATTLES && !context.windows.has<kit::open::OnlineWindow>()) return;
  if (step == lesson::BIG_TASKS && !hud.quests()) return;
  // Until the fourth mission the battle calls on every arrival. Whoever knows the way has come to build:
  // a word is enough, and his hands stay free.
  if (step == lesson::BATTLE_BUTTON && kit::isLessonPassed(player, step)) {
    constexpr Ms READING = 3500;
    site.view.add<kit::Hint>(context, player.dict.help[step].text, READING);
    after(READING + 300, [this] { hud.battle().openPanel(); });
    isShown = true;
    return;
  }
  overlay->moveTo(isAbove ? static_cast<Group&>(app().stage()) : site.view);
  overlay->show(step, step == lesson::TAP_A_BUILDING ? 500 : 300);
  isShown = true;
}

void Teacher::pointAt(Vec at, float size, const char* words) {
  app().stage().add<kit::Spotlight>(context, context.texts[words]).direct(at, size);
}
void Teacher::pointAt(const Node& control, float size) {
  app().stage().add<kit::Spotlight>(context, context.texts["press_button"]).direct(control, size);
}
// Scrolls to the building and lights it up, twice at most. nullptr is allowed and does nothing, so
// the results of firstOf(), find() and worthUpgrading() can be passed unchecked.
void Teacher::pointAt(const BuildingView* building, bool isAgain) {
  if (!building) return;
  // At the land's left end it may come to lie under the task.
  if (hud.task()) hud.task()->fold();
  // Above the middle of the screen hangs the clans' button.
  constexpr float HIGH = 200, ASIDE = 230;
  // For a building at x = 1000, y = 150 the land is asked to show 1230, which leaves the building
  // 230 to the left of that point. From y = 200 on it is 1000 itself.
  const float middle = building->x + (building->y < HIGH ? ASIDE : 0);
  // The building may be removed while the land scrolls, so the callback holds a Ref to it and a
  // copy of its id.
  site.land->showPoint(middle, [this, isAgain, building = Ref<const Node>(*building), id = building->id] {
    if (!building || context.windows.isAnyOpen()) return;  // he was quicker
    // Worked out only after the scrolling, which changes where the building is on the screen.
    const Vec at = site.land->onScreen(Vec{building->x, building->y - 20});
    auto& light = app().stage().add<kit::Spotlight>(context, context.texts["tap_on_building"]);
    light.direct(at, 0.2f);
    light.endWith(*building);
    if (isAgain) return;
    // The first tap may only have collected what waited there.
    constexpr Ms OPENING = 900;
    light.done = [this, id] {
      after(OPENING, [this, id] {
        // Looks the building up again, as it may be gone by now. The true keeps the second light
        // from asking for a third.
        if (!context.windows.isAnyOpen()) pointAt(site.find(id), true);
      });
    };
  });
}

// Prefers the first building at level 1, else takes the first of this kind that isn't being
// upgraded: levels 3, 2, 1 give the last one, levels 3, 2 give the first. The result is nullptr if
// there is no such building.
const BuildingView* Teacher::worthUpgrading(int kind) const {
  const BuildingView* other = nullptr;
  for (const BuildingView* view : site.buildings()) {
    const player::Building& row = view->row();
    if (row.dict_building_id != kind || row.status == player::Building::upgrading) continue;
    if (row.level == 1) return view;
    if (!other) other = view;
  }
  return other;
}

void Teacher::point(int step) {
  kit::passLesson(player, step);  // followed, not only begun
  // Steps without a case are only marked as passed.
  switch (step) {
    case lesson::WELCOME:
      kit::tutorial(app().bus, player, lesson::BATTLE_BUTTON, 1);
      break;
    case lesson::LABORATORY:
    case lesson::TANK_FACTORY:
    case lesson::SECOND_RIG:
      pointAt(hud.build(), 0.12f);
      break;
    case lesson::FIRST_RESEARCH:
      pointAt(site.firstOf(player.edition.labId));
      break;
    case lesson::BIG_TASKS:
      if (hud.quests()) pointAt(*hud.quests(), 0.11f);
      break;
    case lesson::GUNS_READY:
      // 64 is the middle of the round button, the value of ROUND in task_panel.cpp; the two must
      // change together.
      if (hud.task()) pointAt(hud.task()->toScreen({64, 0}), 0.11f);
      break;
    case lesson::MORE_LAND:
      site.land->scrollTo(site.land->range(), {.time = 500, .ease = ease::inOutQuad}, [this] {
        // Asked after the scrolling, because the player may have opened a window in those 500 ms.
        if (!context.windows.isAnyOpen()) pointAt(hud.extend(), 0.15f);
      });
      break;
    case lesson::UPGRADE_HEADQUARTERS:
      pointAt(worthUpgrading(player.edition.hqId));
      break;
    case lesson::UPGRADE_LABORATORY:
    case lesson::NEXT_RESEARCH:
      pointAt(worthUpgrading(player.edition.labId));
      break;
    case lesson::FIRST_TANK:
      pointAt(site.firstOf(player.edition.tankId));
      break;
    case lesson::FIRST_GUN:
      pointAt(site.firstOf(core::ARTILLERY_FACTORY));
      break;
    case lesson::ONLINE_BATTLES:
      if (hud.network()) pointAt(*hud.network(), 0.11f);
      break;
    case lesson::LOBBY:
    case lesson::NAME:
      if (!hud.network()) break;
      // For these two steps show() had put the overlay on the stage; it returns to the base's
      // view. The spots below are fixed distances from the middle of the screen, so they must be
      // adjusted whenever the lobby's layout changes.
      overlay->moveTo(site.view);
      step == lesson::LOBBY ? pointAt(app().stage().centre() + Vec{300, 280}, 0.11f)
                            : pointAt(app().stage().centre() - Vec{141, 233}, 0.09f);
      break;
    case lesson::BATTLE_BUTTON:
      pointAt(hud.battle().button(), 0.14f);
      break;
    case lesson::UPGRADE_STATION:
      pointAt(site.firstOf(core::RAILWAY_STATION));
      break;
  }
}

}
