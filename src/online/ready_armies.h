// The armies that the player can take into an online battle without placing units.
#pragma once
#include <map>
#include <string_view>
#include <vector>

#include "api/army.h"
#include "core/tuning.h"
#include "online/open_duel.h"
#include "player/player.h"

namespace online {

// The last army with which the player searched for an opponent; ready armies don't count. Empty: there is none,
// or the player lacks some of its units now.
api::Army lastArmy(const player::Player&);
// How many ready units of each kind the player lacks for this army. Units that are lent for the battle don't
// count.
std::map<int, int> missingUnits(const player::Player&, const api::Army&);

// An army that is lent for one battle.
struct ArmyOffer {
  std::string_view name;   // key of the name in core::Texts
  std::vector<int> units;  // the unit id of each group
  Hire hire;
  int level = 0;  // the level of the headquarters that the army suits; 0: any
};
constexpr int BEGINNERS_ARMIES = 3;                         // so many times, beginners get an army for free
std::vector<ArmyOffer> readyArmies(const player::Player&);  // those that the player can take now
// The ready army that costs coins. Its units and its price depend on the level of the headquarters. A big quest
// may replace the units.
core::ReadyArmy baseArmy(const player::Player&);

}
