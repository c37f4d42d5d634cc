#include "server/promo_codes.h"

#include <algorithm>

#include "server/actions.h"
#include "store/dict_shop.h"

namespace server {

constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS promo (
    code TEXT PRIMARY KEY, status INT DEFAULT 1, holder INT DEFAULT 0,  -- holder: the player who activated it
    target INT, prize INT, number INT, made INT, time INT) WITHOUT ROWID;
)";

namespace {

api::GenPromo::Answer storePromo(ServerDatabase& db, const api::GenPromo& promo) {
  std::string code = promo.prefix;
  // The game changes a typed code to capitals, so the code must have no small letters.
  for (const char digit : net::newKey().substr(0, 8))
    code += digit >= 'a' && digit <= 'f' ? char(digit - 'a' + 'A') : digit;
  db.run("INSERT INTO promo (code, target, prize, number, made, time) VALUES (?, ?, ?, ?, ?, ?)", code,
         promo.target, promo.prize, promo.amount, db.now(), promo.time);
  return {code, db.now()};
}

api::Result<api::GenPromo> makePromo(ServerDatabase& db, std::int64_t player, const api::GenPromo& request) {
  // Limits for codes that clients request, not for the operator's codes.
  constexpr std::int64_t LONGEST_TIME = 366 * DAY, MOST_PRIZES = 30, MOST_PER_DAY = 10;
  const bool isPlain = std::ranges::all_of(request.prefix, [](char c) { return c >= 'A' && c <= 'Z'; });
  if (request.prefix.size() > 5 || !isPlain || request.target < 1 || request.prize < 1 ||
      request.amount < 1 || request.amount > MOST_PRIZES || request.time < 0 || request.time > LONGEST_TIME ||
      !db.rateLimiter.allows("codes of " + std::to_string(player), MOST_PER_DAY, DAY, db.now()))
    return api::Refused{"no such code"};
  return storePromo(db, request);
}

api::Result<api::CheckPromo> checkPromo(ServerDatabase& db, std::int64_t player,
                                        const api::CheckPromo& request) {
  api::CheckPromo::Answer answer;
  db.each(
      "SELECT status, holder, target, prize, number, made, time FROM promo WHERE code = ?",
      [&](const store::Statement& row) {
        int status = int(row.integer(0));
        // The player who activated the code may do so again, because the first answer may have been lost.
        if (status == api::UpdatePromo::active && row.integer(1) == player) status = api::UpdatePromo::fresh;
        answer = {.exists = true,
                  .status = status,
                  .target = int(row.integer(2)),
                  .prize = int(row.integer(3)),
                  .amount = int(row.integer(4)),
                  .date = row.integer(5),
                  .end = row.integer(5) + row.integer(6)};
      },
      request.code);
  return answer;
}

// Activates the code for the player, or closes the code when the player takes the prize. The player may send
// the same request again, because the first answer may have been lost. A fresh code can be closed, too: the server
// may have gone on with an older copy of its database, which doesn't know that the code is active.
api::Result<api::UpdatePromo> updatePromo(ServerDatabase& db, std::int64_t player,
                                          const api::UpdatePromo& request) {
  api::UpdatePromo::Answer answer;
  db.each(
      "SELECT status, holder FROM promo WHERE code = ?",
      [&](const store::Statement& row) {
        const std::int64_t status = row.integer(0), holder = row.integer(1);
        answer.isValid = status == request.fresh || (holder == player && status <= request.status);
      },
      request.code);
  if (answer.isValid)
    db.run("UPDATE promo SET status = ?, holder = ? WHERE code = ?", int(request.status), player,
           request.code);
  return answer;
}

}

api::Result<api::GenPromo> addPromo(ServerDatabase& db, std::int64_t prize, std::int64_t amount,
                                    std::int64_t days) {
  // Only prizes that need nothing but an amount: dict_id is a certain general or unit.
  const std::int64_t id =
      db.dictionary.number("SELECT id FROM promo_prize_type WHERE type = ? AND dict_id = 0", prize);
  const std::int64_t noCondition = db.dictionary.number("SELECT id FROM promo_targets WHERE type = ?",
                                                        int(store::dict::PromoTarget::none));
  const int most = prize == store::dict::PromoPrizeType::premiumDays ? api::GetPremium::MOST_DAYS
                                                                     : api::CheckPromo::MOST_PRIZES;
  if (!id) return api::Refused{"There is no prize " + std::to_string(prize)};
  if (amount < 1 || days < 1 || days > 36'500)
    return api::Refused{"A code is for at least one thing, and for 1 to 36500 days"};
  if (amount > most) return api::Refused{"A code is for at most " + std::to_string(most)};
  return storePromo(
      db, {.target = int(noCondition), .prize = int(id), .amount = int(amount), .time = days * DAY});
}

static void addActions(Actions& actions) {
  actions.add<api::GenPromo>(makePromo);
  actions.add<api::CheckPromo>(checkPromo);
  actions.add<api::UpdatePromo>(updatePromo);
}
const Feature PROMO_CODES{SCHEMA, addActions};

}
