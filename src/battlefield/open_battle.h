#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "battle/referee.h"
#include "battle/setup.h"

namespace battlefield {

// What the campaign's battle scene is entered with:
//   app.scenes.go(battlefield::OpenBattle{.mission = 3, .army = placed});
// and entered with once more for another try, then with `isRestart`: the same army fights again, and isn't
// paid for or taken from the player's stock a second time.
struct OpenBattle {
  int mission = 1;
  bool isPacked = false;                 // of a mission pack
  std::vector<battle::PlacedUnit> army;  // empty: groups of `kinds`, or the mission's ready army
  std::vector<int> kinds = {};           // five units each
  bool isAuto = false;                   // the free army of the base: the stock keeps its units
  int price = 0;                         // steel for that army, paid when the battle begins
  bool isRestart = false;
  std::string level;            // another level than the mission's; a path or a name
  std::uint64_t seed = 0;       // 0: drawn
  bool isWatched = false;       // the computer leads the army and the view goes with it, to look at a mission
  std::int64_t memoryUsed = 0;  // kB, when developers last looked
};

// The battle is over. Sent once; the scene stays and shows the field until somebody leaves it.
struct BattleEnded {
  OpenBattle battle;
  battle::Outcome outcome;
};

// The battle could not begin: its level is missing or broken. Sent once; the screen is empty.
struct BattleFailed {
  OpenBattle battle;
  std::string problem;
};

// The player has no reinforcements left and asks for some. After a purchase send ReinforcementsBought.
struct ReinforcementsWanted {};
struct ReinforcementsBought {};

}
