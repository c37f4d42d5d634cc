#include "kit/lessons.h"

#include <algorithm>

#include "core/constants.h"
#include "kit/events.h"

namespace kit {

using data::Data;

// --- what the rules ask

static int buildings(const Data& d, int kind) {
  return int(std::count_if(d.buildings.begin(), d.buildings.end(),
                           [kind](const data::Building& b) { return b.dict_building_id == kind; }));
}
static bool hasTankFactory(const Data& d) { return buildings(d, d.edition.tankId) > 0; }
static bool hasArtilleryFactory(const Data& d) { return buildings(d, core::ARTILLERY_FACTORY) > 0; }
static bool hasLaboratory(const Data& d) { return buildings(d, d.edition.labId) > 0; }
static bool hasResearch(const Data& d, int kind) {
  return d.researches.find(&data::Research::dict_research_id, kind);
}

template <class Test>
static bool anyBuilding(const Data& d, int kind, Test test) {
  return std::any_of(d.buildings.begin(), d.buildings.end(),
                     [&](const data::Building& b) { return b.dict_building_id == kind && test(b); });
}
static bool hqWasUpgraded(const Data& d) {  // or is being
  return anyBuilding(d, d.edition.hqId, [](const data::Building& b) { return b.level > 1 || b.status > 0; });
}
static bool hasGuns(const Data& d) {
  return std::any_of(d.units.begin(), d.units.end(), [&](const data::Unit& u) {
    const int type = d.dict.units[u.dict_unit_id].type;
    return type >= 31 && type <= 39;
  });
}
static bool paysForMission(const Data& d) {
  const int mission = int(d.getSetting("current_mission"));
  return d.getSetting("steel") >= core::missionArmy(d.edition.party, mission).price;
}
static bool always(const Data&) { return true; }

static constexpr LessonRule RULES[] = {
    {4, 2, [](const Data& d) { return !hasLaboratory(d); }, true},
    {5, 1,
     [](const Data& d) {
       return d.getSetting("current_mission") > 2 && hasTankFactory(d) && d.getSetting("balance") >= 5 &&
              !hasResearch(d, 1);
     },
     true},
    {9, 1, [](const Data& d) { return !hasTankFactory(d); }, true},
    {9, 2,
     [](const Data& d) {
       return d.getSetting("current_mission") > 3 && !hasTankFactory(d) && d.getSetting("steel") >= 20;
     },
     true},
    {9, 3, [](const Data& d) { return !hasTankFactory(d) && d.getSetting("steel") >= 20; }, true},
    {10, 1,
     [](const Data& d) {
       return hasResearch(d, 2) && d.getSetting("current_mission") > 4 && hasArtilleryFactory(d) &&
              hasGuns(d);
     },
     false},
    {11, 1,
     [](const Data& d) {
       return d.getSetting("current_mission") > 3 && hasTankFactory(d) && hasResearch(d, 1) &&
              d.getSetting("badges") >= 2 && d.getSetting("base_location_size") == 1;
     },
     true},
    {11, 2, always, true},
    {12, 1, [](const Data& d) { return d.getSetting("base_location_size") == 2; }, true},
    {13, 1,
     [](const Data& d) {
       return d.getSetting("current_mission") > 3 && hasTankFactory(d) && hasResearch(d, 1) &&
              d.getSetting("badges") >= 3 && d.getSetting("base_location_size") > 1 && !hqWasUpgraded(d);
     },
     false},
    {13, 2, always, false},
    {22, 1,
     [](const Data& d) {
       return d.getSetting("balance") >= 50 && anyBuilding(d, d.edition.labId, [](const data::Building& b) {
                return b.level == 1 && b.status == 0;
              });
     },
     true},
    {22, 2,
     [](const Data& d) {
       return d.getSetting("balance") >= 50 && d.getSetting("netplay_wnd_counter") > 0 &&
              anyBuilding(d, d.edition.labId, [](const data::Building& b) { return b.level == 1; }) &&
              hqWasUpgraded(d);
     },
     true},
    {24, 1, [](const Data& d) { return buildings(d, d.edition.tankId) == 1; }, true},
    {27, 1,
     [](const Data& d) {
       return d.getSetting("current_mission") > 4 && !hasResearch(d, 2) && d.getSetting("balance") >= 20 &&
              hasTankFactory(d) && hasArtilleryFactory(d) &&
              anyBuilding(d, d.edition.hqId, [](const data::Building& b) { return b.level >= 2; });
     },
     true},
    {28, 1, hasArtilleryFactory, false},
    {28, 2,
     [](const Data& d) {
       return hasResearch(d, 2) && d.getSetting("current_mission") > 4 && hasArtilleryFactory(d) &&
              !hasGuns(d);
     },
     false},
    {29, 1,
     [](const Data& d) {
       return d.getSetting("current_mission") > 3 && d.getSetting("netplay_wnd_counter") == 0;
     },
     true},
    {37, 1, always, true},
    {37, 2, [](const Data& d) { return d.getSetting("current_mission") <= 3 && paysForMission(d); }, true},
    {38, 1,
     [](const Data& d) {
       const auto* station = d.buildings.find(&data::Building::dict_building_id, core::RAILWAY_STATION);
       return d.getSetting("current_mission") > 2 && isLessonPassed(d, 29) && !isLessonPassed(d, 38) &&
              !paysForMission(d) && station && station->level == 1;
     },
     true},
    {42, 1, always, false},
    {42, 2,
     [](const Data& d) {
       const auto* quest = d.quests_local.find(&data::LocalQuest::quest_id, 3);
       return d.getSetting("base_scene_counter") % 3 == 0 && isLessonPassed(d, 13) && quest &&
              quest->completed == 1;
     },
     true},
};

const LessonRule* lessonRule(int step, int occasion) {
  for (const LessonRule& rule : RULES)
    if (rule.step == step && rule.occasion == occasion) return &rule;
  return nullptr;
}

void tutorial(engine::Bus& bus, const Data& data, int step, int occasion) {
  const LessonRule* rule = lessonRule(step, occasion);
  if (rule && rule->isDue(data)) bus.send(TutorialStep{TutorialStep::began, step, rule->forcibly});
}

bool isLessonPassed(const Data& data, int step) { return data.getTutorialStepState(step); }
void passLesson(Data& data, int step) { data.updateTutorialStepState(step, true); }

}
