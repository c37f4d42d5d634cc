// The messages that open a campaign battle and tell how it ended.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "battle/referee.h"
#include "battle/setup.h"

namespace battlefield {

// Opens the campaign's battle scene:
//    app.scenes.go(battlefield::OpenBattle{.mission = 3, .army = placed});
// For another try, send it again with `isRestart`: the same army fights again, and isn't paid for or taken
// from the player's stock a second time.
struct OpenBattle {
  int mission = 1;
  bool isPacked = false;                 // the mission belongs to a mission pack
  std::vector<battle::PlacedUnit> army;  // empty: groups of `kinds`, or the mission's ready army
  std::vector<int> kinds = {};           // five units of each
  bool isAuto = false;                   // the army is lent or hired: the player's stock loses no units
  int price = 0;                         // steel for a hired army, paid when the battle begins
  bool isRestart = false;
  std::string level;            // a path or name of another level than the mission's
  std::uint64_t seed = 0;       // 0: random
  bool isWatched = false;       // a bot leads the army, and the camera follows the army
  std::int64_t memoryUsed = 0;  // kB at the last CheckMemory, see debug_commands.h
};

// The battle is over. Sent once; the scene stays and shows the field until another scene is opened.
struct BattleEnded {
  OpenBattle battle;
  battle::Outcome outcome;
};

// The battle couldn't begin: its level is missing or broken, or the army can't be paid. Sent once; open
// another scene then.
struct BattleFailed {
  OpenBattle battle;
  std::string problem;
};

struct ReinforcementsWanted {};  // opens the window that sells calls for reinforcements
struct ReinforcementsBought {};  // the player has bought such calls

}
