// What players send one another, and codes that bring a prize.
#include <algorithm>

#include "core/tuning.h"
#include "server/parcels.h"

namespace server {

const char* const PRESENT_TABLES = R"(
  CREATE TABLE IF NOT EXISTS presents (
    id INTEGER PRIMARY KEY, player INT, sender TEXT, stars INT, gadget INT, unit INT, general INT,
    is_taken INT DEFAULT 0);  -- it goes when it has arrived
  CREATE INDEX IF NOT EXISTS presents_of_player ON presents (player);
  CREATE TABLE IF NOT EXISTS promo (
    code TEXT PRIMARY KEY, status INT DEFAULT 1, holder INT DEFAULT 0,  -- holder: who has activated it
    target INT, prize INT, number INT, made INT, time INT) WITHOUT ROWID;
)";

// --- presents

constexpr const char* PARTS[] = {"gadget_id", "unit_id", "general_id"};

json sendPresent(World& world, const Request& request) {
  constexpr int MOST = 20;
  const auto ids = net::parseJson(request.text("present_data"), 1000);
  const std::int64_t target = findByName(world, request.text("target_name"), request.player);
  if (!target || !ids || !ids->is_object()) return {{"result", 0}};
  const auto id = [&](const char* name) {
    const auto found = ids->find(name);
    return found != ids->end() && found->is_number_integer() ? found->get<std::int64_t>() : 0;
  };
  static const core::Tuning tuning;
  for (std::size_t i = 0; i < std::size(PARTS); ++i)  // only what the shop sells as a gift
    if (std::ranges::find(tuning.gifts[i].ids, id(PARTS[i])) == tuning.gifts[i].ids.end())
      return {{"result", 0}};
  if (!world.pace.allows("gifts of " + std::to_string(request.player), MOST, DAY, world.now()))
    return refused("too many gifts");
  world.run(
      "INSERT INTO presents (player, sender, stars, gadget, unit, general) "
      "SELECT ?, name, stars, ?, ?, ? FROM players WHERE id = ?",
      target, id(PARTS[0]), id(PARTS[1]), id(PARTS[2]), request.player);
  return {{"result", 1}};
}

json checkPresents(World& world, const Request& request) {
  world.run(
      "DELETE FROM presents WHERE player = ? AND is_taken = 1 AND NOT EXISTS "
      "(SELECT 1 FROM parcels p WHERE p.player = presents.player AND p.kind = ? AND p.about = presents.id)",
      request.player, PRESENT);
  json list = json::array();
  world.each(
      "SELECT id, gadget, unit, general, sender, stars FROM presents WHERE player = ? ORDER BY id LIMIT 20",
      [&](const store::Statement& row) {
        list.push_back({{"id", row.integer(0)},
                        {"gadget_id", row.integer(1)},
                        {"unit_id", row.integer(2)},
                        {"general_id", row.integer(3)},
                        {"sender_info", {{"name", row.text(4)}, {"stars", row.integer(5)}}}});
      },
      request.player);
  return list;
}

json getPresent(World& world, const Request& request) {
  const std::int64_t id = request.number("present_id");
  if (auto again = owed(world, request.player, PRESENT, id)) return *again;
  if (!world.number("SELECT 1 FROM presents WHERE id = ? AND player = ? AND is_taken = 0", id,
                    request.player))
    return {{"result", 0}};
  world.run("UPDATE presents SET is_taken = 1 WHERE id = ?", id);
  return handOver(world, request.player, PRESENT, id, {{"result", 1}});
}

// --- codes

std::string addPromo(World& world, std::string_view prefix, const PromoCode& code) {
  std::string number(prefix);
  for (const char digit :
       net::newKey().substr(0, 8))  // typed on phones: capitals, and no letter that looks like a digit
    number += digit >= 'a' && digit <= 'f' ? char(digit - 'a' + 'A') : digit;
  world.run("INSERT INTO promo (code, target, prize, number, made, time) VALUES (?, ?, ?, ?, ?, ?)", number,
            code.target, code.prize, code.number, world.now(), code.time);
  return number;
}

json genPromo(World& world, const Request& request) {
  constexpr std::int64_t LONGEST = 366 * 86'400, MOST = 30;  // what a game asks for by itself
  const std::string_view prefix = request.text("prefix");
  const PromoCode code{request.number("target_id"), request.number("prize_id"),
                       request.number("prize_number"), request.number("time")};
  const bool isPlain = std::ranges::all_of(prefix, [](char c) { return c >= 'A' && c <= 'Z'; });
  if (prefix.size() > 5 || !isPlain || code.target < 1 || code.prize < 1 || code.number < 1 ||
      code.number > MOST || code.time < 0 || code.time > LONGEST)
    return refused("no such code");
  return {{"code", addPromo(world, prefix, code)}, {"activation_date", world.now()}};
}

json checkPromo(World& world, const Request& request) {
  json answer{{"is_valid", 0}};
  world.each(
      "SELECT status, holder, target, prize, number, made, time FROM promo WHERE code = ?",
      [&](const store::Statement& row) {
        // A holder whose game never heard that the code is active may activate it once more.
        const bool isNew = row.integer(0) == 1 || (row.integer(0) == 2 && row.integer(1) == request.player);
        answer = {{"is_valid", 1},
                  {"status", isNew ? 1 : row.integer(0)},
                  {"target_id", row.integer(2)},
                  {"prize_id", row.integer(3)},
                  {"prize_count", row.integer(4)},
                  {"activation_date", row.integer(5)},
                  {"date_to", row.integer(5) + row.integer(6)}};
      },
      request.text("code"));
  return answer;
}

// 2: it becomes his who asks. 3: he takes the prize; again, if the answer was lost on its way.
json updatePromo(World& world, const Request& request) {
  const std::int64_t status = request.number("status");
  if (status != 2 && status != 3) return refused("no such status");
  const std::string_view code = request.text("code");
  const bool isValid = world.number(
      "SELECT 1 FROM promo WHERE code = ? AND ((status = 1 AND ? = 2) OR (holder = ? AND status <= ?))", code,
      status, request.player, status);
  if (isValid)
    world.run("UPDATE promo SET status = ?, holder = ? WHERE code = ?", status, request.player, code);
  return {{"is_valid", int(isValid)}};
}

}
