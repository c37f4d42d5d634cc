// The steps of the tutorial in the first campaign missions. BattleLessons teaches them.
#pragma once
#include <vector>

#include "engine/types.h"

namespace player {
class Player;
}

namespace battlefield {

// Events of a battle that the lessons react to.
enum class Occasion { begins, squadChosen, actionPressed, ordered, refused, gunSeen, bombed };

// One step of the tutorial: what starts it, what the officer says, and where the player is led afterwards.
struct BattleLesson {
  enum Lead { nowhere, firstSquad, secondSquad, strongSquad, action, goal, gun, guns };
  Occasion when;
  int help = 0;  // row of the dictionary's table `help`; 0: the officer says nothing
  Lead to = nowhere;
  // The player's progress in the tutorial. It is saved when the lesson begins, and again, increased by 1,
  // after the officer's words. 0: this lesson changes nothing.
  int progress = 0;
  bool pausesBattle = false;  // the battle is paused until the next order
  engine::Ms delay = 0;       // before the officer speaks
  int savedAs = 0;            // number under which the lesson is saved as passed; 0: the same as `help`
};

// The steps that are due in this mission, if any. Some are due only at its first start, which this call saves.
// `isReadyArmy`: the player has the mission's ready-made army.
std::vector<BattleLesson> dueLessons(player::Player&, int mission, bool isReadyArmy);

}
