#pragma once
#include <optional>

#include "player/player.h"
#include "store/dict_missions.h"
#include "store/goods.h"

namespace home {

// How far the base should be for the campaign, and the one step that comes next.
struct Readiness {
  const store::dict::HForce* wanted = nullptr;
  bool hasHeadquarters = false, hasLaboratory = false, hasResearch = false;  // what is wanted is reached
  enum Step { headquarters, laboratory, research } step = headquarters;
  int building = 0;  // row to upgrade, or the laboratory; 0: there is none
  int level = 0;     // that it reaches
  store::Price price;
  int met() const { return hasHeadquarters + hasLaboratory + hasResearch; }
};
Readiness readinessFor(const player::Player&, const store::dict::HForce&);
// The earliest milestone that the campaign has passed and the base hasn't reached. None while one of the
// buildings is being upgraded: that may be it.
const store::dict::HForce* missedMilestone(const player::Player&);

// Pays. False: too poor, or there is nothing to do.
[[nodiscard]] bool takeStep(player::Player&, const Readiness&);
// Where medals can still be won: the mission with the fewest goals reached, else the next one.
int missionForMedals(const player::Player&);

}
