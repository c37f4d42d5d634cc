/*
 * Decides which lesson of the home base is due, from a table with one entry per lesson and small
 * tests on the player's state. isDue() looks up the entry, picks the test for the player's
 * progress or for an event, and then asks canFollow() whether the player can act on the lesson
 * now. teachIfDue() reports the outcome on the bus. Nothing is stored here, so each call judges
 * the player afresh. Several tests use canSpare(), which holds back what needed() adds up for the
 * next steps.
 */
#include "home/lessons.h"

#include <algorithm>

#include "core/constants.h"
#include "core/lessons.h"
#include "home/deals.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/lessons.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace home {

namespace lesson = core::lesson;

using player::Player;

// --- conditions of the lessons

namespace {

// The id of the tank factory depends on the edition, as do those of the laboratory and the
// headquarters; the artillery factory has one id for all.
bool hasTankFactory(const Player& player) { return player.homeBase.count(player.edition.tankFactoryId) > 0; }
bool hasArtilleryFactory(const Player& player) { return player.homeBase.count(core::ARTILLERY_FACTORY) > 0; }
bool isOpen(const Player& player, int kind) {  // a building of this kind isn't closed for its upgrade
  return std::ranges::any_of(player.homeBase.buildings, [kind](const player::Building& building) {
    return building.dict_building_id == kind && !building.isUpgrading();
  });
}
bool hasLaboratory(const Player& player) { return player.homeBase.count(player.edition.labId) > 0; }
// The status isn't tested, so a research that is still queued or running counts, too.
bool hasResearch(const Player& player, int kind) {
  return player.army.researches.find(&player::Research::dict_research_id, kind);
}

bool hqWasUpgraded(const Player& player) {  // or is being upgraded
  return std::ranges::any_of(player.homeBase.buildings, [&](const player::Building& b) {
    return b.dict_building_id == player.edition.hqId && (b.level > 1 || b.isUpgrading());
  });
}
bool isGun(const Player& player, const player::Unit& unit) {
  return player.dict.units[unit.dict_unit_id].isGun();
}
bool hasGuns(const Player& player) {  // or has ordered some
  return std::ranges::any_of(player.army.units,
                             [&](const player::Unit& unit) { return isGun(player, unit); });
}
bool hasGunsReady(const Player& player) {
  return std::ranges::any_of(player.army.getAllUnits(player::Unit::ready),
                             [&](const player::Unit* unit) { return isGun(player, *unit); });
}
int missionArmyPrice(const Player& player) {
  return player.dict.missions[int(player.getSetting("current_mission"))].army_price;
}
bool canAffordMission(const Player& player) { return player.getSetting("steel") >= missionArmyPrice(player); }
// After mission 3 this is false, whatever steel the player has. Then only an event can make the
// lesson BATTLE_BUTTON due.
bool canAffordEarlyMission(const Player& player) {
  return player.getSetting("current_mission") <= 3 && canAffordMission(player);
}
// The limit for simultaneous upgrades also applies to new buildings.
bool mayBuild(const Player& player) {
  // With a limit of 2, one running upgrade still leaves room, but two don't.
  return player.homeBase.upgradesRunning() < player.homeBase.limits().upgradesAtOnce;
}
// What the player needs for the next steps: steel for an army, coins for the first research, and the price of the
// tank factory, which the Americans pay in steel.
int needed(const Player& player, store::Currency currency) {
  // Each part is dropped once it is dealt with. If the factory costs 100 coins and the research
  // 30, 130 coins are held back at first, 30 once the factory exists, and 0 once the research has
  // begun. Only amounts in the requested currency are added.
  int amount = currency == store::Currency::steel ? missionArmyPrice(player) : 0;
  const store::Price factory = player.homeBase.priceOf(player.edition.tankFactoryId);
  if (!hasTankFactory(player) && factory.currency == currency) amount += factory.amount;
  if (currency == store::Currency::balance && !hasResearch(player, core::LIGHT_TANKS_RESEARCH))
    amount += player.dict.research[core::LIGHT_TANKS_RESEARCH].price;
  return amount;
}
bool canAffordBuilding(const Player& player, int kind) {
  // Uses canPay() and not canSpare(): for the tank factory, canSpare() would demand the price
  // twice, because needed() holds it back until the factory exists.
  return mayBuild(player) && player.wallet.canPay(player.homeBase.priceOfNext(kind));
}
bool canBuildLaboratory(const Player& player) {
  return !hasLaboratory(player) && canAffordBuilding(player, player.edition.labId);
}
bool canBuildTankFactory(const Player& player) {
  return !hasTankFactory(player) && canAffordBuilding(player, player.edition.tankFactoryId);
}
bool canBuildSecondRig(const Player& player) {
  // A rig in stock is placed for free, so the price doesn't matter then, but the limit for
  // simultaneous upgrades still does.
  return player.homeBase.count(core::OIL_RIG) < 2 && mayBuild(player) &&
         (player.homeBase.stockOf(core::OIL_RIG).count > 0 ||
          canSpare(player, player.homeBase.priceOf(core::OIL_RIG)));
}
// Whether the player can open this laboratory and begin the research there, or first upgrade the laboratory for it.
bool isInReach(const Player& player, const store::dict::Research& research,
               const player::Building& building) {
  if (building.dict_building_id != player.edition.labId || building.isUpgrading()) return false;
  const Upgrade next = upgradeOf(player, building);
  // A laboratory of level 1 passes at once for a research of level 1. For one of level 2, its next
  // upgrade must be available, and paying for it must leave the reserve of needed() untouched.
  return building.level >= research.level || (next.isAvailable() && canSpare(player, next.price));
}
// The research is a template argument because a BaseLesson::Test only receives the player. Each
// KIND gives a function of its own that fits into the table.
template <int KIND>
bool canStartResearch(const Player& player) {
  const store::dict::Research& wanted = player.dict.research[KIND];
  // One unfinished research of any kind is enough to hold the lesson back, in whichever laboratory
  // it was started.
  const bool isBusy = std::ranges::any_of(player.army.researches, [](const player::Research& research) {
    return research.status != player::Research::done;
  });
  return !isBusy && !hasResearch(player, KIND) && player.wallet.canPay(priceOf(wanted)) &&
         std::ranges::any_of(player.homeBase.buildings, [&](const player::Building& building) {
           return isInReach(player, wanted, building);
         });
}
std::int64_t landSize(const Player& player) { return player.getSetting("base_location_size"); }
bool canBuyLand(const Player& player) {
  return player.homeBase.extensionsLeft() > 0 && player.wallet.canPay(player.homeBase.landPrice());
}
bool canUpgradeHeadquarters(const Player& player) {
  // The price of level 2 is the right one only because hqWasUpgraded() has ruled out higher levels
  // and a running upgrade.
  return !hqWasUpgraded(player) && mayBuild(player) &&
         player.wallet.canPay({player.dict.headquarters.level(2).price, store::Currency::badges});
}
bool canUpgradeToSecondLevel(const Player& player) {  // of the laboratory or the railway station
  return mayBuild(player) &&
         canSpare(player, {player.dict.railway.level(2).upgrade_price, store::Currency::balance});
}
// The pointer to a member function selects the kind of unit, so guns and tanks share this test.
// One unit of the player's own party is enough, if its research is complete and its price can be
// spared. When the warehouses have no free space, no unit is looked at.
bool canOrderUnit(const Player& player, bool (store::dict::Unit::*isWanted)() const) {
  if (player.homeBase.warehouseSpace().free <= 0) return false;
  return std::ranges::any_of(player.dict.units, [&](const store::dict::Unit& unit) {
    return unit.country == player.edition.party && (unit.*isWanted)() &&
           missingResearch(player, unit).empty() && canSpare(player, unit.price());
  });
}
bool canOrderGun(const Player& player) {
  return isOpen(player, core::ARTILLERY_FACTORY) && canOrderUnit(player, &store::dict::Unit::isGun);
}
bool needsTank(const Player& player) {
  // Asks isResearched() where other tests are content with hasResearch(), and leaves out players
  // whose setting already records the order of the first tank.
  return isOpen(player, player.edition.tankFactoryId) &&
         player.army.isResearched(core::LIGHT_TANKS_RESEARCH) &&
         player.getSetting("first_tank") != lesson::TANK_ORDERED &&
         canOrderUnit(player, &store::dict::Unit::isFromTankFactory);
}
bool needsGun(const Player& player) {
  // Ordered guns count as well, so this turns false with the first order and not only when the gun
  // is ready.
  return hasResearch(player, core::FIELD_GUNS_RESEARCH) && !hasGuns(player);
}
bool knowsTanks(const Player& player) {
  return hasTankFactory(player) && hasResearch(player, core::LIGHT_TANKS_RESEARCH);
}
bool isLaboratoryBehind(const Player& player) {
  // Requires that netplay_wnd_counter is above 0, while ONLINE_BATTLES is in turn only at 0. So
  // the two lessons are never in turn together.
  return player.getSetting("balance") >= 50 && player.getSetting("netplay_wnd_counter") > 0 &&
         hqWasUpgraded(player) &&
         std::ranges::any_of(player.homeBase.buildings, [&](const player::Building& building) {
           return building.dict_building_id == player.edition.labId && building.level == 1 &&
                  !building.isUpgrading();
         });
}
bool needsSteel(const Player& player) {
  const auto* station =
      player.homeBase.buildings.find(&player::Building::dict_building_id, core::RAILWAY_STATION);
  // The pointer is null if the player has no station, so it must be tested before the level is
  // read.
  return player.lessons.isPassed(lesson::ONLINE_BATTLES) && !canAffordMission(player) && station &&
         station->level == 1 && !station->isUpgrading();
}
bool hasTimeForTasks(const Player& player) {
  const auto* quest = player.quests.quests_local.find(&player::LocalQuest::quest_id, 3);
  // Players who upgrade the headquarters on their own never get the lesson UPGRADE_HEADQUARTERS. They get
  // BIG_TASKS anyway, but only until they have passed it.
  const bool hasMissed = hqWasUpgraded(player) && !player.lessons.isPassed(lesson::BIG_TASKS);
  // The counter lets this pass at 0, 3, 6 and so on. The quest may be absent from the player's
  // list, so the pointer is tested before `completed` is read.
  return player.getSetting("base_scene_counter") % 3 == 0 &&
         (player.lessons.isPassed(lesson::UPGRADE_HEADQUARTERS) || hasMissed) && quest &&
         quest->completed == 1;
}
bool canStartTask(const Player& player) {
  // A big task can start only while no other is running, which the value 0 stands for, and if at
  // least one is on offer.
  return player.getSetting("current_global_mission") == 0 && !player.quests.offeredBigQuests(false).empty();
}
// For lessons that many players don't want to follow yet. Once passed, they come back only at every third visit, so
// that other lessons get their turn.
template <int STEP>
bool isTimeFor(const Player& player) {
  // At a counter of 7, a lesson that was passed has to wait until 9, but one that wasn't passed is
  // let through.
  return !player.lessons.isPassed(STEP) || player.getSetting("base_scene_counter") % 3 == 0;
}
// Entries without a condition need this function, because a null isInTurn or isNext means that the
// lesson is never due that way.
bool always(const Player&) { return true; }

using Lit = BaseLesson::Lit;
// Fields that an entry leaves out keep the defaults of BaseLesson: SECOND_RIG has no isInTurn, so
// only an event can make it due. The designators must follow the order of the fields in the
// struct. Each step should appear once, since baseLesson() returns the first match. The lambdas
// can't capture anything, because they are stored as plain function pointers.
constexpr BaseLesson LESSONS[] = {
    {.step = lesson::WELCOME, .isOnce = true, .isInTurn = always},
    {.step = lesson::BATTLE_BUTTON,
     .lit = Lit::battleButton,
     .isShortWhenRepeated = true,
     .isInTurn = canAffordEarlyMission,
     .isNext = always},
    {.step = lesson::LABORATORY, .lit = Lit::buildButton, .isUseful = canBuildLaboratory, .isInTurn = always},
    {.step = lesson::FIRST_RESEARCH,
     .lit = Lit::laboratory,
     .isUseful = canStartResearch<core::LIGHT_TANKS_RESEARCH>,
     .mission = 3,
     .isInTurn = hasTankFactory,
     .isNext = hasTankFactory},
    {.step = lesson::FIRST_TANK,
     .lit = Lit::tankFactory,
     .isOnce = true,
     .isUseful = needsTank,
     .isInTurn = always,
     .isNext = [](const Player& player) { return player.homeBase.count(player.edition.tankFactoryId) == 1; }},
    {.step = lesson::TANK_FACTORY,
     .lit = Lit::buildButton,
     .isUseful = canBuildTankFactory,
     .mission = 4,
     .isInTurn = always,
     .isNext = always},
    {.step = lesson::GUNS_READY,
     .lit = Lit::task,
     .isOnce = true,
     .mission = 5,
     .isInTurn =
         [](const Player& player) {
           return hasResearch(player, core::FIELD_GUNS_RESEARCH) && hasArtilleryFactory(player) &&
                  hasGunsReady(player);
         }},
    {.step = lesson::MORE_LAND,
     .lit = Lit::extendButton,
     .isUseful = canBuyLand,
     .mission = 4,
     .isInTurn =
         [](const Player& player) {
           // The size of the land separates two lessons: at 1 this one can be in turn, above 1
           // UPGRADE_HEADQUARTERS can.
           return knowsTanks(player) && landSize(player) == 1 && isTimeFor<lesson::MORE_LAND>(player);
         },
     .isNext = always},
    {.step = lesson::SECOND_RIG,
     .lit = Lit::buildButton,
     .isUseful = canBuildSecondRig,
     .isNext = [](const Player& player) { return landSize(player) == 2; }},
    {.step = lesson::UPGRADE_HEADQUARTERS,
     .lit = Lit::oldHeadquarters,
     .isOnce = true,
     .isUseful = canUpgradeHeadquarters,
     .mission = 4,
     .isInTurn = [](const Player& player) { return knowsTanks(player) && landSize(player) > 1; },
     .isNext = always},
    {.step = lesson::UPGRADE_LABORATORY,
     .lit = Lit::oldLaboratory,
     .isUseful = canUpgradeToSecondLevel,
     .isInTurn = isLaboratoryBehind},
    {.step = lesson::NEXT_RESEARCH,
     .lit = Lit::oldLaboratory,
     .isUseful = canStartResearch<core::FIELD_GUNS_RESEARCH>,
     .mission = 5,
     .isInTurn =
         [](const Player& player) {
           return hasTankFactory(player) && hasArtilleryFactory(player) && player.homeBase.hqLevel() >= 2;
         }},
    {.step = lesson::FIRST_GUN,
     .lit = Lit::artilleryFactory,
     .isOnce = true,
     .isUseful = canOrderGun,
     .mission = 5,
     .isInTurn = needsGun,
     .isNext = always},
    {.step = lesson::ONLINE_BATTLES,
     .lit = Lit::onlineButton,
     .mission = 4,
     .isInTurn =
         [](const Player& player) {
           return player.getSetting("netplay_wnd_counter") == 0 && isTimeFor<lesson::ONLINE_BATTLES>(player);
         }},
    {.step = lesson::UPGRADE_STATION,
     .lit = Lit::station,
     .isOnce = true,
     .isUseful = canUpgradeToSecondLevel,
     .mission = 3,
     .isInTurn = needsSteel},
    {.step = lesson::BIG_TASKS,
     .lit = Lit::tasksButton,
     .isShortWhenRepeated = true,
     .isUseful = canStartTask,
     .isInTurn = hasTimeForTasks,
     .isNext = [](const Player& player) { return !player.lessons.isPassed(lesson::BIG_TASKS); }},
};

}

// The table lives as long as the program, so callers may keep the span and references to its
// entries.
std::span<const BaseLesson> baseLessons() { return LESSONS; }

const BaseLesson& baseLesson(int step) {
  // Static, because a reference to it is returned. Both of its tests are null, so isDue() is false
  // for a step that isn't in the table.
  static constexpr BaseLesson NONE;
  const auto* found = std::ranges::find(LESSONS, step, &BaseLesson::step);
  return found == std::end(LESSONS) ? NONE : *found;
}

bool isDue(const Player& player, int step, Due due) {
  const BaseLesson& lesson = baseLesson(step);
  // The mission counts only for Due::inTurn. FIRST_RESEARCH asks for mission 3, but after an event
  // it can be due in mission 1, if the player has a tank factory.
  if (due == Due::inTurn && player.getSetting("current_mission") < lesson.mission) return false;
  const auto test = due == Due::inTurn ? lesson.isInTurn : lesson.isNext;
  // The null check must come first, as many entries have only one of the two tests.
  return test && test(player) && canFollow(player, step);
}

void teachIfDue(engine::Bus& bus, const Player& player, int step, Due due) {
  // isDue() doesn't itself check whether a lesson was passed. For lessons with isOnce, isRepeated
  // is false, which leaves it to the receiver to drop those already passed.
  if (isDue(player, step, due)) bus.send(LessonIsDue{step, !baseLesson(step).isOnce});
}

bool canSpare(const Player& player, store::Price price) {
  // The reserve is in the same currency as the price. If 130 coins are held back, a price of 50
  // coins needs 180 in the wallet.
  return player.wallet.canPay({price.amount + needed(player, price.currency), price.currency});
}

bool canFollow(const Player& player, int step) {
  const auto isUseful = baseLesson(step).isUseful;
  // Without a test the answer is true, and so it is for a step that isn't in the table.
  return !isUseful || isUseful(player);
}

}
