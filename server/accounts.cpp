// Who plays here, and what the server knows better than the game.
#include <charconv>

#include "server/actions.h"
#include "server/cup.h"
#include "server/letters.h"
#include "server/parcels.h"
#include "server/polls.h"
#include "server/standing.h"
#include "server/wars.h"

namespace server {

const char* const ACCOUNT_TABLES = R"(
  CREATE TABLE IF NOT EXISTS players (
    id INTEGER PRIMARY KEY, registered INT, seen INT,
    secret TEXT, auth_number INT DEFAULT 0,  -- how he proves who he is, and the highest number that he has used
    launches INT DEFAULT 0, clock_faults INT DEFAULT 0,
    is_named INT DEFAULT 0,  -- he has chosen his name
    name TEXT, avatar INT, stars INT, battles INT, wins INT, max_hq INT, party INT,  -- as his game last said
    lang TEXT, country TEXT, model TEXT, version TEXT,
    device TEXT, advertising TEXT, deeplink TEXT, referer TEXT);
  CREATE INDEX IF NOT EXISTS players_by_name ON players (name COLLATE NOCASE, is_named, seen);
  CREATE INDEX IF NOT EXISTS players_seen ON players (seen);
  CREATE TABLE IF NOT EXISTS reminders (player INT, due INT, text TEXT);
  CREATE TABLE IF NOT EXISTS told (player INT, setting TEXT, value INT, PRIMARY KEY (player, setting)) WITHOUT ROWID;
)";

namespace {

bool hasChosenName(World& world, std::int64_t player) { return world.told(player, "lock_username") == 1; }

}

std::optional<std::string> secretOf(World& world, std::int64_t player) {
  std::optional<std::string> secret;
  world.each(
      "SELECT secret FROM players WHERE id = ?",
      [&](const store::Statement& row) { secret.emplace(row.text(0)); }, player);
  return secret;
}

std::string giveSecret(World& world, std::int64_t player) {
  std::string secret = secretOf(world, player).value_or("");
  if (!secret.empty()) return secret;
  secret = net::newKey();
  world.run("UPDATE players SET secret = ? WHERE id = ?", secret, player);
  return secret;
}

std::int64_t findByName(World& world, std::string_view name, std::int64_t besides) {
  return world.number(
      "SELECT id FROM players WHERE name = ? COLLATE NOCASE AND id <> ? ORDER BY is_named DESC, seen DESC "
      "LIMIT 1",
      name, besides);
}

void meet(World& world, const Request& request) {
  world.run("UPDATE players SET seen = ?, auth_number = max(auth_number, ?) WHERE id = ?", world.now(),
            request.signature, request.player);
  if (request.fields.contains(net::PARCELS)) haveArrived(world, request);
  if (!request.fields.contains("username")) return;  // a short request
  // Until its next refresh his game doesn't know the name that he has been given here.
  world.run(
      "UPDATE players SET name = iif(?, name, ?), avatar = ?, stars = ?, battles = ?, wins = ?, max_hq = ?, "
      "party = ?, lang = ?, country = ?, model = ?, version = ? WHERE id = ?",
      hasChosenName(world, request.player), plainText(request.text("username"), 60), request.number("avatar"),
      request.number("stars_legacy"), request.number("battles"), request.number("wins"),
      request.number("max_hq"), request.number("game_party"), request.text("lang").substr(0, 8),
      request.text("country").substr(0, 8), request.text("model").substr(0, 100),
      request.text("version").substr(0, 20), request.player);
}

json registerUser(World& world, const Request& request) {
  constexpr int MOST = 100, HOUR = 3600;
  if (!request.isNear() && !world.pace.allows("register " + request.address, MOST, HOUR, world.now()))
    return refused("too many new players");
  const std::int64_t id = std::max(
      FIRST_PLAYER, world.number("SELECT coalesce(max(id), 0) + 1 FROM players WHERE id < ?", LAST_PLAYER));
  world.run("INSERT INTO players (id, registered) VALUES (?, ?)", id, world.now());
  meet(world, {request.action, id, request.fields});
  return {{"id", id}, {"secret", giveSecret(world, id)}, {"registered", 1}};
}

json launch(World& world, const Request& request) {
  world.run("UPDATE players SET launches = launches + 1 WHERE id = ?", request.player);
  return nullptr;
}

json getMyData(World& world, const Request& request) {
  constexpr std::int64_t FIRST_MONUMENT = 15, MONUMENTS = 10;  // of the dictionary's buildings
  const std::int64_t now = world.now();
  const Standing standing = standingOf(world, request.player);
  const std::int64_t today = winsOf(world, request.player, Period::day);
  const std::vector<std::int64_t> top = winsOfTop(world);
  json answer{{"server_time", now},
              // seconds from now
              {"top_bonus_last", world.told(request.player, "top_bonus_last") - now},
              {"is_password_set", world.number("SELECT 1 FROM passwords WHERE player = ?", request.player)},
              {"allow_load", 1},
              {"lock_username", 0},
              {"online_battles", standing.battles()},
              {"online_wins", standing.wins},
              {"online_loses", standing.loses},
              {"online_wins_in_row", standing.winsInRow},
              {"online_loses_in_row", standing.losesInRow},
              {"last_rating", placeOf(world, winsOf(world, request.player, Period::total), Period::total)},
              {"today_wins", today},
              {"top_wins", today},
              {"top_position", placeOf(world, today, Period::day)},
              // pieces of it are found after a hunt: each day another one
              {"zevo_building", FIRST_MONUMENT + now / DAY % MONUMENTS}};
  for (std::size_t i = 0; i < top.size(); ++i)
    answer["top_" + std::to_string(TOP_PLACES[i]) + "_wins"] = top[i];
  tellWars(world, request.player, answer);
  tellCup(world, request.player, answer);
  answer["new_poll"] = int(openPoll(world, request.player) > 0);
  if (secretOf(world, request.player) == "") answer["secret"] = giveSecret(world, request.player);
  world.each(
      "SELECT setting, value FROM told WHERE player = ? AND setting <> 'top_bonus_last'",
      [&](const store::Statement& row) { answer[std::string(row.text(0))] = row.integer(1); },
      request.player);
  if (hasChosenName(world, request.player))
    world.each(
        "SELECT name FROM players WHERE id = ?",
        [&](const store::Statement& row) { answer["name"] = row.text(0); }, request.player);
  // What was given and never arrived may be fetched again.
  if (const auto bonus = owed(world, request.player, DAILY_BONUS)) {
    answer["daily_bonus_last"] = 0;
    answer["daily_bonus_count"] = (*bonus)["daily_bonus_count"].get<std::int64_t>() - 1;
  }
  if (owed(world, request.player, TOP_BONUS)) answer["top_bonus_last"] = -now;
  return answer;
}

// Nobody moderates here: a good name is given at once.
json renameRequest(World& world, const Request& request) {
  enum { given = 1, taken = -1, notAllowed = 0 };
  const std::string_view name = request.text("new_name");
  if (!isGoodName(name)) return {{"result", int(notAllowed)}};
  if (!world.isOwn &&
      world.number("SELECT 1 FROM players WHERE name = ? COLLATE NOCASE AND id <> ?", name, request.player))
    return {{"result", int(taken)}};
  world.run("UPDATE players SET name = ?, is_named = 1 WHERE id = ?", name, request.player);
  world.tell(request.player, "lock_username", 1);
  return {{"result", int(given)}};
}

json setReferer(World& world, const Request& request) {
  world.run("UPDATE players SET referer = ? WHERE id = ?", request.text("referer").substr(0, 1000),
            request.player);
  return nullptr;
}

json setAdID(World& world, const Request& request) {
  world.run("UPDATE players SET device = ?, advertising = ?, deeplink = ? WHERE id = ?",
            request.text("did").substr(0, 100), request.text("adid").substr(0, 100),
            request.text("deeplink").substr(0, 1000), request.player);
  return nullptr;
}

// Reminders to play. They are kept for whatever push service the server is given.
json clearReminders(World& world, const Request& request) {
  world.run("DELETE FROM reminders WHERE player = ?", request.player);
  return nullptr;
}

json planReminders(World& world, const Request& request) {
  constexpr int MOST = 50, LONGEST_TEXT = 500;
  std::string_view times = request.text(request.action == "addUserNotification" ? "timeVal" : "timeVals");
  while (!times.empty()) {
    std::int64_t seconds = 0;
    const auto [end, error] = std::from_chars(times.data(), times.data() + times.size(), seconds);
    times.remove_prefix(std::min(times.find(',', std::size_t(end - times.data())), times.size() - 1) + 1);
    if (error != std::errc() || seconds < 0 || seconds > 366 * 86'400) continue;
    if (world.number("SELECT count(*) FROM reminders WHERE player = ?", request.player) >= MOST) break;
    world.run("INSERT INTO reminders VALUES (?, ?, ?)", request.player, world.now() + seconds,
              request.text("notification").substr(0, LONGEST_TEXT));
  }
  return nullptr;
}

// His clock is days off. That is noted for whoever looks after the server; nobody is banned by a machine.
json iWantBan(World& world, const Request& request) {
  world.run("UPDATE players SET clock_faults = clock_faults + 1 WHERE id = ?", request.player);
  return nullptr;
}

}
