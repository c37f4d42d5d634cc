// The kinds of objectives of big quests.
#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

#include "store/goods.h"

namespace player {

// To add a kind, create its row in `big_quests_targets`, an id here and a row in task_kind.cpp, and call
// Quests::countForBigQuests when the player makes progress.
struct TaskKind {
  enum : std::uint8_t {  // ids in `big_quests_targets`; saved games use them, too
    huntWins = 1,
    onlineWins,
    clanWars,
    headquarters,  // the player raises the headquarters to a certain level; the same for other buildings
    airfield,
    leadership,  // the player leads a clan
    mission,
    coins,  // the player pays coins; the same for steel and soldiers
    steel,
    soldiers,
    baseArmyWins,
    winsInRow,
    laboratory,
    tankFactory,
    artilleryFactory,
    warehouse,
    vehicles,  // destroyed in online battles; the same for the next two
    infantry,
    artillery
  };
  enum class Tally : std::uint8_t {  // how reported values are combined
    sum,
    maximum,
    last,
    wars  // counts wars: the value is a war's id, and repeated ids count once
  };
  enum class Look : std::uint8_t {
    progress,      // shows the progress and the goal
    goal,          // shows only the goal
    goalOnPicture  // shows the goal as a number on the objective's picture
  };

  int id = 0;
  Tally tally = Tally::sum;
  Look look = Look::progress;
  std::optional<store::Currency> currency = {};  // set only if the player has to pay for the objective
  std::string_view inscription = {};             // a picture's name, without the language at the end
};

const TaskKind& taskKind(int id);

}
