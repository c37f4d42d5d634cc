#include "campaign/progress.h"

#include <algorithm>

namespace campaign {

Progress::Progress(const data::Data& data, bool isPacked)
    : data(data),
      isPacked(isPacked),
      last(isPacked ? data.dict.pack_missions.size() : data.edition.maxMission) {
  for (const data::Goal& row : isPacked ? data.pack_goals : data.goals)
    if (row.goal == 1) done.insert(row.mission_id);
}

bool Progress::isFinished(int mission) const {
  const auto goals = data.getMissionGoals(mission, isPacked);
  return std::ranges::all_of(goals, [](bool reached) { return reached; });
}

bool Progress::isOpen(int mission) const {
  constexpr int LEARNT = 3;  // whoever has won a later one may choose freely
  return mission <= last && (mission <= completed() + 2 || highest() > LEARNT);
}

int Progress::next() const { return std::min(highest() + 1, last); }

}
