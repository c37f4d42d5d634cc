/*
 * Gives players goods: building gifts and deliveries from the operator, premium time, and rewards
 * that come back after a pause. addGift() and addDelivery() check what the operator enters and
 * queue it as rows. checkGifts() and nextDelivery() answer a player's request with the parcel that
 * is still pending. Only when there is none do they turn the oldest row into a new parcel, so one
 * gift and one delivery are on their way at a time. The rewards have no queue: a stored time
 * decides whether a request is granted, and granting it moves that time.
 */
#include "server/goods.h"

#include <algorithm>

#include "api/goods.h"
#include "core/edition.h"
#include "player/records.h"
#include "server/backups.h"
#include "server/leaderboard.h"
#include "server/parcels.h"

namespace server {

// `premium_orders` is filled from `paid_goods` only when it is first created, so `paid_goods` must
// exist by then. A table made with AS SELECT gets no constraints, so the unique index is created
// separately. getPremium() needs it to recognize a repeated order.
constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS gifts (id INTEGER PRIMARY KEY, player INT, building_id INT, parts INT, text TEXT);
  CREATE TABLE IF NOT EXISTS deliveries (id INTEGER PRIMARY KEY, player INT, parcel TEXT);
  CREATE TABLE IF NOT EXISTS daily_rewards (player INTEGER PRIMARY KEY, taken INT);
  -- Paid premium time that was given. This includes the purchases that earlier versions of the server knew.
  CREATE TABLE IF NOT EXISTS premium_orders AS SELECT player, receipt AS name FROM paid_goods;
  CREATE UNIQUE INDEX IF NOT EXISTS premium_orders_once ON premium_orders (player, name);
)";

namespace {

// `id` stays 0 if a parcel is pending or no gift is queued. It thus marks a gift that is taken
// from the queue in this request.
api::Result<api::CheckGifts> checkGifts(ServerDatabase& db, const Request& request, const api::CheckGifts&) {
  const std::int64_t player = request.player;
  auto gift = pendingParcel(db, player, GIFT);
  std::int64_t id = 0;
  if (!gift)
    db.each(
        "SELECT id, building_id, parts, text FROM gifts WHERE player = ? ORDER BY id LIMIT 1",
        [&](const store::Statement& row) {
          id = row.integer(0);
          gift = {{"building_id", row.integer(1)}, {"parts", row.integer(2)}, {"text", row.text(3)}};
        },
        player);
  // Only a new gift is held back by a newer backup; the row stays queued for a later request. A
  // pending parcel is still answered.
  if (id && hasNewerBackup(db, request)) return api::CheckGifts::Answer();
  if (id) {
    // The row goes when its parcel is stored. Otherwise the same gift would be taken from the
    // queue again after the parcel has arrived.
    db.run("DELETE FROM gifts WHERE id = ?", id);
    gift = storeParcel(db, player, GIFT, 0, std::move(*gift));
  }
  api::CheckGifts::Answer gifts;  // at most one, because the client credits only the first gift of an answer
  if (gift) api::read(*gift, gifts.emplace_back());
  return gifts;
}

// Seconds until the player can get the next reward for the first victory of a day. The pause is 20 hours: a
// whole day would refuse players who come a little earlier than yesterday.
std::int64_t untilDailyReward(ServerDatabase& db, std::int64_t player) {
  // The multiplication must come first: 20 / 24 alone is 0 in integers.
  constexpr std::int64_t PAUSE = DAY * 20 / 24;
  const std::int64_t taken = db.number("SELECT taken FROM daily_rewards WHERE player = ?", player);
  // With a reward taken 50,000 seconds ago, 72,000 - 50,000 = 22,000 seconds are left. The upper
  // limit matters if `taken` lies in the future, after the clock was set back: nobody is told to
  // wait longer than one pause.
  return std::clamp<std::int64_t>(taken + PAUSE - db.now(), 0, PAUSE);
}
api::Result<api::CheckDailyReward> checkDailyReward(ServerDatabase& db, std::int64_t player,
                                                    const api::CheckDailyReward&) {
  // The pause starts when the reward is granted, so it is already running while the parcel is
  // pending. The 0 tells the client that it can still fetch that reward.
  return {{pendingParcel(db, player, DAILY_REWARD) ? 0 : untilDailyReward(db, player)}};
}
api::Result<api::GetDailyReward> getDailyReward(ServerDatabase& db, std::int64_t player,
                                                const api::GetDailyReward&) {
  if (untilDailyReward(db, player) > 0) return api::YesNo{0};
  db.run("INSERT OR REPLACE INTO daily_rewards (player, taken) VALUES (?, ?)", player, db.now());
  return api::YesNo{1};
}

// Adds days to the player's premium time. The client takes the payment; the server can't check it.
api::Result<api::GetPremium> getPremium(ServerDatabase& db, std::int64_t player,
                                        const api::GetPremium& request) {
  // A negative number shortens the premium time. Only the server inside the game allows that, for developers.
  if (request.days > request.MOST_DAYS || request.days < (db.isEmbedded ? -request.MOST_DAYS : 1))
    return api::Refused{"no such period"};
  const std::int64_t last = db.clientValue(player, "premium_end");
  if (!request.order.empty()) {
    db.run("INSERT OR IGNORE INTO premium_orders (player, name) VALUES (?, ?)", player, request.order);
    // changes() counts the rows of the INSERT just before, so no other statement may come between
    // them. 0 means that this order is known: the answer is yes with the present end, and no days
    // are added twice.
    if (!db.number("SELECT changes()")) return api::GetPremium::Answer{{1}, last};
  }
  constexpr int MOST_PER_DAY = 100;
  if (!db.rateLimiter.allows("premium time of " + std::to_string(player), MOST_PER_DAY, DAY, db.now()))
    return api::Refused{"too many purchases"};
  // Seven days bought with two days left end in nine days; if the premium time ran out long ago,
  // they count from now.
  const std::int64_t end = std::max(last, db.now()) + request.days * DAY;
  db.setClientValue(player, "premium_end", end);
  return api::GetPremium::Answer{{1}, end};
}

// The count goes up with each bonus and isn't reset here when the player misses days.
api::Result<api::GetDailyBonus> getDailyBonus(ServerDatabase& db, std::int64_t player,
                                              const api::GetDailyBonus&) {
  if (db.now() - db.clientValue(player, "daily_bonus_last") <= DAY) return api::GetDailyBonus::Answer{};
  const std::int64_t count = db.clientValue(player, "daily_bonus_count") + 1;
  db.setClientValue(player, "daily_bonus_count", count);
  db.setClientValue(player, "daily_bonus_last", db.now());
  return api::GetDailyBonus::Answer{{1}, count, db.now()};
}

// Grants the bonus for the day's best 200 players (winsForTopBonuses() in leaderboard.h), at most once in 24
// hours.
api::Result<api::GetTopBonus> getTopBonus(ServerDatabase& db, std::int64_t player, const api::GetTopBonus&) {
  // The last entry of the list is the limit, and as many wins as that are enough. The list must
  // not be empty.
  if (winsOf(db, player, Period::day) < winsForTopBonuses(db).back() ||
      db.now() - db.clientValue(player, "top_bonus_last") < DAY)
    return api::GetTopBonus::Answer{};
  db.setClientValue(player, "top_bonus_last", db.now());
  return api::GetTopBonus::Answer{{1}};
}

// nextDelivery() hashes the amounts in this order, so another order gives another hash. Each name
// must be a field of CONTENTS that isn't optional, so that each delivery has it.
constexpr const char* AMOUNTS[] = {"badges", "balance", "steel", "soldiers", "horns"};

// A field of the JSON with the goods that the operator sends to a player. Its value is a number or a list of
// ids.
struct Content {
  std::string_view name;
  // The limits are inclusive and apply to each id of a list. `usual` stands in for a number the
  // operator leaves out and isn't checked: `general_id` may be 0 that way, but not when written as
  // 0.
  std::int64_t lowest, highest, usual;
  const char* table = nullptr;  // each id must exist in this dictionary table
  // An optional field is missing from the delivery unless the operator names it; the others are
  // filled in.
  bool isList = false, isOptional = false;
};
// Fits in an int, which addDelivery() relies on when it converts ids.
constexpr std::int64_t HIGHEST = 1'000'000'000;
constexpr Content CONTENTS[] = {{"badges", -HIGHEST, HIGHEST, 0},
                                {"balance", -HIGHEST, HIGHEST, 0},
                                {"steel", -HIGHEST, HIGHEST, 0},
                                {"soldiers", -HIGHEST, HIGHEST, 0},
                                {"horns", -HIGHEST, HIGHEST, 0},
                                {"units", 1, HIGHEST, 0, "units", true},
                                {"units_multiplier", 1, 1000, 1},
                                {"gadgets", 1, HIGHEST, 0, "gadgets", true, true},
                                {"mission_packs", 1, HIGHEST, 0, "packs", true, true},
                                {"railway", 0, 1, 0, nullptr, false, true},
                                {"general_id", 1, HIGHEST, 0, "generals"},
                                {"general_hours", 0, 24 * 365 * 10, 0}};

// A table name can't be a bound parameter, so it becomes part of the SQL text. Pass only names
// fixed in the code, as the callers do.
bool isIn(ServerDatabase& db, const std::string& table, std::int64_t id) {
  return db.dictionary.number("SELECT count(*) FROM " + table + " WHERE id = ?", id) > 0;
}

const core::Edition& editionOf(ServerDatabase& db, std::int64_t player) {
  return core::edition(int(db.number("SELECT party FROM players WHERE id = ?", player)));
}

// The game would accept other goods, too, but the player could do nothing with them.
bool isOfUse(const core::Edition& edition, std::string_view table, int id) {
  if (table == "generals") return edition.hasGeneral(id);
  return table != "packs" || player::Records::isPackOffered(id, edition);
}

}

// Returns an empty string if the gift was queued, otherwise the problem as a text for the
// operator. The numbers are checked at full width before they are narrowed to int.
std::string addGift(ServerDatabase& db, std::int64_t player, std::int64_t building, std::int64_t parts,
                    std::string_view text) {
  constexpr std::int64_t MOST_PARTS = 1000;
  if (!isIn(db, "buildings", building)) return "There is no building " + std::to_string(building);
  // Buildings without a price are part of each base from the start.
  const core::Edition& edition = editionOf(db, player);
  if (!edition.hasBuilding(int(building)) ||
      !db.dictionary.number("SELECT price FROM buildings WHERE id = ?", building))
    return "This player can't use building " + std::to_string(building) + ". The player's headquarters is " +
           std::to_string(edition.hqId) + ", the tank factory " + std::to_string(edition.tankFactoryId);
  if (parts < 1 || parts > MOST_PARTS) return "A gift has 1 to 1000 parts";
  const api::CheckGifts::Gift gift{int(building), int(parts), std::string(text)};
  if (const std::string problem = api::problemIn(gift); !problem.empty()) return "The gift's " + problem;
  db.run("INSERT INTO gifts (player, building_id, parts, text) VALUES (?, ?, ?, ?)", player, building, parts,
         text);
  return "";
}

// Returns an empty string or the problem, like addGift(). Nothing is queued unless the whole
// delivery is right.
std::string addDelivery(ServerDatabase& db, std::int64_t player, const json& goods) {
  if (!goods.is_object() || goods.empty()) return "A delivery is written as {\"badges\": 5}";
  json whole;
  // {"badges": 5} becomes a delivery with 5 badges, 0 of the other amounts, an empty list of units
  // and a multiplier of 1.
  for (const Content& content : CONTENTS)
    if (!content.isOptional)
      whole[std::string(content.name)] = content.isList ? json::array() : json(content.usual);
  for (const auto& [name, value] : goods.items()) {
    const auto content = std::ranges::find(CONTENTS, name, &Content::name);
    if (content == std::end(CONTENTS)) return "A delivery holds no \"" + name + '"';
    if (content->isList != value.is_array())
      return '"' + name + (content->isList ? "\" is a list" : "\" is a number");
    if (std::vector<int> ids; content->isList)  // the client reads it in the same way
      if (const std::string problem = api::read(value, ids); !problem.empty())
        return '"' + name + "\" " + problem;
    // A single number is wrapped in a list, so that one loop checks both forms. The type is tested
    // first: 2.5 or a text is refused before it is compared with the limits.
    for (const json& number : content->isList ? value : json::array({value})) {
      if (!number.is_number_integer() || number < content->lowest || number > content->highest)
        return "\"" + name + "\" can't be " + number.dump();
      if (content->table && !isIn(db, content->table, number.get<std::int64_t>()))
        return "There is nothing with the number " + number.dump() + " among " + content->table;
      if (content->table && !isOfUse(editionOf(db, player), content->table, number.get<int>()))
        return "This player can't use number " + number.dump() + " of " + content->table;
    }
    whole[name] = value;
  }
  // Fields that were left out are 0 by now, so {"general_id": 7} alone is refused, while a
  // delivery without a general passes.
  if ((whole["general_id"] == 0) != (whole["general_hours"] == 0))
    return "A general needs \"general_id\" and \"general_hours\"";
  db.run("INSERT INTO deliveries (player, parcel) VALUES (?, ?)", player, whole.dump());
  return "";
}

// Returns an empty list if there is nothing to deliver now, otherwise an object with its hash.
json nextDelivery(ServerDatabase& db, const Request& request, std::string_view key) {
  auto parcel = pendingParcel(db, request.player, DELIVERY);
  if (!parcel) {
    std::int64_t id = 0;
    db.each(
        "SELECT id, parcel FROM deliveries WHERE player = ? ORDER BY id LIMIT 1",
        [&](const store::Statement& row) {
          id = row.integer(0);
          parcel = json::parse(row.text(1));
        },
        request.player);
    if (!parcel || hasNewerBackup(db, request)) return json::array();
    db.run("DELETE FROM deliveries WHERE id = ?", id);
    parcel = storeParcel(db, request.player, DELIVERY, 0, std::move(*parcel));
  }
  // The amounts follow each other without separators: 5 badges and nothing else give "50000", then
  // a space and the value of "parcel". That field isn't in CONTENTS; it must come with the stored
  // parcel.
  std::string amounts;
  for (const char* name : AMOUNTS) amounts += (*parcel)[name].dump();
  amounts += ' ' + (*parcel)["parcel"].dump();
  (*parcel)["hash"] =
      net::deliveryHash(key, amounts, {request.player, request.number("gc"), request.number("gp")});
  return *parcel;
}

// Moves times that lie in the future back to now. A `daily_bonus_last` one week ahead would block
// the bonus for eight days; afterwards it is one day. Times in the past stay as they are.
void correctBonusTimes(ServerDatabase& db, std::int64_t player) {
  db.run("UPDATE daily_rewards SET taken = ?1 WHERE player = ?2 AND taken > ?1", db.now(), player);
  for (const char* last : {"daily_bonus_last", "top_bonus_last"})
    db.run("UPDATE told SET value = ?1 WHERE player = ?2 AND setting = ?3 AND value > ?1", db.now(), player,
           last);
}

// checkGifts() stores its parcels itself, so it is added without goods. DAILY_REWARD must be the
// name that checkDailyReward() looks for.
static void addActions(Actions& actions) {
  actions.add<api::CheckGifts>(checkGifts);
  actions.add<api::CheckDailyReward>(checkDailyReward);
  actions.addWithGoods<api::GetPremium>(PREMIUM, &api::GetPremium::days, getPremium);
  actions.addWithGoods<api::GetDailyReward>(DAILY_REWARD, getDailyReward);
  actions.addWithGoods<api::GetDailyBonus>(DAILY_BONUS, getDailyBonus);
  actions.addWithGoods<api::GetTopBonus>(TOP_BONUS, getTopBonus);
}
const Feature GOODS{SCHEMA, addActions};

}
