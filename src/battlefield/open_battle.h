// The type that opens a campaign battle, and the events between the battle and the rest of the game.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "battle/referee.h"
#include "battle/setup.h"

namespace battlefield {

// Opens the campaign's battle scene:
//    app.scenes.go(battlefield::OpenBattle{.mission = 3, .army = placed});
// To repeat a battle, send the same OpenBattle with `isRestart`. Then the game doesn't take the steel and the
// units from the player again.
struct OpenBattle {
  int mission = 1;
  bool isPacked = false;                 // the mission belongs to a mission pack
  std::vector<battle::PlacedUnit> army;  // empty: the groups in `kinds` fight
  std::vector<int> kinds = {};           // five units of each; empty: the ready army of the mission
  bool isArmyLent = false;               // the army is lent or hired: the player's stock loses no units
  int price = 0;                         // steel for a hired army, paid when the battle begins
  bool isRestart = false;
  std::string level;            // if set, replaces the mission's level: a path or name
  std::uint64_t seed = 0;       // 0: random
  bool isWatched = false;       // a bot leads the army, and the camera follows the army
  std::int64_t memoryUsed = 0;  // kB at the last CheckMemory, see debug_commands.h
};

// The battle is over. Sent once; the scene stays and shows the field until another scene is opened.
struct BattleEnded {
  OpenBattle battle;
  battle::Outcome outcome;
};

// The battle couldn't begin: its level is missing or broken, or the army can't be paid. The receiver of this
// message must open another scene.
struct BattleFailed {
  OpenBattle battle;
  std::string problem;
};

struct ReinforcementsWanted {};  // opens the window that sells calls for reinforcements
struct ReinforcementsBought {};  // the player has bought such calls

}
