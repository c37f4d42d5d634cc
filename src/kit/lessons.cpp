#include "kit/lessons.h"

#include <algorithm>

#include "core/constants.h"
#include "core/lessons.h"
#include "core/tuning.h"
#include "kit/events.h"
#include "player/army.h"
#include "player/estate.h"
#include "player/lessons.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace kit {

namespace lesson = core::lesson;

using player::Player;

// --- what the rules ask

namespace {

bool hasTankFactory(const player::Player& d) { return d.estate.count(d.edition.tankId) > 0; }
bool hasArtilleryFactory(const player::Player& d) { return d.estate.count(core::ARTILLERY_FACTORY) > 0; }
bool hasLaboratory(const player::Player& d) { return d.estate.count(d.edition.labId) > 0; }
bool hasResearch(const player::Player& d, int kind) {
  return d.army.researches.find(&player::Research::dict_research_id, kind);
}

template <class Test>
bool anyBuilding(const player::Player& d, int kind, Test test) {
  return std::any_of(d.estate.buildings.begin(), d.estate.buildings.end(),
                     [&](const player::Building& b) { return b.dict_building_id == kind && test(b); });
}
bool hqWasUpgraded(const player::Player& d) {  // or is being
  return anyBuilding(d, d.edition.hqId,
                     [](const player::Building& b) { return b.level > 1 || b.status > 0; });
}
bool isOfType(const store::dict::Unit& unit, int first, int last) {
  return unit.type >= first && unit.type <= last;
}
bool hasGuns(const player::Player& d) {
  return std::any_of(d.army.units.begin(), d.army.units.end(),
                     [&](const player::Unit& u) { return isOfType(d.dict.units[u.dict_unit_id], 31, 39); });
}
bool paysForMission(const player::Player& d) {
  const int mission = int(d.getSetting("current_mission"));
  return d.getSetting("steel") >= core::missionArmy(d.edition.party, mission).price;
}
// A lesson asks for nothing that the limit of works at the same time would refuse.
bool mayBuild(const player::Player& d) {
  return d.estate.upgradesRunning() < d.estate.calcHQLimits().buiding_at_the_same_time;
}
// Nor for what the player can't pay: the way would end at an offer for real money. It comes when he can.
bool pays(const player::Player& d, store::Price price) { return d.wallet.missing(price) == 0; }
// What the next steps of every player cost: his first tanks in coins, a ready army in steel.
int needed(const player::Player& d, store::Currency currency) {
  if (currency == store::Currency::steel)
    return core::missionArmy(d.edition.party, int(d.getSetting("current_mission"))).price;
  if (currency != store::Currency::balance) return 0;
  return (hasTankFactory(d) ? 0 : d.estate.getBuildingPrice(d.edition.tankId).amount) +
         (hasResearch(d, 1) ? 0 : d.dict.research[1].price);
}
bool paysForBuilding(const player::Player& d, int kind) {
  return mayBuild(d) && (d.estate.getPrebuilded(kind).count > 0 || pays(d, d.estate.getBuildingPrice(kind)));
}
bool paysForSecondRig(const player::Player& d) {
  return mayBuild(d) && (d.estate.getPrebuilded(core::OIL_RIG).count > 0 ||
                         canSpare(d, d.estate.getBuildingPrice(core::OIL_RIG)));
}
bool paysForTankFactory(const player::Player& d) {
  return !hasTankFactory(d) && paysForBuilding(d, d.edition.tankId);
}
bool paysForResearch(const player::Player& d, int kind) {
  return !hasResearch(d, kind) && pays(d, {d.dict.research[kind].price, store::Currency::balance});
}
bool paysForLand(const player::Player& d) {
  const int next = int(d.getSetting("base_location_size")) + 1;
  return d.estate.getAvailableBaseExtensions() > 0 &&
         pays(d, {d.tuning.baseExtendPrice(next), store::Currency::badges});
}
bool paysForHeadquarters(const player::Player& d) {
  return !hqWasUpgraded(d) && mayBuild(d) &&
         pays(d, {d.dict.headquarters.level(2).price, store::Currency::badges});
}
bool paysForSecondLevel(const player::Player& d) {  // of laboratory and station
  return mayBuild(d) && canSpare(d, {d.dict.railway.level(2).upgrade_price, store::Currency::balance});
}
bool paysForUnit(const player::Player& d, int firstType, int lastType) {
  return std::ranges::any_of(d.dict.units, [&](const store::dict::Unit& unit) {
    const auto isDone = [&](int research) { return research == 0 || d.army.isResearched(research); };
    return unit.country == d.edition.party && isOfType(unit, firstType, lastType) &&
           isDone(unit.research_1) && isDone(unit.research_2) && canSpare(d, unit.price());
  });
}
bool needsTank(const player::Player& d) {  // and has ordered none
  return hasTankFactory(d) && d.army.isResearched(1) &&
         std::ranges::none_of(
             d.army.units,
             [&](const player::Unit& unit) { return isOfType(d.dict.units[unit.dict_unit_id], 11, 13); }) &&
         paysForUnit(d, 11, 13);
}
bool always(const player::Player&) { return true; }

struct LessonRule {
  int step, occasion;
  bool (*isDue)(const player::Player&);
  bool forcibly;  // comes back every time; else it is shown once
};
constexpr LessonRule RULES[] = {
    {lesson::LABORATORY, 2,
     [](const player::Player& d) { return !hasLaboratory(d) && paysForBuilding(d, d.edition.labId); }, true},
    {lesson::FIRST_RESEARCH, 1,
     [](const player::Player& d) {
       return d.getSetting("current_mission") > 2 && hasTankFactory(d) && paysForResearch(d, 1);
     },
     true},
    {lesson::TANK_FACTORY, 1, paysForTankFactory, true},
    {lesson::TANK_FACTORY, 2,
     [](const player::Player& d) { return d.getSetting("current_mission") > 3 && paysForTankFactory(d); },
     true},
    {lesson::TANK_FACTORY, 3, paysForTankFactory, true},
    {lesson::GUNS_READY, 1,
     [](const player::Player& d) {
       return hasResearch(d, 2) && d.getSetting("current_mission") > 4 && hasArtilleryFactory(d) &&
              hasGuns(d);
     },
     false},
    {lesson::MORE_LAND, 1,
     [](const player::Player& d) {
       return d.getSetting("current_mission") > 3 && hasTankFactory(d) && hasResearch(d, 1) &&
              d.getSetting("base_location_size") == 1 && paysForLand(d);
     },
     true},
    {lesson::MORE_LAND, 2, paysForLand, true},
    {lesson::SECOND_RIG, 1,
     [](const player::Player& d) { return d.getSetting("base_location_size") == 2 && paysForSecondRig(d); },
     true},
    {lesson::UPGRADE_HEADQUARTERS, 1,
     [](const player::Player& d) {
       return d.getSetting("current_mission") > 3 && hasTankFactory(d) && hasResearch(d, 1) &&
              d.getSetting("base_location_size") > 1 && paysForHeadquarters(d);
     },
     false},
    {lesson::UPGRADE_HEADQUARTERS, 2, paysForHeadquarters, false},
    {lesson::UPGRADE_LABORATORY, 1,
     [](const player::Player& d) {
       return d.getSetting("balance") >= 50 && paysForSecondLevel(d) &&
              anyBuilding(d, d.edition.labId,
                          [](const player::Building& b) { return b.level == 1 && b.status == 0; });
     },
     true},
    {lesson::UPGRADE_LABORATORY, 2,
     [](const player::Player& d) {
       return d.getSetting("balance") >= 50 && d.getSetting("netplay_wnd_counter") > 0 &&
              anyBuilding(d, d.edition.labId, [](const player::Building& b) { return b.level == 1; }) &&
              hqWasUpgraded(d) && paysForSecondLevel(d);
     },
     true},
    {lesson::FIRST_TANK, 1,
     [](const player::Player& d) { return d.estate.count(d.edition.tankId) == 1 && needsTank(d); }, false},
    {lesson::FIRST_TANK, 2, needsTank, false},
    {lesson::NEXT_RESEARCH, 1,
     [](const player::Player& d) {
       return d.getSetting("current_mission") > 4 && paysForResearch(d, 2) && hasTankFactory(d) &&
              hasArtilleryFactory(d) &&
              anyBuilding(d, d.edition.hqId, [](const player::Building& b) { return b.level >= 2; });
     },
     true},
    {lesson::FIRST_GUN, 1,
     [](const player::Player& d) { return hasArtilleryFactory(d) && paysForUnit(d, 31, 39); }, false},
    {lesson::FIRST_GUN, 2,
     [](const player::Player& d) {
       return hasResearch(d, 2) && d.getSetting("current_mission") > 4 && hasArtilleryFactory(d) &&
              !hasGuns(d) && paysForUnit(d, 31, 39);
     },
     false},
    {lesson::ONLINE_BATTLES, 1,
     [](const player::Player& d) {
       return d.getSetting("current_mission") > 3 && d.getSetting("netplay_wnd_counter") == 0;
     },
     true},
    {lesson::BATTLE_BUTTON, 1, always, true},
    {lesson::BATTLE_BUTTON, 2,
     [](const player::Player& d) { return d.getSetting("current_mission") <= 3 && paysForMission(d); }, true},
    {lesson::UPGRADE_STATION, 1,
     [](const player::Player& d) {
       const auto* station =
           d.estate.buildings.find(&player::Building::dict_building_id, core::RAILWAY_STATION);
       return d.getSetting("current_mission") > 2 && isLessonPassed(d, lesson::ONLINE_BATTLES) &&
              !isLessonPassed(d, lesson::UPGRADE_STATION) && !paysForMission(d) && station &&
              station->level == 1 && paysForSecondLevel(d);
     },
     true},
    {lesson::BIG_TASKS, 1, always, false},
    {lesson::BIG_TASKS, 2,
     [](const player::Player& d) {
       const auto* quest = d.quests.quests_local.find(&player::LocalQuest::quest_id, 3);
       return d.getSetting("base_scene_counter") % 3 == 0 &&
              isLessonPassed(d, lesson::UPGRADE_HEADQUARTERS) && quest && quest->completed == 1;
     },
     true},
};

}

void tutorial(engine::Bus& bus, const player::Player& player, int step, int occasion) {
  for (const LessonRule& rule : RULES)
    if (rule.step == step && rule.occasion == occasion && rule.isDue(player))
      return bus.send(TutorialStep{step, rule.forcibly});
}

bool canSpare(const player::Player& d, store::Price price) {
  return d.wallet.missing({price.amount + needed(d, price.currency), price.currency}) == 0;
}

bool canFollow(const player::Player& d, int step) {
  switch (step) {
    case lesson::LABORATORY:
      return paysForBuilding(d, d.edition.labId);
    case lesson::TANK_FACTORY:
      return paysForTankFactory(d);
    case lesson::SECOND_RIG:
      return paysForSecondRig(d);
    case lesson::FIRST_RESEARCH:
      return paysForResearch(d, 1);
    case lesson::NEXT_RESEARCH:
      return paysForResearch(d, 2);
    case lesson::MORE_LAND:
      return paysForLand(d);
    case lesson::UPGRADE_HEADQUARTERS:
      return paysForHeadquarters(d);
    case lesson::UPGRADE_LABORATORY:
    case lesson::UPGRADE_STATION:
      return paysForSecondLevel(d);
    case lesson::FIRST_TANK:
      return needsTank(d);
    case lesson::FIRST_GUN:
      return paysForUnit(d, 31, 39);
    default:
      return true;
  }
}

bool isLessonPassed(const player::Player& player, int step) {
  return player.lessons.getTutorialStepState(step);
}
void passLesson(player::Player& player, int step) { player.lessons.updateTutorialStepState(step, true); }

}
