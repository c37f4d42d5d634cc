// The three editions of the game: Soviet, German and American. One program contains all of them.
#pragma once
#include <span>
#include <string_view>

namespace core {

// The editions' numbers in the dictionary, in files and on the server.
constexpr int SOVIETS = 1, GERMANS = 2, AMERICANS = 3, DEFAULT_EDITION = AMERICANS;

struct Edition {
  int party;                       // SOVIETS, GERMANS or AMERICANS
  std::string_view tableSuffix;    // of its dictionary tables: missions, events, research, quests_local
  int hqId, labId, tankFactoryId;  // `buildings` ids of the headquarters, the laboratory, the tank factory
  int defaultGeneral;  // the general of a new player; also replaces a general whose service has ended
  // Dictionary ids of generals who always serve without a time limit.
  std::span<const int> permanentGenerals;
  // Dictionary ids of generals who serve only in other editions, besides the permanent ones of those.
  std::span<const int> absentGenerals;
  std::string_view productPrefix;  // of the edition's products in the app stores

  // False for what is of use only in other editions, such as another country's headquarters.
  bool hasBuilding(int kind) const;
  bool hasGeneral(int dictId) const;
};

const Edition& edition(int party);  // an unknown number gives the American edition

}
