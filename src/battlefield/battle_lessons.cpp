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
#include "core/lessons.h"
#include "kit/lessons.h"
#include "kit/overlays.h"
#include "kit/tutor.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"

namespace battlefield {

namespace lesson = core::lesson;

using battle::Side, battle::Unit;
using enum Occasion;
using Lesson = BattleLesson;

namespace {
constexpr float LIGHT = 0.13f;  // of the screen's height
constexpr engine::Ms LESSON_DELAY = 300;
constexpr int FOUGHT = 9;             // progress of whoever has fought the first battle to its end
constexpr engine::Ms MARCH = 3000;    // that the player watches before the next word
constexpr engine::Ms FLIGHT = 12000;  // of the planes, until they are nearly there
constexpr engine::Ms FALL = 2500;     // of the last bomb, and its smoke
constexpr engine::Ms GLIDE = 500;     // of the view to him
constexpr engine::Ms SHOWN = 700;     // until somebody who was sighted can be seen on the picture
constexpr const char* SENT_ALL = "sent_all_squads";  // he has done so since the game was started

std::vector<Lesson> firstBattle(int welcome, int wellDone, engine::Ms delay) {
  return {{begins, welcome, Lesson::firstSquad, 1, false, 0, lesson::FIRST_SQUAD},
          {squadChosen, 0, Lesson::goal, 3},
          {ordered, wellDone, Lesson::secondSquad, 4, true, delay},
          {squadChosen, 0, Lesson::goal, 6},
          {ordered},
          {gunSeen, lesson::ENEMY_GUN, Lesson::gun, 7, true, SHOWN},
          {ordered}};
}

// The first squad, and where to send it.
std::vector<Lesson> theGoal(int welcome = 0) {
  return {{begins, welcome, Lesson::firstSquad}, {squadChosen, 0, Lesson::goal}, {ordered}};
}
// One squad after the other: the first one falls if nobody follows it.
std::vector<Lesson> allToTheGoal(int welcome = 0) {
  std::vector<Lesson> lessons = theGoal(welcome);
  for (int follower = 0; follower < 2; ++follower) {
    lessons.back().to = Lesson::strongSquad;
    lessons.back().holds = true;  // they set out together
    lessons.insert(lessons.end(), {{squadChosen, 0, Lesson::goal}, {ordered}});
  }
  return lessons;
}

struct Course {
  int edition, mission;
  bool needsPlanes;  // the lent ones, which the ready army leaves at home
  bool (*isDue)(player::Player&);
  std::vector<Lesson> lessons;
};

template <int HELP>
bool isNew(player::Player& player) {
  return !kit::isLessonPassed(player, HELP);
}
bool isUnfought(player::Player& player) { return player.getSetting("last_tutorial_step2") < FOUGHT; }
bool isUnwon(player::Player& player) { return !player.records.getMissionGoals(3)[0]; }
bool isFirstStartOf2(player::Player& player) {
  return !player.getSetting("mission2_first_start") && player.setSetting("mission2_first_start", 1);
}
bool isFirstStartOf4(player::Player& player) {
  return !player.getSetting("mission4_first_start") && player.setSetting("mission4_first_start", 1);
}

// The first that is due is taught.
const std::vector<Course>& courses() {
  static const std::vector<Course> all = {
      {1, 1, false, isUnfought, firstBattle(lesson::FIRST_SQUAD, lesson::SECOND_SQUAD, MARCH)},
      {2, 1, false, isUnfought, firstBattle(lesson::FIRST_SQUAD, lesson::SECOND_SQUAD, 5000)},
      {3, 1, false, isUnfought,
       firstBattle(lesson::AMERICAN_FIRST_SQUAD, lesson::AMERICAN_SECOND_SQUAD, MARCH)},
      {1, 2, false, isNew<lesson::ARROWS>, allToTheGoal(lesson::ARROWS)},
      {3, 2, false, isNew<lesson::ARROWS>, allToTheGoal(lesson::ARROWS)},
      {2, 2, false, isFirstStartOf2, allToTheGoal()},
      {1,
       3,
       true,
       isNew<lesson::AIR_STRIKE>,
       {{begins, lesson::AIR_STRIKE, Lesson::firstSquad},
        {squadChosen, 0, Lesson::action},
        {actionPressed, 0, Lesson::guns},
        {ordered},
        {bombed, 0, Lesson::strongSquad},
        {squadChosen, 0, Lesson::goal},
        {ordered, 0, Lesson::strongSquad},
        {squadChosen, 0, Lesson::goal},
        {ordered}}},
      {1, 3, false, isUnwon, allToTheGoal()},
      {2, 3, false, isNew<lesson::ARROWS>, allToTheGoal(lesson::ARROWS)},
      {3, 3, false, isUnwon, allToTheGoal()},
      {1, 4, false, isFirstStartOf4, theGoal()}};
  return all;
}
}

BattleLessons::BattleLessons(engine::Group& view, kit::Context& context, Field& field, GroupBar& groups,
                             const OpenBattle& battle, std::function<void(bool)> hold)
    : Owner(view.app()),
      view(view),
      context(context),
      field(field),
      groups(groups),
      hold(std::move(hold)),
      lights(-battle.mission) {
  if (battle.isPacked || battle.isWatched || !context.tutor.isOn()) return;
  for (const Course& course : courses())
    if (course.edition == context.player.edition.party && course.mission == battle.mission &&
        !(course.needsPlanes && battle.isAuto) && course.isDue(context.player)) {
      lessons = course.lessons;
      isFirstBattle = course.mission == 1;
      if (!isFirstBattle && context.vars.contains(SENT_ALL)) leaveOutKnown();
      break;
    }
}

// Whoever has sent all his squads once needs no light on their buttons.
void BattleLessons::leaveOutKnown() {
  const auto others = std::ranges::find(lessons, Lesson::strongSquad, &Lesson::to);
  if (others != lessons.end()) {
    others->to = Lesson::nowhere;
    others->holds = false;
    lessons.erase(others + 1, lessons.end());
  }
  if (std::ranges::find(lessons, Lesson::action, &Lesson::to) != lessons.end()) return;
  lessons.front().to = Lesson::goal;
  if (!lessons.front().help) lessons.clear();
}

void BattleLessons::happened(Occasion what) {
  if (what == refused) return letGo();  // guns take a while until they can be sent
  if (what == ordered) {
    if (word) word->remove();
    field.hidePointers();
    for (const battle::UnitId id : field.input.called())
      if (const Unit* unit = field.battle.units().alive(id)) sent.insert(unit->group);
    if (!strongSquad()) context.vars.insert(SENT_ALL);
    aimed.reset();
    letGo();
  }
  if (what == squadChosen) field.camera().stop();  // he is about to tap the map
  // The goal is shown before anything is asked, and the view stays there: all orders are given on one picture.
  // Only a newcomer is told first who his men are.
  if (what == begins && !lessons.empty() && !isFirstBattle) showGoal();
  if (lessons.empty() || lessons.front().when != what) return;
  if (what == squadChosen) context.tutor.stop();  // he was quicker than the officer's words, or the light
  if (isBusy) return;
  const Lesson next = lessons.front();
  lessons.erase(lessons.begin());
  teach(next);
}

void BattleLessons::stepped() {
  if (word && !field.isPointing()) field.point(goal() + Vec{60, 0});  // others have hidden them meanwhile
  if (aimed && field.input.aiming().kind == Aim::none) {  // he has called it off, and may begin anew
    field.hidePointers();
    lessons.insert(lessons.begin(), *std::exchange(aimed, {}));
  }
  if (!lessons.empty() && lessons.front().when == gunSeen && tanks()) happened(gunSeen);
  if (lessons.empty() || lessons.front().when != bombed) return;
  if (isStriking())
    hasStruck = true;
  else if (std::exchange(hasStruck, false))
    after(FALL, [this] { happened(bombed); });
}

void BattleLessons::teach(const Lesson& lesson) {
  progress(lesson.progress);
  if (lesson.when == ordered) {
    escort();
    if (!lessons.empty() && lessons.front().when == bombed) {  // far off still
      context.vars.insert(PLANES_TOLD);
      field.officer.say(PLANES_TOLD, {}, FLIGHT);
    }
  }
  const bool isKnown = lesson.when == begins && kit::isLessonPassed(context.player, lesson.mark);
  if (!lesson.help && lesson.holds && strongSquad()) {
    isHeld = true;
    hold(true);
  }
  if (!lesson.help || isKnown || !context.player.dict.help.find(lesson.help)) return lead(lesson);
  isBusy = true;
  after(lesson.delay, [this, lesson] {
    if (lesson.to == Lesson::secondSquad && !secondSquad()) {  // he has none, or has sent it
      isBusy = false;
      while (!lessons.empty() && lessons.front().when != gunSeen) lessons.erase(lessons.begin());
      return;
    }
    if (lesson.to == Lesson::secondSquad && hasChosen()) {  // he was quicker
      isBusy = false;
      return lead(lesson);
    }
    hold(true);  // nobody fights while the player reads
    const Unit* gun = lesson.to == Lesson::gun ? gunInSight() : nullptr;
    if (!gun || isInSight(toVec(gun->at))) return speak(lesson);
    field.camera().glideTo(toVec(gun->at));
    after(GLIDE, [this, lesson] { speak(lesson); });  // also if a finger has stopped the view
  });
}

void BattleLessons::speak(const Lesson& lesson) {
  const auto heard = [this, lesson](kit::LessonEnd how) {
    isBusy = false;
    if (!context.tutor.isOn()) lessons = {};  // he has skipped them all
    isHeld = lesson.holds && how != kit::LessonEnd::sentAway && how != kit::LessonEnd::lost;
    if (!isHeld) hold(false);
    if (how == kit::LessonEnd::lost) return;
    if (lesson.when == begins) kit::passLesson(context.player, lesson.mark ? lesson.mark : lesson.help);
    if (lesson.progress) progress(lesson.progress + 1);
    if (how == kit::LessonEnd::read) lead(lesson);
    if (how == kit::LessonEnd::pressed && lesson.to == Lesson::gun)
      picksSquad ? lead(lesson) : attackGun(lesson);
    // He may only have meant that he has read it: arrows are in nobody's way.
    if (how == kit::LessonEnd::sentAway && lesson.to == Lesson::firstSquad) show(goal(), goal());
  };
  // Whoever knows at once what is meant needn't hear the rest.
  const int squad = lesson.to == Lesson::firstSquad    ? 1
                    : lesson.to == Lesson::secondSquad ? secondSquad()
                    : lesson.to == Lesson::goal        ? strongSquad()
                                                       : 0;
  kit::Target target;
  if (squad) target = {groups, groups.placeOf(squad)};
  if (squad && lesson.to != Lesson::firstSquad) target.isAsGood = [this](Vec at) { return isCard(at, sent); };
  if (const Unit* gun = lesson.to == Lesson::gun ? gunInSight() : nullptr) {
    target = {field, field.onGround().toScreen(toVec(gun->at))};
    target.isAsGood = [this](Vec at) { return picksSquad = isCard(at, {}); };
  }
  if (!context.tutor.say(view, {.lesson = lesson.help,
                                .target = std::move(target),
                                .named = [this] { return controls(); },
                                .delay = LESSON_DELAY,
                                .ended = heard}))
    heard(kit::LessonEnd::sentAway);
}

// He has tapped it while he was told to.
void BattleLessons::attackGun(const Lesson& lesson) {
  lead(lesson);
  const Unit* gun = gunInSight();
  if (!gun || field.input.selected().empty()) return;
  field.input.order(battle::order::AttackUnit{field.input.selected(), gun->id});
  happened(ordered);
}

// Squads, their actions, and the call for help.
std::vector<engine::Rect> BattleLessons::controls() const {
  constexpr float WIDE = 190, CARD = 105, CALL = 170;
  const engine::Stage& stage = app().stage();
  const float cards = CARD * float(groups.groups());
  return {{stage.width - CARD, 0, CARD, cards},
          {0, stage.height - 2 * WIDE, WIDE, 2 * WIDE},
          {stage.width - CALL, stage.height - CALL, CALL, CALL}};
}

void BattleLessons::lead(const Lesson& lesson) {
  const engine::Stage& stage = app().stage();
  switch (lesson.to) {
    case Lesson::nowhere:
      break;
    case Lesson::firstSquad:
      if (hasChosen()) return happened(squadChosen);
      show(goal(), goal());
      light({groups, groups.place(1)}, context.texts["select_group"]);
      break;
    case Lesson::secondSquad:
      if (const int squad = secondSquad())
        choose(squad, context.texts["second_group_select"]);
      else
        letGo();
      break;
    case Lesson::strongSquad:
      if (const int squad = strongSquad())
        choose(squad, lesson.when == ordered ? context.texts["next_group"] : "");
      else
        lessons.clear();  // he has sent them all
      break;
    case Lesson::action:
      light({view, {115 + stage.safe.left * 0.75f, stage.height - 115}});
      break;
    case Lesson::goal:
      show(goal(), goal());
      if (!isFirstBattle) break;
      word = view.add<engine::Group>();
      word->place({stage.width / 2, 150});
      addLine(*word, context.texts["tap_where_arrows"]);
      break;
    case Lesson::guns:
      show(goal(), guns());
      aimed = lesson;
      break;
    case Lesson::gun:
      if (const Unit* gun = gunInSight()) {
        if (!isInSight(toVec(gun->at))) field.camera().glideTo(toVec(gun->at));  // a finger had held the map
        field.point(toVec(gun->at));
      }
      if (const int squad = picksSquad ? 0 : tanks()) {
        field.input.selectGroup(squad);
        groups.choose(squad);
      }
  }
}

// What he ordered is seen: the view goes with his men, unless others of them are already in the picture, or wait
// for their order: that is given where the first one was.
void BattleLessons::escort() {
  if (strongSquad() || !field.battle.air().wings().empty()) return;
  const engine::Rect view = field.camera().view();
  for (const Unit* unit : field.battle.units().of(Side::own))
    if (unit->alive() && !unit->computer && !unit->hidden() && view.contains(toVec(unit->at))) return;
  field.camera().escort([this, men = field.input.selected()]() -> std::optional<Vec> {
    Vec sum;
    float count = 0;
    for (const battle::UnitId id : men)
      if (const Unit* unit = field.battle.units().alive(id)) sum = sum + toVec(unit->at), ++count;
    if (count == 0) return {};
    return sum * (1 / count);
  });
}

bool BattleLessons::hasChosen() const {
  return std::ranges::any_of(field.input.selected(), [this](battle::UnitId id) {
    const Unit* unit = field.battle.units().alive(id);
    return unit && !sent.contains(unit->group);
  });
}

void BattleLessons::choose(int group, std::string comment) {
  if (hasChosen()) return happened(squadChosen);  // he was quicker
  if (context.tutor.wasSentAway(lights)) return letGo();
  field.input.select({});  // pressing a selected group again would show the group, not its goal
  kit::Target squad(groups, groups.placeOf(group));
  squad.isAsGood = [this](Vec at) { return isCard(at, sent); };  // any squad that still waits
  light(std::move(squad), comment.empty() ? context.texts["select_group"] : std::move(comment));
}

bool BattleLessons::isCard(Vec at, const std::set<int>& others) const {
  constexpr float NEAR = 52;
  return std::ranges::any_of(field.battle.units().of(Side::own), [&](const Unit* unit) {
    if (!unit->alive() || !unit->selectable() || others.contains(unit->group)) return false;
    const Vec way = groups.placeOf(unit->group) - at;
    return std::hypot(way.x, way.y) < NEAR;
  });
}

void BattleLessons::light(kit::Target target, std::string comment) {
  // Without the light nobody would know what the battle waits for.
  const auto gone = [this](kit::LessonEnd how) {
    if (how != kit::LessonEnd::pressed) letGo();
  };
  if (!context.tutor.light(view, {.lesson = lights,
                                  .target = std::move(target),
                                  .size = LIGHT,
                                  .words = std::move(comment),
                                  .ended = gone}))
    letGo();
}

void BattleLessons::letGo() {
  if (std::exchange(isHeld, false)) hold(false);
}

bool BattleLessons::isInSight(Vec at) const {
  constexpr float EDGE = 0.2f;  // of the screen: there lie the controls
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
  field.hidePointers();
  field.point(point + Vec{60, 0});  // at once: a finger may stop the view
}

Vec BattleLessons::goal() const {
  const battle::BattleSetup& setup = field.battle.setup();
  const battle::Goal& wanted = setup.mission.primary;
  const auto& cells = setup.level->cellsOf(wanted.zone);
  if (!cells.empty()) return toVec(core::centre(cells[cells.size() / 2]));
  for (const Unit* unit : field.battle.units().of(Side::enemy))
    if (unit->alive() && unit->type->id == wanted.unitId) return toVec(unit->at);
  return field.camera().centre();
}

// What the bombers are for, though nobody has seen them yet.
Vec BattleLessons::guns() const {
  Vec sum;
  float count = 0;
  for (const Unit* unit : field.battle.units().of(Side::enemy))
    if (unit->alive() && unit->type->deployable()) sum = sum + toVec(unit->at), ++count;
  return count > 0 ? sum * (1 / count) : goal();
}

const Unit* BattleLessons::gunInSight() const {
  for (const Unit* unit : field.battle.units().of(Side::enemy))
    if (unit->alive() && unit->type->deployable() && field.battle.vision().shows(Side::own, *unit))
      return unit;
  return nullptr;
}

// The nearest to the gun that he sees: riflemen would fall before they reach it.
int BattleLessons::tanks() const {
  const Unit* gun = gunInSight();
  const Unit* best = nullptr;
  const auto away = [gun](const Unit& one) { return battle::screenDistance(one.at, gun->at); };
  for (const Unit* unit : field.battle.units().of(Side::own))
    if (gun && unit->alive() && unit->selectable() && unit->type->vehicle() && unit->group &&
        (!best || away(*unit) < away(*best)))
      best = unit;
  return best ? best->group : 0;
}

// If he hasn't thought of it himself.
int BattleLessons::secondSquad() const {
  constexpr int SECOND = 2;
  return groups.groups() >= SECOND && strongSquad() && !sent.contains(SECOND) ? SECOND : 0;
}

// Recruits who go first and alone don't come back. Guns that are set up to fire can't go at all.
int BattleLessons::strongSquad() const {
  std::map<int, float> strength;
  for (const Unit* unit : field.battle.units().of(Side::own))
    if (unit->alive() && unit->selectable() && !unit->way && !sent.contains(unit->group) &&
        !(unit->type->deployable() && unit->deployed))
      strength[unit->group] += unit->hp * std::max(unit->type->gun.damage, unit->type->machineGun.damage);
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

void BattleLessons::progress(int reached) {
  if (!reached) return;
  context.player.setSetting("last_tutorial_step2", reached);
  context.server.send(api::LastTutorialStep2{});
}

void BattleLessons::ended() {
  endAll();  // a lesson that was on its way would end the one about the result
  lessons.clear();
  if (word) word->remove();
  field.hidePointers();
  context.tutor.stop();
  if (isFirstBattle) progress(FOUGHT);
}

}
