// How far the base should be developed for the next missions, and which step comes next. Only ReadinessWindow and the
// developers' menu need it.
#pragma once
#include <optional>

#include "player/player.h"
#include "store/dict_missions.h"
#include "store/goods.h"

namespace home {

struct Readiness {
  const store::dict::HForce* wanted = nullptr;
  // Which demands of `wanted` the player meets.
  bool hasHeadquarters = false, hasLaboratory = false, hasResearch = false;
  enum Step { headquarters, laboratory, research } step = headquarters;
  int building = 0;  // building to upgrade, or laboratory for the research; 0: none
  int level = 0;     // the level after the upgrade
  store::Price price;
  int met() const { return hasHeadquarters + hasLaboratory + hasResearch; }
};
Readiness readinessFor(const player::Player&, const store::dict::HForce&);
// The first demand, up to the current mission, that the base doesn't meet. A research that has begun counts
// as done. Null if there is no such demand, or while the headquarters or a laboratory is being upgraded.
const store::dict::HForce* missedMilestone(const player::Player&);

// Begins the upgrade or the research, and takes its price. Returns false if the player can't pay or there is
// nothing to do.
[[nodiscard]] bool takeStep(player::Player&, const Readiness&);
// The won mission with the fewest objectives reached, because it has the most medals left. If all objectives
// are reached, the next mission.
int missionForMedals(const player::Player&);

}
