#include "battlefield/battle_lessons.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "api/reports.h"
#include "api/server.h"
#include "battle/air_support.h"
#include "battle/facing.h"
#include "battle/units.h"
#include "battlefield/controls.h"
#include "core/edition.h"
#include "core/lessons.h"
#include "kit/overlays.h"
#include "kit/press.h"
#include "kit/tutor.h"
#include "player/lessons.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace battlefield {

namespace lesson = core::lesson;

using battle::Side, battle::Unit;
using enum Occasion;
using Lesson = BattleLesson;

namespace {
constexpr float LIGHT = 0.13f;  // radius of a spotlight, as a share of the screen's height
constexpr engine::Ms LESSON_DELAY = 300;
constexpr engine::Ms FLIGHT = 12000;   // until the planes are near their target
constexpr engine::Ms FALL = 2500;      // until the last bomb has fallen and exploded
constexpr engine::Ms GLIDE = 500;      // until the camera has reached the enemy's gun
constexpr engine::Ms PATIENCE = 4000;  // after an order, the player looks at the empty goal for so long
}

BattleLessons::BattleLessons(engine::Group& view, kit::Context& context, Field& field, GroupBar& groups,
                             const OpenBattle& battle, std::function<void(bool)> hold)
    : Owner(view.app()),
      view(view),
      context(context),
      field(field),
      groups(groups),
      hold(std::move(hold)),
      spotlightLesson(-battle.mission) {
  if (battle.isPacked || battle.isWatched || !context.tutor.isOn()) return;
  lessons = dueLessons(context.player, battle.mission, battle.isArmyLent);
  if (lessons.empty()) return;
  isFirstBattle = battle.mission == 1;
  if (!isFirstBattle && context.tutor.wasShown(lesson::EACH_SQUAD)) leaveOutKnown();
}

// Removes the spotlights on the squads' buttons, because the player has given orders to all squads in an
// earlier battle. Only a squad of planes keeps its spotlight, for the lesson about air strikes.
void BattleLessons::leaveOutKnown() {
  const auto others = std::ranges::find(lessons, Lesson::strongSquad, &Lesson::to);
  if (others != lessons.end()) {
    others->to = Lesson::nowhere;
    others->pausesBattle = false;
    lessons.erase(others + 1, lessons.end());
  }
  if (std::ranges::find(lessons, Lesson::action, &Lesson::to) != lessons.end()) return;
  lessons.front().to = Lesson::goal;
  if (!lessons.front().help) lessons.clear();
}

void BattleLessons::happened(Occasion what, int squad) {
  // Guns that are set up to fire can't obey an order to move. The paused battle mustn't wait for them.
  if (what == refused) return resumeBattle();
  if (what == ordered) {
    if (arrowText) arrowText->remove();
    // Other arrows stay: the player gives orders all the time, and still has to find the places.
    if (std::exchange(field.areArrowsTaught, false)) field.hidePointers();
    for (const battle::UnitId id : field.input.unitsToOrder())
      if (const Unit* unit = field.battle.units().alive(id)) sentSquads.insert(unit->group);
    if (!strongSquad())
      context.tutor.markShown(lesson::EACH_SQUAD);  // the player knows how to send all squads
    aimingLesson.reset();
    resumeBattle();
    // The camera stays at the goal while another squad waits for an order. If the player only waits, too, it
    // shows the march.
    if (!lessons.empty())
      after(PATIENCE, [this, sent = app().now()] {
        constexpr engine::Ms REPEAT = 500;  // a double tap is one order
        if (!isHeld && !isBusy && app().input.lastTouch() < sent + REPEAT) followSquad();
      });
  }
  // Tanks that dig in aren't selected any more, so the paused battle mustn't wait for an order. Planes wait for their
  // target.
  if (what == actionPressed)
    after(0, [this] {
      if (field.input.mode().kind == TapMode::none && field.input.unitsToOrder().empty()) resumeBattle();
    });
  if (what == squadChosen) {  // the player is about to tap the map
    const bool hasLeftGoal = field.camera().isFollowing() && isAnyWaiting();
    field.camera().stop();
    if (hasLeftGoal && squad < core::FIRST_REINFORCEMENT && !sentSquads.contains(squad)) showGoal();
  }
  // Moves the camera to the goal at the start, so that the player can tap the goal at once. In the first
  // mission, the player sees the squads first.
  if (what == begins && !lessons.empty() && !isFirstBattle) showGoal();
  if (lessons.empty() || lessons.front().when != what) return;
  // The lesson about air strikes waits for the planes. The same button of other squads does something else.
  const auto isOfPlanes = [squad](const battle::Wing& wing) { return wing.group == squad; };
  if (lessons.front().to == Lesson::action && std::ranges::none_of(field.battle.air().wings(), isOfPlanes))
    return;
  if (what == squadChosen) {
    context.tutor.stop();            // the officer may still be explaining the previous lesson
    kit::ignoreRepeatedTaps(app());  // a double tap would show the squad instead of the goal
  }
  if (isBusy) return;
  const Lesson next = lessons.front();
  lessons.erase(lessons.begin());
  teach(next);
}

void BattleLessons::stepped() {
  // Shows the arrows again if other messages have hidden them.
  if (arrowText && !field.isPointing()) field.pointAt(goal() + Vec{60, 0});
  // If the player has cancelled the aiming, the lesson starts again when they next press the planes' button.
  if (aimingLesson && field.input.mode().kind == TapMode::none) {
    field.hidePointers();
    lessons.insert(lessons.begin(), *std::exchange(aimingLesson, {}));
  }
  if (!lessons.empty() && lessons.front().when == gunSeen && tankSquad()) happened(gunSeen);
  if (lessons.empty() || lessons.front().when != bombed) return;
  if (isStriking())
    hasTakenOff = true;
  else if (std::exchange(hasTakenOff, false))
    after(FALL, [this] { happened(bombed); });
}

void BattleLessons::teach(const Lesson& lesson) {
  saveProgress(lesson.progress);
  if (lesson.when == ordered) {
    if (!isAnyWaiting()) followSquad();
    if (!lessons.empty() && lessons.front().when == bombed) {  // the player has just sent the planes
      context.tutor.markShown(lesson::PLANES);
      field.officer.sayThen("planes_on_their_way", {}, FLIGHT);
    }
  }
  const bool isKnown = lesson.when == begins && context.player.lessons.isPassed(lesson.savedAs);
  if (!lesson.help && lesson.pausesBattle && strongSquad()) {
    isHeld = true;
    hold(true);
  }
  if (!lesson.help || isKnown || !context.player.dict.help.find(lesson.help)) return lead(lesson);
  isBusy = true;
  after(lesson.delay, [this, lesson] {
    // If there is no second squad, or it has already been sent, skips to the lesson about the gun.
    if (lesson.to == Lesson::secondSquad && !secondSquad()) {
      isBusy = false;
      while (!lessons.empty() && lessons.front().when != gunSeen) lessons.erase(lessons.begin());
      return;
    }
    if (lesson.to == Lesson::secondSquad && hasChosen()) {
      isBusy = false;
      return lead(lesson);
    }
    hold(true);  // the battle waits while the player reads
    const Unit* gun = lesson.to == Lesson::gun ? gunInSight() : nullptr;
    if (!gun || isInSight(toVec(gun->at))) return speak(lesson);
    field.camera().glideTo(toVec(gun->at));
    after(GLIDE, [this, lesson] { speak(lesson); });  // also if the player has stopped the camera
  });
}

void BattleLessons::speak(const Lesson& lesson) {
  const auto heard = [this, lesson](kit::LessonEnd how) {
    isBusy = false;
    if (!context.tutor.isOn()) lessons = {};  // the player has skipped all lessons
    // Tanks that have just begun to dig in obey no order.
    const bool canObey = lesson.to != Lesson::gun || tankSquad();
    isHeld =
        lesson.pausesBattle && canObey && how != kit::LessonEnd::dismissed && how != kit::LessonEnd::lost;
    if (!isHeld) hold(false);
    if (how == kit::LessonEnd::lost) return;
    if (lesson.when == begins) context.player.lessons.pass(lesson.savedAs ? lesson.savedAs : lesson.help);
    if (lesson.progress) saveProgress(lesson.progress + 1);
    if (how == kit::LessonEnd::read) lead(lesson);
    if (how == kit::LessonEnd::pressed && lesson.to == Lesson::gun) {
      if (picksSquad)
        lead(lesson);
      else
        attackGun(lesson);
    }
    // The player has closed the message. Show the arrows anyway: they don't get in the way.
    if (how == kit::LessonEnd::dismissed && lesson.to == Lesson::firstSquad) show(goal(), goal());
  };
  // Finds what the officer speaks about: a squad's button, or the gun. A tap on it ends the message.
  const int squad = lesson.to == Lesson::firstSquad    ? 1
                    : lesson.to == Lesson::secondSquad ? secondSquad()
                    : lesson.to == Lesson::goal        ? strongSquad()
                                                       : 0;
  kit::Target target;
  if (squad) target = {groups, groups.placeOf(squad)};
  if (squad && lesson.to != Lesson::firstSquad)
    target.isAlternative = [this](Vec at) { return isSquadButton(at, sentSquads); };
  if (const Unit* gun = lesson.to == Lesson::gun ? gunInSight() : nullptr) {
    target = {field, field.onGround().toScreen(toVec(gun->at))};
    target.isAlternative = [this](Vec at) { return picksSquad = isSquadButton(at, {}); };
  }
  if (!context.tutor.say(view, {.lesson = lesson.help,
                                .target = std::move(target),
                                .keptVisible = [this] { return controls(); },
                                .delay = LESSON_DELAY,
                                .ended = heard}))
    heard(kit::LessonEnd::dismissed);
}

// Sends tanks against the gun that the player tapped while the officer spoke about it.
void BattleLessons::attackGun(const Lesson& lesson) {
  lead(lesson);
  const Unit* gun = gunInSight();
  if (!gun || field.input.selected().empty()) return;
  field.input.order(battle::order::AttackUnit{field.input.selected(), gun->id});
  happened(ordered);
}

// The squads' buttons, the action buttons, and the call for reinforcements.
std::vector<engine::Rect> BattleLessons::controls() const {
  constexpr float WIDE = 190, CARD = 105, CALL = 170;
  const engine::Stage& stage = app().stage();
  const float cards = CARD * float(groups.groups());
  return {{stage.width - CARD, 0, CARD, cards},
          {0, stage.height - 2 * WIDE, WIDE, 2 * WIDE},
          {stage.width - CALL, stage.height - CALL, CALL, CALL}};
}

// Only vehicles attack the enemy's gun, because riflemen would be killed on the way.
static bool canAttackGun(const Unit& unit) {
  return unit.alive() && unit.selectable() && unit.type->vehicle() && unit.group;
}

void BattleLessons::lead(const Lesson& lesson) {
  const engine::Stage& stage = app().stage();
  field.areArrowsTaught = lesson.to != Lesson::nowhere;  // until the next order
  switch (lesson.to) {
    case Lesson::nowhere:
      break;
    case Lesson::firstSquad:
      if (hasChosen()) return happened(squadChosen);
      show(goal(), goal());
      showSpotlight({groups, groups.place(1)}, context.texts["select_group"]);
      break;
    case Lesson::secondSquad:
      if (const int squad = secondSquad())
        choose(squad, context.texts["second_group_select"]);
      else
        resumeBattle();
      break;
    case Lesson::strongSquad:
      if (const int squad = strongSquad())
        choose(squad, lesson.when == ordered ? context.texts["next_group"] : "");
      else
        lessons.clear();  // no squad is waiting for its first order
      break;
    case Lesson::action:
      showSpotlight({view, {115 + controlInsets(stage).left, stage.height - 115}});
      break;
    case Lesson::goal:
      show(goal(), goal());
      if (!isFirstBattle) break;
      arrowText = view.add<engine::Group>();
      arrowText->place({stage.width / 2, 150});
      addLine(*arrowText, context.texts["tap_where_arrows"]);
      break;
    case Lesson::guns:
      show(goal(), guns());
      aimingLesson = lesson;
      break;
    case Lesson::gun:
      if (const Unit* gun = gunInSight()) {
        // Moves the camera again if the player's finger has stopped it on its way to the gun.
        if (!isInSight(toVec(gun->at))) field.camera().glideTo(toVec(gun->at));
        field.pointAt(toVec(gun->at));
      }
      if (const int squad = picksSquad ? 0 : tankSquad()) {
        std::vector<battle::UnitId> tanks;  // also those of other squads, because one alone would be lost
        for (const Unit* unit : field.battle.units().of(Side::own))
          if (canAttackGun(*unit)) tanks.push_back(unit->id);
        field.input.select(std::move(tanks));
        groups.highlight(squad);
      }
  }
}

// Lets the camera follow the units that have just been sent. The camera stays if any of the player's units is
// in view.
void BattleLessons::followSquad() {
  if (isStriking()) return;  // the player wants to see the bombs, not the march
  const engine::Rect view = field.camera().view();
  for (const Unit* unit : field.battle.units().of(Side::own))
    if (unit->alive() && !unit->isLedByComputer() && !unit->isInside() && view.contains(toVec(unit->at)))
      return;
  // The camera starts slowly, so that a tap that was just meant for the goal doesn't land far away.
  field.camera().follow([this, men = field.input.selected(), begun = app().now()]() -> std::optional<Vec> {
    constexpr engine::Ms START = 1500;
    Vec sum;
    float count = 0;
    for (const battle::UnitId id : men)
      if (const Unit* unit = field.battle.units().alive(id)) {
        sum = sum + toVec(unit->at);
        ++count;
      }
    if (count == 0) return {};
    const Vec centre = field.camera().centre();
    return centre + (sum * (1 / count) - centre) * float(std::min(1., (app().now() - begun) / START));
  });
}

// Whether a squad or planes wait for an order.
bool BattleLessons::isAnyWaiting() const { return strongSquad() || !field.battle.air().wings().empty(); }

bool BattleLessons::hasChosen() const {
  return std::ranges::any_of(field.input.selected(), [this](battle::UnitId id) {
    const Unit* unit = field.battle.units().alive(id);
    return unit && !sentSquads.contains(unit->group);
  });
}

void BattleLessons::choose(int group, std::string comment) {
  if (hasChosen()) return happened(squadChosen);
  if (context.tutor.wasDismissed(spotlightLesson)) return resumeBattle();
  field.input.select({});
  kit::Target squad(groups, groups.placeOf(group));
  // The player may also choose another squad that still waits for an order.
  squad.isAlternative = [this](Vec at) { return isSquadButton(at, sentSquads); };
  showSpotlight(std::move(squad), comment.empty() ? context.texts["select_group"] : std::move(comment));
}

bool BattleLessons::isSquadButton(Vec at, const std::set<int>& others) const {
  constexpr float NEAR = 52;
  return std::ranges::any_of(field.battle.units().of(Side::own), [&](const Unit* unit) {
    if (!unit->alive() || !unit->selectable() || others.contains(unit->group)) return false;
    const Vec way = groups.placeOf(unit->group) - at;
    return std::hypot(way.x, way.y) < NEAR;
  });
}

void BattleLessons::showSpotlight(kit::Target target, std::string comment) {
  // If the spotlight disappears, the player can't know what the paused battle waits for. So continue it.
  const auto gone = [this](kit::LessonEnd how) {
    if (how != kit::LessonEnd::pressed) return resumeBattle();
    after(0, [this] {  // a tap into the light, but beside the squad's button, chooses nobody
      if (field.input.unitsToOrder().empty()) resumeBattle();
    });
  };
  if (!context.tutor.light(view, {.lesson = spotlightLesson,
                                  .target = std::move(target),
                                  .size = LIGHT,
                                  .words = std::move(comment),
                                  .ended = gone}))
    resumeBattle();
}

void BattleLessons::resumeBattle() {
  if (std::exchange(isHeld, false)) hold(false);
}

bool BattleLessons::isInSight(Vec at) const {
  constexpr float EDGE = 0.2f;  // share of the screen at each edge, where the controls are
  const engine::Rect all = field.camera().view();
  const Vec edge{all.width * EDGE, all.height * EDGE};
  return engine::Rect{all.left + edge.x, all.top + edge.y, all.width - 2 * edge.x, all.height - 2 * edge.y}
      .contains(at);
}

void BattleLessons::showGoal() {
  if (!isInSight(goal())) field.camera().glideTo(goal());
}

void BattleLessons::show(Vec view, Vec point) {
  if (!isInSight(view)) field.camera().glideTo(view);
  field.areArrowsTaught = true;
  field.hidePointers();
  // Adds the arrow before the camera arrives, because the player may stop the camera with a finger.
  field.pointAt(point + Vec{60, 0});
}

Vec BattleLessons::goal() const {
  const battle::BattleSetup& setup = field.battle.setup();
  const battle::Goal& wanted = setup.mission.primary;
  const auto& cells = setup.level->cellsOf(wanted.zone);
  if (!cells.empty()) return toVec(core::centre(cells[cells.size() / 2]));
  for (const Unit* unit : field.battle.units().of(Side::enemy))
    if (unit->alive() && unit->type->id == wanted.unitKind) return toVec(unit->at);
  return field.camera().centre();
}

// Where the player should send the planes: the middle of all enemy guns, also of undiscovered ones.
Vec BattleLessons::guns() const {
  Vec sum;
  float count = 0;
  for (const Unit* unit : field.battle.units().of(Side::enemy))
    if (unit->alive() && unit->type->deployable()) {
      sum = sum + toVec(unit->at);
      ++count;
    }
  return count > 0 ? sum * (1 / count) : goal();
}

const Unit* BattleLessons::gunInSight() const {
  for (const Unit* unit : field.battle.units().of(Side::enemy))
    if (unit->alive() && unit->type->deployable() && field.battle.vision().shows(Side::own, *unit))
      return unit;
  return nullptr;
}

int BattleLessons::tankSquad() const {
  const Unit* gun = gunInSight();
  const Unit* best = nullptr;
  const auto away = [gun](const Unit& one) { return battle::screenDistance(one.at, gun->at); };
  for (const Unit* unit : field.battle.units().of(Side::own))
    if (gun && canAttackGun(*unit) && (!best || away(*unit) < away(*best))) best = unit;
  return best ? best->group : 0;
}

// 0: the player has already sent the second squad, or there is none.
int BattleLessons::secondSquad() const {
  constexpr int SECOND = 2;
  return groups.groups() >= SECOND && strongSquad() && !sentSquads.contains(SECOND) ? SECOND : 0;
}

// Chooses the strongest squad, because a weak one wouldn't survive alone. Guns that are ready to fire don't
// count, because they can't move.
int BattleLessons::strongSquad() const {
  std::map<int, float> strength;
  for (const Unit* unit : field.battle.units().of(Side::own))
    if (unit->alive() && unit->selectable() && !unit->path && !sentSquads.contains(unit->group) &&
        !(unit->type->deployable() && unit->deployed))
      strength[unit->group] += unit->hp * std::max(unit->type->gun.damage, unit->type->lightGun.damage);
  const auto best = std::max_element(strength.begin(), strength.end(),
                                     [](const auto& a, const auto& b) { return a.second < b.second; });
  return best == strength.end() ? 0 : best->first;
}

bool BattleLessons::isStriking() const {
  const auto& planes = field.battle.air().planes();
  return std::any_of(planes.begin(), planes.end(), [](const battle::Plane& plane) {
    const auto isAttack = [](const battle::Leg& leg) { return leg.act != battle::PlaneAct::none; };
    return plane.side == Side::own && plane.next > 0 &&
           std::any_of(plane.legs.begin() + std::ptrdiff_t(plane.next) - 1, plane.legs.end(), isAttack);
  });
}

void BattleLessons::saveProgress(int reached) {
  if (!reached) return;
  context.player.setSetting("last_tutorial_step2", reached);
  context.server.send(api::LastTutorialStep2{});
}

void BattleLessons::end() {
  endAll();  // cancels delayed lessons, which would cover the lesson about the result
  lessons.clear();
  if (arrowText) arrowText->remove();
  field.hidePointers();
  context.tutor.stop();
  if (isFirstBattle) saveProgress(core::FIRST_BATTLE_FOUGHT);
}

}
