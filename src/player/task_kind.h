#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

#include "store/goods.h"

namespace player {

// What the game knows of a kind of objective of big quests beyond its row of `big_quests_targets`. A new
// kind needs that row, one here, and whoever reports it with Quests::updateGlobalMission.
struct TaskKind {
  enum : std::uint8_t {  // ids of those rows; saved games name them, too
    superTankWins = 1,
    onlineWins,
    clanWars,
    headquarters,  // of a level, like all buildings
    airfield,
    leadership,  // of the day's rating
    mission,
    coins,  // to be paid, like steel and soldiers
    steel,
    soldiers,
    baseArmyWins,
    winsInRow,
    laboratory,
    tankFactory,
    artilleryFactory,
    warehouse,
    vehicles,  // destroyed online, like infantry and artillery
    infantry,
    artillery
  };
  enum class Tally : std::uint8_t {  // what counts of the values reported
    sum,
    maximum,
    last,
    wars  // their number: each value is the id of a war, reported again until the next one
  };
  enum class Look : std::uint8_t {
    progress,      // how much of how much
    goal,          // only what is to be reached
    goalOnPicture  // and its number is written on the picture
  };

  int id = 0;
  Tally tally = Tally::sum;
  Look look = Look::progress;
  std::optional<store::Currency> currency = {};  // that is paid for it
  std::string_view inscription = {};             // over its picture, one for each language
};

const TaskKind& taskKind(int id);

}
