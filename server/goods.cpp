// Goods that wait for a player until his game asks for them.
#include <algorithm>

#include "server/parcels.h"
#include "server/standing.h"

namespace server {

const char* const GOODS_TABLES = R"(
  CREATE TABLE IF NOT EXISTS gifts (id INTEGER PRIMARY KEY, player INT, building_id INT, parts INT, text TEXT);
  CREATE TABLE IF NOT EXISTS deliveries (id INTEGER PRIMARY KEY, player INT, parcel TEXT);
  CREATE TABLE IF NOT EXISTS daily_rewards (player INTEGER PRIMARY KEY, taken INT);
)";

void addGift(World& world, std::int64_t player, int building, int parts, std::string_view text) {
  world.run("INSERT INTO gifts (player, building_id, parts, text) VALUES (?, ?, ?, ?)", player, building,
            parts, text);
}

json checkGifts(World& world, const Request& request) {
  json gifts = json::array();  // the game takes one at each start
  if (const auto again = owed(world, request.player, GIFT)) {
    gifts.push_back(*again);
    return gifts;
  }
  std::int64_t id = 0;
  json gift;
  world.each(
      "SELECT id, building_id, parts, text FROM gifts WHERE player = ? ORDER BY id LIMIT 1",
      [&](const store::Statement& row) {
        id = row.integer(0);
        gift = {{"building_id", row.integer(1)}, {"parts", row.integer(2)}, {"text", row.text(3)}};
      },
      request.player);
  if (!id) return gifts;
  world.run("DELETE FROM gifts WHERE id = ?", id);
  gifts.push_back(handOver(world, request.player, GIFT, 0, std::move(gift)));
  return gifts;
}

// The reward for the day's first victory. The game knows the victories; here one is given a day.
json checkDailyReward(World& world, const Request& request) {
  if (owed(world, request.player, DAILY_REWARD)) return {{"time_left", 0}};
  const std::int64_t taken = world.number("SELECT taken FROM daily_rewards WHERE player = ?", request.player);
  return {{"time_left", std::clamp<std::int64_t>(taken + DAY - world.now(), 0, DAY)}};
}

json getDailyReward(World& world, const Request& request) {
  if (auto again = owed(world, request.player, DAILY_REWARD)) return *again;
  if (checkDailyReward(world, request)["time_left"] > 0) return {{"result", 0}};
  world.run("INSERT OR REPLACE INTO daily_rewards VALUES (?, ?)", request.player, world.now());
  return handOver(world, request.player, DAILY_REWARD, 0, {{"result", 1}});
}

// Premium time follows on what is left of it. That it was paid for is the word of the game, which heard it
// from the store of its device.
json getPremium(World& world, const Request& request) {
  const std::int64_t days = request.number("days");
  if (days < 1 || days > 3660) return refused("no such period");
  const std::int64_t end = std::max(world.told(request.player, "premium_end"), world.now()) + days * DAY;
  world.tell(request.player, "premium_end", end);
  return {{"result", 1}, {"premium_end", end}};
}

json getDailyBonus(World& world, const Request& request) {
  if (auto again = owed(world, request.player, DAILY_BONUS)) return *again;
  if (world.now() - world.told(request.player, "daily_bonus_last") <= DAY) return {{"result", 0}};
  const std::int64_t count = world.told(request.player, "daily_bonus_count") + 1;
  world.tell(request.player, "daily_bonus_count", count);
  world.tell(request.player, "daily_bonus_last", world.now());
  return handOver(world, request.player, DAILY_BONUS, 0,
                  {{"result", 1}, {"daily_bonus_count", count}, {"daily_bonus_last", world.now()}});
}

// For those who stand in the day's top list.
json getTopBonus(World& world, const Request& request) {
  if (auto again = owed(world, request.player, TOP_BONUS)) return *again;
  if (winsOf(world, request.player, Period::day) < winsOfTop(world).back() ||
      world.now() - world.told(request.player, "top_bonus_last") < DAY)
    return {{"result", 0}};
  world.tell(request.player, "top_bonus_last", world.now());
  return handOver(world, request.player, TOP_BONUS, 0, {{"result", 1}, {"top_bonus_last", 0}});  // s from now
}

constexpr const char* AMOUNTS[] = {"badges", "balance", "steel", "soldiers", "horns"};

bool addDelivery(World& world, std::int64_t player, const json& parcel) {
  if (!parcel.is_object()) return false;
  for (const auto& [name, value] : parcel.items())
    if (!value.is_number_integer() && !(value.is_array() && std::ranges::all_of(value, [](const json& id) {
                                          return id.is_number_integer();
                                        })))
      return false;
  json whole{{"badges", 0},           {"balance", 0},    {"steel", 0},
             {"soldiers", 0},         {"horns", 0},      {"units", json::array()},
             {"units_multiplier", 1}, {"general_id", 0}, {"general_hours", 0}};
  whole.update(parcel);
  world.run("INSERT INTO deliveries (player, parcel) VALUES (?, ?)", player, whole.dump());
  return true;
}

json nextDelivery(World& world, const Request& request, std::string_view key) {
  auto parcel = owed(world, request.player, DELIVERY);
  if (!parcel) {
    std::int64_t id = 0;
    world.each(
        "SELECT id, parcel FROM deliveries WHERE player = ? ORDER BY id LIMIT 1",
        [&](const store::Statement& row) {
          id = row.integer(0);
          parcel = json::parse(row.text(1));
        },
        request.player);
    if (!parcel) return json::array();
    world.run("DELETE FROM deliveries WHERE id = ?", id);
    parcel = handOver(world, request.player, DELIVERY, 0, std::move(*parcel));
  }
  std::string amounts;
  for (const char* name : AMOUNTS) amounts += (*parcel)[name].dump();
  amounts += ' ' + (*parcel)["parcel"].dump();
  (*parcel)["hash"] =
      net::deliveryHash(key, amounts, {request.player, request.number("gc"), request.number("gp")});
  return *parcel;
}

}
