// What matchmaking stores about an online battle.
#pragma once
#include <optional>
#include <string>

#include "api/battles.h"
#include "server/database.h"

namespace server {

// A row of the table `meetings`: an online battle. The row is added when the host starts to search for an
// opponent. matchmaking.cpp explains the columns.
struct Meeting {
  std::int64_t id = 0, made = 0, kind = 0, host = 0, guest = 0, target = 0, seed = 0;
  int map = 0, gameType = api::GetBattleData::Answer::zones, ready = 0;
  std::string key;
};
std::optional<Meeting> findMeeting(ServerDatabase&, std::int64_t id);

// Values of the column `result` in the table `battles`.
enum BattleResult { OPEN = 0, WON = 1, LOST = 2, DISPUTED = 3 };

}
