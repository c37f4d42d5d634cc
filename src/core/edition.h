#pragma once
#include <span>
#include <string_view>

namespace core {

constexpr int SOVIETS = 1, GERMANS = 2, AMERICANS = 3;  // as dictionary, files and server number them

// The side on whose part the player fights. One program holds all three;
// nearly everything that differs is named here.
struct Edition {
  int party;                // SOVIETS, GERMANS or AMERICANS
  std::string_view table;   // ending of its dictionary tables: missions, events, research, quests_local
  int hqId, labId, tankId;  // `buildings` ids of the headquarters, the laboratory, the tank factory
  int defaultGeneral;       // every player starts with this one
  std::span<const int> keptGenerals;  // stay in command although they aren't bought for ever
  int maxMission;                     // campaign missions
  std::string_view store;             // its products' ids in the app stores begin with this
};

const Edition& edition(int party);  // an unknown number gives edition 3

}
