// What matchmaking stores about an online battle.
#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "api/battles.h"
#include "server/database.h"

namespace server {

// The maps of online battles: files in server/static/orbek/maps/. The last one is at sea.
constexpr auto ONLINE_MAPS = std::to_array<std::string_view>(
    {"multiplayer_2_1", "multiplayer_2_2", "multiplayer_2_3", "multiplayer_2_8", "multiplayer_7_1"});
constexpr int SEA_MAP = int(ONLINE_MAPS.size()) - 1, LAND_MAPS = SEA_MAP;

// A row of the table `meetings`: an online battle. The row is added when the host starts to search for an
// opponent. matchmaking.cpp explains the columns.
struct Meeting {
  std::int64_t id = 0, made = 0, host = 0, guest = 0, target = 0, seed = 0;
  int map = 0, gameType = api::GetBattleData::Answer::zones, ready = 0;
  std::string key;
  // Values of `ready`: who has fetched the battle's record.
  enum Ready { HOST = 1, GUEST = 2, BOTH = HOST | GUEST };
};
std::optional<Meeting> findMeeting(ServerDatabase&, std::int64_t id);

using api::BattleKind;  // the column `kind` in the tables `battles` and `meetings`

// If a client's last FindOpponent is older, in seconds, the client has stopped searching.
constexpr std::int64_t LONGEST_SEARCH = 40;
static_assert(LONGEST_SEARCH > api::LONGEST_WAIT);

// Values of the column `result` in the table `battles`. Queries for open battles contain the number 0 itself,
// because SQLite uses the index battles_open only then.
enum class BattleResult { open = 0, won = 1, lost = 2, disputed = 3 };

}
