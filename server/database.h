// The server's database, and values in memory that all requests share. The mutex in server.cpp lets only one
// request at a time use them.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/format.h"
#include "net/protocol.h"
#include "server/bot_phrases.h"
#include "server/rate_limiter.h"
#include "server/replay_guard.h"
#include "store/sqlite.h"

namespace server {

using core::DAY, core::HOUR;

// Ids of players. Older games let players with lower ids keep any number of units.
constexpr std::int64_t FIRST_PLAYER = 7'124'151, LAST_PLAYER = std::int64_t(1) << 40;

// An SQLite connection with a cache of prepared statements.
class SqlConnection {
 public:
  explicit SqlConnection(store::Database database) : database(std::move(database)) {}

  // Calls `row` for each row of the result. The first value replaces the first "?", or each "?1", and so on.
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
  // Returns the first column of the last row, or 0 if there is no row.
  template <class... Values>
  std::int64_t number(std::string_view sql, const Values&... values) {
    std::int64_t number = 0;
    each(sql, [&](const store::Statement& row) { number = row.integer(0); }, values...);
    return number;
  }

  store::Database database;

 private:
  // Removes the statement from the cache, so that the callback for its rows can run the same SQL.
  store::Statement take(std::string_view sql);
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
  // An empty `file` means a database in memory. If `file` is damaged, its last copy takes its place, and `log` gets
  // a message. Without a copy, or if `log` is null, the constructor throws. (In the game, where no operator could
  // help, the server starts without a copy, too.)
  ServerDatabase(
      const std::filesystem::path& file, std::function<std::int64_t()> now,
      const std::filesystem::path& dictionaryFile = {},
      const std::function<void(const std::string&)>& log = [](const std::string&) {},
      bool isEmbedded = false);

  const std::function<std::int64_t()> now;  // seconds since 1970
  SqlConnection dictionary;                 // the game's tables, such as units
  // The server inside the game. It serves one person, who has a player id for each edition. Bots stand in for
  // everybody else.
  bool isEmbedded;
  std::int64_t admin = 0;  // this player writes in the chat as administrator; 0: nobody
  BotPhrases botPhrases;
  // The first request after this time checks whether a war or a stage of the cup has ended.
  std::int64_t nextDue = 0;
  RateLimiter rateLimiter;
  ReplayGuard replayGuard;
  // Runs slow work that doesn't use the database. Other requests can run meanwhile.
  std::function<void(const std::function<void()>&)> withoutLock = [](const auto& work) { work(); };

  // Stored numbers of a player, such as premium_end. getMyData sends most of them to the client.
  void setClientValue(std::int64_t player, std::string_view setting, std::int64_t value);
  std::int64_t clientValue(std::int64_t player, std::string_view setting);
};

}
