/*
 * Reads campaign progress from the goal tables, the tutorial setting and the experience total.
 * Goals and limits are looked up by mission number, with mission packs kept in a table of their
 * own. Finding the player's level also writes it back to the settings, so that call isn't a plain
 * read.
 */
#include <algorithm>
#include <nlohmann/json.hpp>

#include "core/constants.h"
#include "core/tuning.h"
#include "data/data.h"

namespace data {

using nlohmann::json;

std::array<bool, 5> Data::getMissionGoals(int mission, bool isPacked) const {
  std::array<bool, 5> reached{};
  for (const Goal& row : isPacked ? pack_goals : goals)
    if (row.mission_id == mission && row.goal >= 1 && row.goal <= 5)
      reached[std::size_t(row.goal - 1)] = true;
  return reached;
}

std::map<int, int> Data::getAllMissionGoalCount(bool isPacked) const {
  std::map<int, int> counts;
  const int last = isPacked ? dict.pack_missions.size() : edition.maxMission;
  // Missions without a reached goal must appear too, with 0. Rows beyond `last` still add their
  // own entries below.
  for (int mission = 1; mission <= last; ++mission) counts[mission] = 0;
  for (const Goal& row : isPacked ? pack_goals : goals) ++counts[row.mission_id];
  return counts;
}

const dict::MissionLimit* Data::getMissionLimit(int mission) const {
  const dict::MissionLimit* limit = nullptr;
  for (const dict::MissionLimit& row : dict.mis_limit)
    if (row.mission == mission) limit = &row;
  // The last matching row wins, null if there is none.
  return limit;
}

bool Data::getTutorialStepState(int step) const {
  const json steps = settings.getJson("tutorial_steps");
  const auto state = steps.find(std::to_string(step));
  // In a list, find() yields end(), so no step counts as given. Any stored value except a literal
  // false counts as given.
  return state != steps.end() && *state != false;
}

bool Data::updateTutorialStepState(int step, bool state) {
  json steps = settings.getJson("tutorial_steps");
  if (!steps.is_object()) steps = json::object();  // a new player's is an empty list
  steps[std::to_string(step)] = state;
  return settings.setJson("tutorial_steps", steps);
}

Data::PlayerLevel Data::getPlayerLevel(const std::vector<Level>& levels) {
  const auto at = [&](int level) { return levels[std::size_t(level - 1)]; };
  const int last = int(levels.size());
  PlayerLevel found;
  for (int level = 1; level <= last; ++level)
    if (at(level).reputation <= getSetting("exp")) found.level = level;
  // At the top level `next` stays on it; an empty list gives 1, and `at` is never called.
  found.next = std::max(std::min(found.level + 1, last), 1);
  found.nextCapacity = found.level;
  // With capacities 5, 5 and 8, a player at level 1 gets next 2 but nextCapacity 3. If no later
  // level holds more, nextCapacity stays at his own.
  for (int level = found.next; level <= last; ++level) {
    if (at(level).capacity <= at(found.level).capacity) continue;
    found.nextCapacity = level;
    break;
  }
  setSetting("level", found.level);
  return found;
}

}
