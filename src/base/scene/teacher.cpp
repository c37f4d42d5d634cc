#include "base/scene/teacher.h"

#include "core/constants.h"
#include "kit/lessons.h"
#include "kit/overlays.h"
#include "player/estate.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;

namespace {

struct Lesson {
  int step, occasion;
};
// What may be taught on arrival; the first that is shown ends the row.
constexpr Lesson ON_ARRIVAL[] = {{37, 2}, {4, 2},  {5, 1},  {24, 2}, {9, 2},  {10, 1}, {11, 1}, {12, 2},
                                 {13, 1}, {21, 2}, {22, 2}, {27, 1}, {28, 2}, {29, 1}, {38, 1}, {42, 2}};
constexpr Ms LOOK_AGAIN = 250;

}

Teacher::Teacher(Site& site, Hud& hud)
    : Owner(site.view.app()), site(site), hud(hud), context(site.context), player(site.player) {
  overlay = &site.view.add<kit::Tutorial>(context);
  overlay->place(app().stage().centre());
  listen<kit::TutorialStep>([this](const kit::TutorialStep& lesson) {
    if (kit::isTutorialOff(player)) return;
    if (lesson.phase == kit::TutorialStep::began)
      show(lesson.step, lesson.forcibly);
    else if (lesson.kind == kit::Tutorial::base)
      point(lesson.step);
  });
}

void Teacher::greet(bool isFromLobby) {
  show(1, false);
  if (isFromLobby && !isShown) kit::tutorial(app().bus, player, 9, 1);
  for (const Lesson& lesson : ON_ARRIVAL) {
    if (isShown) return;
    kit::tutorial(app().bus, player, lesson.step, lesson.occasion);
  }
}

void Teacher::show(int step, bool forcibly) {
  if (kit::isTutorialOff(player) || (kit::isLessonPassed(player, step) && !forcibly)) return;
  // Two lessons speak of the online lobby, which lies above the base. The others speak of the base itself.
  const bool isAbove = step == 30 || step == 35;
  if (!isAbove && context.windows.isAnyOpen())
    return void(after(LOOK_AGAIN, [this, step, forcibly] { show(step, forcibly); }));
  if (step == 29 && !context.windows.has<kit::open::OnlineWindow>()) return;  // it leads there
  // Until the fourth mission the battle calls on every arrival. Whoever knows the way has come to build:
  // a word is enough, and his hands stay free.
  if (step == 37 && kit::isLessonPassed(player, step)) {
    constexpr Ms READING = 3500;
    site.view.add<kit::Hint>(context, player.dict.help[step].text, READING);
    after(READING + 300, [this] { hud.battle().openPanel(); });
    isShown = true;
    return;
  }
  overlay->moveTo(isAbove ? static_cast<Group&>(app().stage()) : site.view);
  overlay->show(step, step == 2 ? 500 : 300);
  isShown = true;
}

void Teacher::pointAt(Vec at, float size, const char* words) {
  app().stage().add<kit::Spotlight>(context, context.texts[words]).direct(at, size);
}
void Teacher::pointAt(const Node& control, float size) { pointAt(control.boundsOnScreen().centre(), size); }
void Teacher::pointAt(const BuildingView* building, bool isAgain) {
  if (!building) return;
  // At the land's left end it may come to lie under the task.
  if (hud.task()) hud.task()->fold();
  // Above the middle of the screen hangs the clans' button.
  constexpr float HIGH = 200, ASIDE = 230;
  const float middle = building->x + (building->y < HIGH ? ASIDE : 0);
  site.land->showPoint(middle, [this, isAgain, building = Ref<const Node>(*building), id = building->id] {
    if (!building) return;
    const Vec at = site.land->onScreen(Vec{building->x, building->y - 20});
    auto& light = app().stage().add<kit::Spotlight>(context, context.texts["tap_on_building"]);
    light.direct(at, 0.2f);
    if (isAgain) return;
    // The first tap may only have collected what waited there.
    constexpr Ms OPENING = 900;
    light.done = [this, id] {
      after(OPENING, [this, id] {
        if (!context.windows.isAnyOpen()) pointAt(site.find(id), true);
      });
    };
  });
}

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
  const Stage& stage = app().stage();
  switch (step) {
    case 1:
      kit::tutorial(app().bus, player, 37, 1);
      break;
    case 4:
    case 9:
    case 12:
      pointAt(hud.build(), 0.12f);
      break;
    case 5:
      pointAt(site.firstOf(player.edition.labId));
      break;
    case 42:
      if (hud.quests()) pointAt(*hud.quests(), 0.11f);
      break;
    case 10:
      if (hud.task()) pointAt(hud.task()->toScreen({64, 0}), 0.11f);
      break;
    case 11:
      site.land->scrollTo(site.land->range(), {.time = 500, .ease = ease::inOutQuad}, [this] {
        pointAt(hud.extend().toScreen({0, -15}), 0.15f);
      });
      break;
    case 13:
      pointAt(worthUpgrading(player.edition.hqId));
      break;
    case 22:
    case 27:
      pointAt(worthUpgrading(player.edition.labId));
      break;
    case 24:
      pointAt(site.firstOf(player.edition.tankId));
      break;
    case 28:
      pointAt(site.firstOf(core::ARTILLERY_FACTORY));
      break;
    case 29:
      if (hud.network()) pointAt(*hud.network(), 0.11f);
      break;
    case 30:
    case 35: {
      if (!hud.network()) break;
      overlay->moveTo(site.view);
      step == 30 ? pointAt(stage.centre() + Vec{300, 280}, 0.11f)
                 : pointAt(stage.centre() - Vec{300, 200}, 0.09f);
      break;
    }
    case 37:
      pointAt(hud.battle().toScreen(), 0.14f);
      break;
    case 38:
      pointAt(site.firstOf(core::RAILWAY_STATION));
      break;
  }
}

}
