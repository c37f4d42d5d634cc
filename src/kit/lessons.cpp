/*
 * Decides which lesson of the home base is due by testing the player's state against a table.
 * Small predicates read buildings, army, settings and wallet; LESSONS combines them, one row per
 * lesson. tutorial() looks up a row, runs the test for the requested Due, then canFollow(), and
 * announces the lesson on the bus as a TutorialStep. The predicates take the player as const, so
 * asking whether a lesson is due changes nothing. Only passLesson() records progress.
 */
#include "kit/lessons.h"

#include <algorithm>

#include "core/constants.h"
#include "core/lessons.h"
#include "core/tuning.h"
#include "kit/events.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/lessons.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace kit {

namespace lesson = core::lesson;

using player::Player;

// --- conditions of the lessons

namespace {

bool hasTankFactory(const Player& d) { return d.homeBase.count(d.edition.tankFactoryId) > 0; }
bool hasArtilleryFactory(const Player& d) { return d.homeBase.count(core::ARTILLERY_FACTORY) > 0; }
bool hasLaboratory(const Player& d) { return d.homeBase.count(d.edition.labId) > 0; }
// An entry for the research is enough here. Where the research must be finished, callers ask
// isResearched() instead, as needsTank() does.
bool hasResearch(const Player& d, int kind) {
  return d.army.researches.find(&player::Research::dict_research_id, kind);
}

// Both ends of the range count, and one matching building is enough. For example, from = 1 and to
// = 1 finds a building of exactly level 1, while from = 2 alone accepts level 2 and above.
bool hasLevel(const Player& d, int kind, int from, int to = 99) {
  return std::ranges::any_of(d.homeBase.buildings, [&](const player::Building& b) {
    return b.dict_building_id == kind && b.level >= from && b.level <= to;
  });
}
bool hqWasUpgraded(const Player& d) {  // or is being upgraded
  return std::ranges::any_of(d.homeBase.buildings, [&](const player::Building& b) {
    return b.dict_building_id == d.edition.hqId && (b.level > 1 || b.status > 0);
  });
}
bool isGun(const Player& d, const player::Unit& unit) { return d.dict.units[unit.dict_unit_id].isGun(); }
bool hasGuns(const Player& d) {  // or has ordered some
  return std::ranges::any_of(d.army.units, [&](const player::Unit& unit) { return isGun(d, unit); });
}
bool hasGunsReady(const Player& d) {
  return std::ranges::any_of(d.army.getAllUnits(player::Unit::ready),
                             [&](const player::Unit* unit) { return isGun(d, *unit); });
}
// This compares the steel with the same army price that needed() reserves for steel.
bool canAffordMission(const Player& d) {
  const int mission = int(d.getSetting("current_mission"));
  return d.getSetting("steel") >= core::missionArmy(d.edition.party, mission).price;
}
// The limit for simultaneous upgrades also applies to new buildings.
bool mayBuild(const Player& d) {
  // The comparison is strict: with a limit of 2, one running upgrade leaves room for another, and
  // two leave none.
  return d.homeBase.upgradesRunning() < d.homeBase.calcHQLimits().buiding_at_the_same_time;
}
bool canAfford(const Player& d, store::Price price) { return d.wallet.missing(price) == 0; }
// What the player needs for the next steps: coins for the tank factory and the first research, or steel for an
// army.
int needed(const Player& d, store::Currency currency) {
  if (currency == store::Currency::steel)
    return core::missionArmy(d.edition.party, int(d.getSetting("current_mission"))).price;
  // Other currencies, such as badges, have no reserve, so for them canSpare() gives the same
  // answer as canAfford().
  if (currency != store::Currency::balance) return 0;
  // Each part drops out once the player has the thing. With a factory at 300 and the research at
  // 100, the reserve is 400 at first, 100 once the factory stands, and 0 once the research has an
  // entry too.
  return (hasTankFactory(d) ? 0 : d.homeBase.getBuildingPrice(d.edition.tankFactoryId).amount) +
         (hasResearch(d, 1) ? 0 : d.dict.research[1].price);
}
// Uses canAfford(), not canSpare(), because needed() already contains the price of the tank
// factory. With canSpare(), the lesson about that factory would wait until the player had its
// price twice.
bool canAffordBuilding(const Player& d, int kind) {
  return mayBuild(d) && canAfford(d, d.homeBase.priceOfNext(kind));
}
// A prebuilt rig skips the price check but still needs a free place among the running upgrades.
bool canBuildSecondRig(const Player& d) {
  return d.homeBase.count(core::OIL_RIG) < 2 && mayBuild(d) &&
         (d.homeBase.getPrebuilded(core::OIL_RIG).count > 0 ||
          canSpare(d, d.homeBase.getBuildingPrice(core::OIL_RIG)));
}
// The kind is a template parameter because BaseLesson::Test is a plain function pointer that takes
// only the player. So canStartResearch<1> can stand in the table directly. As in
// canAffordBuilding(), the price is checked without the reserve, which contains the first research
// itself.
template <int KIND>
bool canStartResearch(const Player& d) {
  return !hasResearch(d, KIND) && canAfford(d, {d.dict.research[KIND].price, store::Currency::balance});
}
// The price depends on the size that the base would have afterwards, hence the + 1: at size 1, the
// price for size 2 is checked.
bool canBuyLand(const Player& d) {
  const int next = int(d.getSetting("base_location_size")) + 1;
  return d.homeBase.getAvailableBaseExtensions() > 0 &&
         canAfford(d, {d.tuning.baseExtendPrice(next), store::Currency::badges});
}
bool canUpgradeHeadquarters(const Player& d) {
  return !hqWasUpgraded(d) && mayBuild(d) &&
         canAfford(d, {d.dict.headquarters.level(2).price, store::Currency::badges});
}
bool canUpgradeToSecondLevel(const Player& d) {  // of the laboratory or the railway station
  return mayBuild(d) && canSpare(d, {d.dict.railway.level(2).upgrade_price, store::Currency::balance});
}
// `isWanted` is a member function of the unit's dictionary entry, such as isGun, and chooses the
// kind of unit. A unit counts only if it belongs to the player's party and both its researches are
// done, where 0 means that none is required. One such unit that the player can spare the price for
// is enough.
bool canOrderUnit(const Player& d, bool (store::dict::Unit::*isWanted)() const) {
  return std::ranges::any_of(d.dict.units, [&](const store::dict::Unit& unit) {
    const auto isDone = [&](int research) { return research == 0 || d.army.isResearched(research); };
    return unit.country == d.edition.party && (unit.*isWanted)() && isDone(unit.research_1) &&
           isDone(unit.research_2) && canSpare(d, unit.price());
  });
}
// Older versions didn't record whether the player had ordered a tank. So more tanks than at the start, or a
// tank factory above level 1, also count as an order.
bool hasOrderedTanks(const Player& d) {
  constexpr int GIVEN = 4;
  return d.getSetting("first_tank") == lesson::TANK_ORDERED || hasLevel(d, d.edition.tankFactoryId, 2) ||
         std::ranges::count_if(d.army.units, [&](const player::Unit& unit) {
           return d.dict.units[unit.dict_unit_id].isFromTankFactory();
         }) > GIVEN;
}
// This turns false as soon as a tank has been ordered, so the lesson FIRST_TANK stops being useful
// then.
bool needsTank(const Player& d) {
  return hasTankFactory(d) && d.army.isResearched(1) && !hasOrderedTanks(d) &&
         canOrderUnit(d, &store::dict::Unit::isFromTankFactory);
}
bool knowsTanks(const Player& d) { return hasTankFactory(d) && hasResearch(d, 1); }
bool isLaboratoryBehind(const Player& d) {
  return d.getSetting("balance") >= 50 && d.getSetting("netplay_wnd_counter") > 0 && hqWasUpgraded(d) &&
         hasLevel(d, d.edition.labId, 1, 1);
}
bool needsSteel(const Player& d) {
  // find() gives a null pointer if there is no station, so the pointer is tested before its level
  // is read.
  const auto* station = d.homeBase.buildings.find(&player::Building::dict_building_id, core::RAILWAY_STATION);
  return isLessonPassed(d, lesson::ONLINE_BATTLES) && !canAffordMission(d) && station && station->level == 1;
}
bool hasTimeForTasks(const Player& d) {
  const auto* quest = d.quests.quests_local.find(&player::LocalQuest::quest_id, 3);
  // Players who upgrade the headquarters on their own never get the lesson UPGRADE_HEADQUARTERS. They get
  // BIG_TASKS anyway, but only until they have passed it.
  const bool hasMissed = hqWasUpgraded(d) && !isLessonPassed(d, lesson::BIG_TASKS);
  // The remainder limits the lesson to every third value of the counter: 0, 3, 6 and so on.
  return d.getSetting("base_scene_counter") % 3 == 0 &&
         (isLessonPassed(d, lesson::UPGRADE_HEADQUARTERS) || hasMissed) && quest && quest->completed == 1;
}
bool always(const Player&) { return true; }

using Lit = BaseLesson::Lit;
// The designated initializers must follow the order of the members in BaseLesson. Where a row has
// no isInTurn, as for SECOND_RIG, the lesson can come only through Due::next. Lambdas in the table
// can't capture anything, since they are converted to function pointers. The order of the rows
// matters to callers that walk through baseLessons().
constexpr BaseLesson LESSONS[] = {
    {.step = lesson::WELCOME, .isOnce = true, .isInTurn = always},
    {.step = lesson::BATTLE_BUTTON,
     .lit = Lit::battleButton,
     .isInTurn = [](const Player& d) { return d.getSetting("current_mission") <= 3 && canAffordMission(d); },
     .isNext = always},
    {.step = lesson::LABORATORY,
     .lit = Lit::buildButton,
     .isUseful = [](const Player& d) { return !hasLaboratory(d) && canAffordBuilding(d, d.edition.labId); },
     .isInTurn = always},
    {.step = lesson::FIRST_RESEARCH,
     .lit = Lit::laboratory,
     .isUseful = canStartResearch<1>,
     .mission = 3,
     .isInTurn = hasTankFactory,
     .isNext = hasTankFactory},
    {.step = lesson::FIRST_TANK,
     .lit = Lit::tankFactory,
     .isOnce = true,
     .isUseful = needsTank,
     .isInTurn = always,
     .isNext = [](const Player& d) { return d.homeBase.count(d.edition.tankFactoryId) == 1; }},
    {.step = lesson::TANK_FACTORY,
     .lit = Lit::buildButton,
     .isUseful =
         [](const Player& d) { return !hasTankFactory(d) && canAffordBuilding(d, d.edition.tankFactoryId); },
     .mission = 4,
     .isInTurn = always,
     .isNext = always},
    {.step = lesson::GUNS_READY,
     .lit = Lit::task,
     .isOnce = true,
     .mission = 5,
     .isInTurn =
         [](const Player& d) { return hasResearch(d, 2) && hasArtilleryFactory(d) && hasGunsReady(d); }},
    {.step = lesson::MORE_LAND,
     .lit = Lit::extendButton,
     .isUseful = canBuyLand,
     .mission = 4,
     .isInTurn = [](const Player& d) { return knowsTanks(d) && d.getSetting("base_location_size") == 1; },
     .isNext = always},
    {.step = lesson::SECOND_RIG,
     .lit = Lit::buildButton,
     .isUseful = canBuildSecondRig,
     .isNext = [](const Player& d) { return d.getSetting("base_location_size") == 2; }},
    {.step = lesson::UPGRADE_HEADQUARTERS,
     .lit = Lit::oldHeadquarters,
     .isOnce = true,
     .isUseful = canUpgradeHeadquarters,
     .mission = 4,
     .isInTurn = [](const Player& d) { return knowsTanks(d) && d.getSetting("base_location_size") > 1; },
     .isNext = always},
    {.step = lesson::UPGRADE_LABORATORY,
     .lit = Lit::oldLaboratory,
     .isUseful = canUpgradeToSecondLevel,
     .isInTurn = isLaboratoryBehind},
    {.step = lesson::NEXT_RESEARCH,
     .lit = Lit::oldLaboratory,
     .isUseful = canStartResearch<2>,
     .mission = 5,
     .isInTurn =
         [](const Player& d) {
           // Here the headquarters must have reached level 2. Unlike hqWasUpgraded(), hasLevel()
           // ignores the status, so an upgrade from level 1 that is still running doesn't count.
           return hasTankFactory(d) && hasArtilleryFactory(d) && hasLevel(d, d.edition.hqId, 2);
         }},
    {.step = lesson::FIRST_GUN,
     .lit = Lit::artilleryFactory,
     .isOnce = true,
     .isUseful =
         [](const Player& d) { return hasArtilleryFactory(d) && canOrderUnit(d, &store::dict::Unit::isGun); },
     .mission = 5,
     .isInTurn = [](const Player& d) { return hasResearch(d, 2) && !hasGuns(d); },
     .isNext = always},
    {.step = lesson::ONLINE_BATTLES,
     .lit = Lit::onlineButton,
     .mission = 4,
     .isInTurn = [](const Player& d) { return d.getSetting("netplay_wnd_counter") == 0; }},
    {.step = lesson::UPGRADE_STATION,
     .lit = Lit::station,
     .isOnce = true,
     .isUseful = canUpgradeToSecondLevel,
     .mission = 3,
     .isInTurn = needsSteel},
    {.step = lesson::BIG_TASKS,
     .lit = Lit::tasksButton,
     .isInTurn = hasTimeForTasks,
     .isNext = [](const Player& d) { return !isLessonPassed(d, lesson::BIG_TASKS); }},
};

}

// The span refers to the static table, so it stays valid for the whole run of the program.
std::span<const BaseLesson> baseLessons() { return LESSONS; }

// An unknown step gives a row with null tests. tutorial() then sends nothing, but canFollow()
// returns true, as a null isUseful sets no condition.
const BaseLesson& baseLesson(int step) {
  static constexpr BaseLesson NONE;
  const auto* found = std::ranges::find(LESSONS, step, &BaseLesson::step);
  return found == std::end(LESSONS) ? NONE : *found;
}

void tutorial(engine::Bus& bus, const Player& player, int step, Due due) {
  const BaseLesson& lesson = baseLesson(step);
  // The mission is a condition for Due::inTurn alone. A lesson that follows an action of the
  // player, such as TANK_FACTORY with mission 4, may come earlier.
  if (due == Due::inTurn && player.getSetting("current_mission") < lesson.mission) return;
  const auto isDue = due == Due::inTurn ? lesson.isInTurn : lesson.isNext;
  // The null check must come first, as many rows leave out one of the two tests. The second value
  // in TutorialStep is true for lessons that may return.
  if (isDue && isDue(player) && canFollow(player, step)) bus.send(TutorialStep{step, !lesson.isOnce});
}

// The price and the reserve are checked as one sum. With a reserve of 400 and a price of 50, the
// player needs 450 in that currency.
bool canSpare(const Player& d, store::Price price) {
  return d.wallet.missing({price.amount + needed(d, price.currency), price.currency}) == 0;
}

bool canFollow(const Player& player, int step) {
  const auto isUseful = baseLesson(step).isUseful;
  return !isUseful || isUseful(player);
}

bool isLessonPassed(const player::Player& player, int step) {
  return player.lessons.getTutorialStepState(step);
}
void passLesson(player::Player& player, int step) { player.lessons.updateTutorialStepState(step, true); }

}
