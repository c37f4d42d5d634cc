#include "battlefield/battle_lessons.h"

#include "battle/units.h"
#include "kit/lessons.h"
#include "kit/overlays.h"
#include "kit/tutorial.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"

namespace battlefield {

using battle::Side, battle::Unit;

namespace {
constexpr float LIGHT = 0.13f;  // of the screen's height
constexpr engine::Ms LESSON_DELAY = 300;

// Points of the maps that lessons speak of, by edition (1 to 3).
constexpr Vec FIRST_GOAL[] = {{0, 700}, {575, 980}, {50, 650}},
              SECOND_GOAL[] = {{0, 700}, {310, 830}, {330, 430}};
constexpr Vec AFTER_ORDER{-1100, 1100};
}

BattleLessons::BattleLessons(engine::Group& view, kit::Context& context, Field& field, const GroupBar& groups,
                             const OpenBattle& battle, bool isFirstBattle, std::function<void(bool)> hold)
    : Owner(view.app()),
      view(view),
      context(context),
      field(field),
      groups(groups),
      party(context.player.edition.party),
      mission(battle.mission),
      isOn(!battle.isPacked && !kit::isTutorialOff(context.player)),
      isFirst(isOn && isFirstBattle && battle.mission == 1),
      hasPlanes(party == 1 && mission == 3 && !battle.isAuto),
      hold(std::move(hold)) {}

void BattleLessons::progress(int reached) {
  context.player.setSetting("last_tutorial_step2", reached);
  context.server.send("last_tutorial_step2", "");
}

void BattleLessons::lesson(int number, std::function<void()> closed, bool isHeld) {
  if (!context.player.dict.help.find(number)) return;
  hold(true);
  const auto heard = [this, isHeld, closed = std::move(closed)](auto event) {
    if (event != kit::Tutorial::close) return;
    if (!isHeld) hold(false);
    closed();
  };
  auto& window = view.add<kit::Tutorial>(context, kit::Tutorial::base, heard);
  window.place(app().stage().centre());
  window.show(number, LESSON_DELAY);
}

void BattleLessons::light(int place, std::string comment) {
  app().stage().add<kit::Spotlight>(context, std::move(comment)).direct(groups.place(place), LIGHT);
}

void BattleLessons::focus(Vec point) {
  field.camera().glideTo(point, [this, point] { field.point(point + Vec{60, 0}); });
}

void BattleLessons::start() {
  if (!isOn) return;
  auto& player = context.player;
  if (mission == 1 && !kit::isLessonPassed(player, 17)) {
    progress(1);
    lesson(party == 3 ? 46 : 17, [this] {
      light(1);
      kit::passLesson(context.player, 17);
      progress(2);
    });
  } else if (mission == 2 && party != 2 && !kit::isLessonPassed(player, 20)) {
    kit::passLesson(player, 20);
    goalWaits = true;
    lesson(20, [this] { light(1); });
  } else if (mission == 3 && party != 2 && !hasPlanes) {
    if (player.records.getMissionGoals(mission)[0]) return;
    light(1);
    step = 1;
  } else if (mission == 3) {
    const int number = party == 1 ? 34 : 20;
    if (!kit::isLessonPassed(player, number))
      lesson(number, [this, number] {
        light(1);
        kit::passLesson(context.player, number);
        step = 1;
      });
  } else if (mission == 4 && party == 1 && !player.getSetting("mission4_first_start")) {
    player.setSetting("mission4_first_start", 1);
    light(1);
    step = 1;
  } else if (mission == 2 && party == 2 && !player.getSetting("mission2_first_start")) {
    player.setSetting("mission2_first_start", 1);
    light(1);
    step = 1;
  }
}

void BattleLessons::groupTapped() {
  if (!isOn) return;
  if (isFirst && groupsTapped < 2 && (party != 2 || !groupsTapped || orderAwaited)) {
    focus((groupsTapped ? SECOND_GOAL : FIRST_GOAL)[party - 1]);
    if (party == 1) progress(groupsTapped ? 6 : 3);
    ++groupsTapped;
  }
  const auto goal = [this](Vec point, int next) {
    focus(point);
    arrowWaits = true;
    step = next;
  };
  if (goalWaits) {
    goalWaits = false;
    goal(party == 1 ? Vec{-200, 680} : Vec{-900, 1300}, step);
  } else if (hasPlanes && step == 1) {
    const auto& stage = app().stage();
    app().stage().add<kit::Spotlight>(context).direct(Vec{115 + stage.safe.left * 0.75f, stage.height - 115},
                                                      LIGHT);
    step = 2;
  } else if (mission == 3 && party == 1 && step == 4) {
    goal({-1190, 1000}, 5);
  } else if (mission == 4 && party == 1 && step == 1) {
    goal({410, 1260}, 2);
  } else if (mission == 2 && party == 2 && step == 1) {
    goal({670, 670}, 2);
  } else if (mission == 3 && party == 2 && step == 1) {
    goal({250, 1300}, 2);
  } else if (mission == 3 && party != 2 && step == 1) {
    const battle::BattleSetup& setup = field.battle.setup();
    const auto& cells = setup.level->cellsOf(setup.mission.primary.zone);
    if (!cells.empty()) goal(toVec(core::centre(cells[cells.size() / 2])), 2);
  }
}

void BattleLessons::actionPressed() {
  if (!isOn || mission != 3 || party != 1 || step != 2) return;
  focus({-1190, 1000});
  arrowWaits = true;
  step = 3;
}

void BattleLessons::mapTapped() {
  if (!isOn) return;
  if (std::exchange(arrowWaits, false)) field.hidePointers();
  if (mission == 3 && party == 1 && step == 3) {
    step = 4;
    light(2);
  }
  if (!isFirst || field.selected().empty()) return;
  if (std::exchange(orderAwaited, false)) {
    field.hidePointers();
    hold(false);
    if (firstOrder) secondOrder = true;
    return;
  }
  if (std::exchange(firstOrder, true)) return;
  progress(4);
  field.hidePointers();
  after(party == 2 ? 5000 : 0, [this] {
    const auto awaitOrder = [this] {
      orderAwaited = true;
      field.select({});  // pressing a selected group again would show the group, not its goal
      field.camera().glideTo(AFTER_ORDER);
      light(2, context.texts["second_group_select"]);
      progress(5);
    };
    lesson(party == 3 ? 47 : 32, awaitOrder, true);
  });
}

// The first enemy gun that comes into sight is worth a word.
void BattleLessons::stepped() {
  if (!isFirst || gunSeen || !secondOrder) return;
  for (const Unit* unit : field.battle.units().of(Side::enemy)) {
    const int kind = unit->type->id;
    const bool isGun = party == 1 ? kind == 39 : party == 2 ? kind == 10 : kind == 39 || kind == 40;
    if (!isGun || !unit->alive() || !field.battle.vision().shows(Side::own, *unit)) continue;
    gunSeen = true;
    const Vec at = toVec(unit->at);
    if (party != 1) field.selectGroup(3);
    progress(7);
    const auto awaitOrder = [this, at] {
      orderAwaited = true;
      field.camera().glideTo(at, [this, at] { field.point(at); });
      progress(8);
    };
    return lesson(33, awaitOrder, true);
  }
}

void BattleLessons::ended() {
  field.hidePointers();
  if (isFirst) progress(9);
}

}
