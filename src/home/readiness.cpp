/*
 * Compares the player's headquarters, laboratory and research with the demands of one dictionary
 * row, and turns the first gap into a single step that can be paid for. missedMilestone() picks a
 * row, readinessFor() works out the step with its building, target level and price, and takeStep()
 * charges for it and performs it. The player's state may change between the last two, so
 * takeStep() checks it again. missionForMedals() is independent of these and reads the records.
 */
#include "home/readiness.h"

#include <algorithm>

#include "home/deals.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/records.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace home {

using player::Player;

namespace {

// The building of this kind with the highest level. Buildings that are being upgraded don't count.
const player::Building* best(const Player& player, int kind) {
  const player::Building* found = nullptr;
  for (const player::Building& building : player.homeBase.buildings)
    if (building.dict_building_id == kind && !building.isUpgrading() &&
        (!found || building.level > found->level))
      found = &building;
  return found;
}
// A missing building counts as level 0. A level above the number of dictionary rows is cut down to
// it: with 10 rows, level 12 counts as 10.
int levelOf(const player::Building* building, int most) {
  return building ? std::min(building->level, most) : 0;
}

bool isKnown(const Player& player, int research, bool isDone) {
  const player::Research* row = player.army.researches.find(&player::Research::dict_research_id, research);
  return row && (!isDone || row->status == player::Research::done);
}

}

Readiness readinessFor(const Player& player, const store::dict::HForce& wanted) {
  const player::Building *hq = best(player, player.edition.hqId), *lab = best(player, player.edition.labId);
  const int hqLevels = player.dict.headquarters.size(), labLevels = player.dict.railway.size();
  Readiness now{.wanted = &wanted,
                .hasHeadquarters = levelOf(hq, hqLevels) >= wanted.hp_level,
                .hasLaboratory = levelOf(lab, labLevels) >= wanted.lab_level,
                .hasResearch = isKnown(player, wanted.research_id, true)};
  // The order of the branches sets the priority. best() skips buildings under upgrade, so a
  // headquarters being upgraded gives null here, and the next gap is offered instead.
  if (!now.hasHeadquarters && hq) {
    // One level at a time, even if the demand is further away: from level 3 towards 6, the step is
    // level 4.
    now.level = std::min(hq->level + 1, hqLevels);
    now.building = hq->id;
    now.price = upgradeOf(player, *hq).price;
  } else if (!now.hasLaboratory && lab) {
    now.step = Readiness::laboratory;
    now.level = std::min(lab->level + 1, labLevels);
    now.building = lab->id;
    now.price = upgradeOf(player, *lab).price;
  } else if (!now.hasResearch) {
    now.step = Readiness::research;
    now.building = lab ? lab->id : 0;
    now.price = priceOf(player.dict.research[wanted.research_id]);
  }
  return now;
}

const store::dict::HForce* missedMilestone(const Player& player) {
  // best() would ignore the building under upgrade and report a level that is too low, so this
  // check must come first.
  for (const player::Building& building : player.homeBase.buildings)
    if (building.isUpgrading() && (building.dict_building_id == player.edition.hqId ||
                                   building.dict_building_id == player.edition.labId))
      return nullptr;
  const int hq = levelOf(best(player, player.edition.hqId), player.dict.headquarters.size()),
            lab = levelOf(best(player, player.edition.labId), player.dict.railway.size());
  const store::dict::HForce* missed = nullptr;
  // The rows may come in any order. The lowest mission wins, and of two rows for the same mission,
  // the first.
  for (const store::dict::HForce& row : player.dict.h_force)
    if (row.mission <= player.getSetting("current_mission") && (!missed || row.mission < missed->mission) &&
        (hq < row.hp_level || lab < row.lab_level || !isKnown(player, row.research_id, false)))
      missed = &row;
  return missed;
}

bool takeStep(Player& player, const Readiness& now) {
  const player::Building* building = player.homeBase.buildings.find(now.building);
  if (now.price.amount <= 0 || !building) return false;
  // While the app store handled the payment, the player might have begun this step in another window.
  const bool isTaken = now.step == Readiness::research
                           ? isKnown(player, now.wanted->research_id, false)
                           : building->isUpgrading() || building->level >= now.level;
  if (isTaken) return false;
  return player.wallet.charge(now.price, [&] {
    if (now.step == Readiness::research)
      return player.army.researches.add(
                 {.dict_research_id = now.wanted->research_id, .building_id = now.building}) != 0;
    return player.homeBase.buildings.update(now.building, [&](player::Building& row) {
      row.setUpgrading(player.now(), upgradeOf(player, row).time);
    });
  });
}

// Tries counts from 1 upwards and leaves out missions with no objective or all of them reached.
// With counts of 3, 1 and 2 for missions 1 to 3, the result is mission 2. On a tie, the lower
// mission wins, as the map is sorted.
int missionForMedals(const Player& player) {
  const std::map<int, int> counts = player.records.reachedObjectiveCounts();
  for (int reached = 1; reached < int(core::OBJECTIVES.size()); ++reached)
    for (const auto& [mission, count] : counts)
      if (count == reached) return mission;
  // The sorted map leaves the highest won mission in `last`. Without any records the result is
  // mission 1, and after the final mission it stays at the final one.
  int last = 0;
  for (const auto& [mission, count] : counts)
    if (count > 0) last = mission;
  return std::min(last + 1, player.dict.missions.size());
}

}
