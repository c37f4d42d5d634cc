// What the server remembers: one SQLite file, and short ways to ask it.
#pragma once
#include <cstdint>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/format.h"
#include "net/protocol.h"
#include "server/rate_limiter.h"
#include "store/sqlite.h"

namespace server {

using core::DAY, core::HOUR;

// Players with lower ids have no limit to their warehouses.
constexpr std::int64_t FIRST_PLAYER = 7'124'151, LAST_PLAYER = std::int64_t(1) << 40;

// Short ways to ask a database. What was asked once is prepared for the next time.
class SqlConnection {
 public:
  explicit SqlConnection(store::Database database) : database(std::move(database)) {}

  // Values fill the "?" in their order. `row` reads with row.integer(0), row.text(1) ...
  template <class Row, class... Values>
  void each(std::string_view sql, Row&& row, const Values&... values) {
    store::Statement statement = take(sql);
    int place = 0;
    (bind(statement, place++, values), ...);
    while (statement.step()) row(statement);
    statement.reset();
    prepared.emplace(sql, std::move(statement));
  }
  template <class... Values>
  void run(std::string_view sql, const Values&... values) {
    each(sql, [](const store::Statement&) {}, values...);
  }
  template <class... Values>
  std::int64_t number(std::string_view sql, const Values&... values) {  // 0: no row
    std::int64_t number = 0;
    each(sql, [&](const store::Statement& row) { number = row.integer(0); }, values...);
    return number;
  }

  store::Database database;

 private:
  store::Statement take(std::string_view sql);  // out of others' way while it runs
  std::map<std::string, store::Statement, std::less<>> prepared;
  static void bind(store::Statement& statement, int place, std::integral auto value) {
    statement.bind(place, std::int64_t(value));
  }
  static void bind(store::Statement& statement, int place, std::string_view value) {
    statement.bind(place, value);
  }
};

class ServerDatabase : public SqlConnection {
 public:
  // An empty path: in memory. `dictionary`: the game's own. `log` hears if the file was damaged, and has
  // been mended; none: a server may have it open, and a damaged one stays as it is.
  ServerDatabase(
      const std::filesystem::path& file, std::function<std::int64_t()> clock,
      const std::filesystem::path& dictionaryFile = {},
      const std::function<void(const std::string&)>& log = [](const std::string&) {});

  const std::function<std::int64_t()> clock;  // the machine's
  std::int64_t now() const { return clock() + clockOffset; }
  std::int64_t clockOffset = 0;  // of that clock, while it is doubted (calendar.h)
  std::optional<SqlConnection>
      dictionary;                     // units, generals, tasks; only read. None: nobody told where they are
  bool isEmbedded = false;            // it serves one person, with all his editions
  std::int64_t admin = 0;             // the player who writes in the chat as its administrator; 0: nobody
  std::filesystem::path textsFolder;  // folder of the game's texts
  std::map<std::string, std::vector<std::string>, std::less<>> botPhrases;  // of commanders, by language
  std::int64_t nextDue = 0;  // when the next war or stage of the cup ends
  RateLimiter rateLimiter;
  std::map<std::int64_t, std::vector<std::int64_t>> recentNumbers;  // each player's last ones, in order
  struct CachedAnswer {
    std::string digest, text;  // of the request; the answer
  };
  std::map<std::int64_t, std::deque<CachedAnswer>> recentAnswers;  // what each player was told last
  // Runs what takes long and doesn't touch the books, while others may.
  std::function<void(const std::function<void()>&)> withoutLock = [](const auto& work) { work(); };

  // What the player's next refresh (getMyData) tells him: clan_id, premium_end, stars ...
  void setClientValue(std::int64_t player, std::string_view setting, std::int64_t value);
  std::int64_t clientValue(std::int64_t player, std::string_view setting);
};

// Goods that wait for a player until his game asks. For whoever runs the server: the answer says what is
// wrong with them; empty: they wait.
std::string addGift(ServerDatabase&, std::int64_t player, std::int64_t building, std::int64_t parts,
                    std::string_view text);
// `parcel` may hold badges, balance, steel, soldiers, horns, units, units_multiplier, gadgets, mission_packs,
// railway, general_id, general_hours.
std::string addDelivery(ServerDatabase&, std::int64_t player, const nlohmann::json& parcel);

// A code for players to type in. Its target and prize are rows of the dictionary; `time`: s it is good for.
struct PromoCode {
  std::int64_t target = 0, prize = 0, number = 0, time = 0;
};
std::string addPromo(ServerDatabase&, std::string_view prefix, const PromoCode&);

}
