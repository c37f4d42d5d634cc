#include "core/constants.h"
#include "core/tuning.h"
#include "data/data.h"

namespace data {

std::array<bool, 5> Data::getMissionGoals(int mission, bool isPacked) const {
  std::array<bool, 5> reached{};
  for (const Goal& row : isPacked ? pack_goals : goals)
    if (row.mission_id == mission && row.goal >= 1 && row.goal <= 5)
      reached[std::size_t(row.goal - 1)] = true;
  return reached;
}

std::vector<int> Data::getAllMissionGoalCount(bool isPacked) const {
  std::vector<int> counts(std::size_t(isPacked ? dict.pack_missions.size() : edition.maxMission) + 1);
  for (const Goal& row : isPacked ? pack_goals : goals)
    if (row.mission_id >= 0 && row.mission_id < int(counts.size())) ++counts[std::size_t(row.mission_id)];
  return counts;
}

std::vector<const dict::Event*> Data::getMissionEvents(int mission, bool isPacked) const {
  std::vector<const dict::Event*> found;
  for (const dict::Event& event : isPacked ? dict.pack_events : dict.events)
    if (event.mission_id == mission) found.push_back(&event);
  return found;
}

const dict::MissionLimit* Data::getMissionLimit(int mission) const {
  const dict::MissionLimit* limit = nullptr;
  for (const dict::MissionLimit& row : dict.mis_limit)
    if (row.mission == mission) limit = &row;
  return limit;
}

}
