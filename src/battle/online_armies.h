// The armies of an online battle. Both devices place them alike, and give each unit the same number.
#pragma once
#include <vector>

#include "battle/setup.h"
#include "core/tuning.h"

namespace battle {

struct OnlineArmies {
  // The cells are relative to the army's start cell on the map, which counts as FIELD_START here.
  std::vector<PlacedUnit> own, others;
  General othersGeneral;
  std::optional<TankHunt> hunt;  // empty: the two players fight each other for the zones
  bool isHost = true;
  bool hasPeer = false;  // another device leads the other army; otherwise, a bot does
};

// Adds both armies, and what the zones give. The setup already has the player's own general.
void placeArmies(BattleSetup&, const OnlineArmies&, const core::Tuning&);

}
