// Goods that wait for a player until his game asks for them.
#include <algorithm>

#include "api/goods.h"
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

namespace {

api::Result<api::CheckGifts> checkGifts(World& world, std::int64_t player, const api::CheckGifts&) {
  auto gift = owed(world, player, GIFT);
  std::int64_t id = 0;
  if (!gift)
    world.each(
        "SELECT id, building_id, parts, text FROM gifts WHERE player = ? ORDER BY id LIMIT 1",
        [&](const store::Statement& row) {
          id = row.integer(0);
          gift = {{"building_id", row.integer(1)}, {"parts", row.integer(2)}, {"text", row.text(3)}};
        },
        player);
  if (id) {
    world.run("DELETE FROM gifts WHERE id = ?", id);
    gift = handOver(world, player, GIFT, 0, std::move(*gift));
  }
  api::CheckGifts::Answer gifts;  // the game takes one at each start
  if (gift) api::read(*gift, gifts.emplace_back());
  return gifts;
}

// The reward for the day's first victory. The game knows the victories; here one is given a day.
std::int64_t untilDailyReward(World& world, std::int64_t player) {
  const std::int64_t taken = world.number("SELECT taken FROM daily_rewards WHERE player = ?", player);
  return std::clamp<std::int64_t>(taken + DAY - world.now(), 0, DAY);
}
api::Result<api::CheckDailyReward> checkDailyReward(World& world, std::int64_t player,
                                                    const api::CheckDailyReward&) {
  return {{owed(world, player, DAILY_REWARD) ? 0 : untilDailyReward(world, player)}};
}
api::Result<api::GetDailyReward> getDailyReward(World& world, std::int64_t player,
                                                const api::GetDailyReward&) {
  if (untilDailyReward(world, player) > 0) return api::Verdict{0};
  world.run("INSERT OR REPLACE INTO daily_rewards VALUES (?, ?)", player, world.now());
  return api::Verdict{1};
}

// Premium time follows on what is left of it. That it was paid for is the word of the game, which heard it
// from the store of its device.
api::Result<api::GetPremium> getPremium(World& world, std::int64_t player, const api::GetPremium& bought) {
  // On the server inside his game a developer may take it away again.
  if (bought.days > 3660 || bought.days < (world.isOwn ? -3660 : 1)) return api::Refused{"no such period"};
  const std::int64_t end = std::max(world.told(player, "premium_end"), world.now()) + bought.days * DAY;
  world.tell(player, "premium_end", end);
  return api::GetPremium::Answer{{1}, end};
}

api::Result<api::GetDailyBonus> getDailyBonus(World& world, std::int64_t player, const api::GetDailyBonus&) {
  if (world.now() - world.told(player, "daily_bonus_last") <= DAY) return api::GetDailyBonus::Answer{};
  const std::int64_t count = world.told(player, "daily_bonus_count") + 1;
  world.tell(player, "daily_bonus_count", count);
  world.tell(player, "daily_bonus_last", world.now());
  return api::GetDailyBonus::Answer{{1}, count, world.now()};
}

// For those who stand in the day's top list.
api::Result<api::GetTopBonus> getTopBonus(World& world, std::int64_t player, const api::GetTopBonus&) {
  if (winsOf(world, player, Period::day) < winsOfTop(world).back() ||
      world.now() - world.told(player, "top_bonus_last") < DAY)
    return api::GetTopBonus::Answer{};
  world.tell(player, "top_bonus_last", world.now());
  return api::GetTopBonus::Answer{{1}};
}

constexpr const char* AMOUNTS[] = {"badges", "balance", "steel", "soldiers", "horns"};

}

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

void addGoods(Actions& actions) {
  actions.add<api::CheckGifts>(checkGifts);
  actions.add<api::CheckDailyReward>(checkDailyReward);
  actions.give<api::GetPremium>(PREMIUM, &api::GetPremium::days, getPremium);
  actions.give<api::GetDailyReward>(DAILY_REWARD, getDailyReward);
  actions.give<api::GetDailyBonus>(DAILY_BONUS, getDailyBonus);
  actions.give<api::GetTopBonus>(TOP_BONUS, getTopBonus);
}

}
