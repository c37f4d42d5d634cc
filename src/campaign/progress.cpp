#include "campaign/progress.h"

#include <algorithm>

#include "core/lessons.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"

namespace campaign {

Progress::Progress(const player::Player& player, bool isPacked)
    : player(player),
      isPacked(isPacked),
      last(isPacked ? player.dict.pack_missions.size() : player.edition.maxMission) {
  for (const player::Goal& row : isPacked ? player.records.pack_goals : player.records.goals)
    if (row.goal == 1) done.insert(row.mission_id);
}

bool Progress::isFinished(int mission) const {
  const auto goals = player.records.getMissionGoals(mission, isPacked);
  return std::ranges::all_of(goals, [](bool reached) { return reached; });
}

bool Progress::isListed(int mission) const {
  return !isFinished(mission) ||
         std::ranges::all_of(player.dict.missions, [this](const store::dict::Mission& other) {
           return other.id > player.edition.maxMission || isFinished(other.id);
         });
}

constexpr int LEARNT = 3;  // a victory in a mission with a higher number opens all missions

bool Progress::isOpen(int mission) const {
  return mission <= last && (mission <= completed() + 2 || highest() > LEARNT);
}

int Progress::opensAfter(int mission) const {
  return mission <= last ? std::clamp(mission - 2, 0, LEARNT + 1) : 0;
}

int Progress::next() const {
  const int next = std::min(highest() + 1, last);
  for (int mission = 1; isFinished(next) && mission < last; ++mission)
    if (!isFinished(mission)) return mission;  // medals are still to be won there
  return next;
}

bool isNewcomer(const player::Player& player) {
  return player.getSetting("battles") == 0 ||
         (player.getSetting("last_tutorial_step2") < core::FOUGHT && Progress(player).completed() == 0);
}

core::ReadyArmy readyArmyFor(const player::Player& player, int mission, bool isPacked) {
  return isPacked ? core::packMissionArmy(mission) : core::missionArmy(player.edition.party, mission);
}

}
