// Presents from player to player.
#include <algorithm>

#include "api/goods.h"
#include "core/tuning.h"
#include "server/accounts.h"
#include "server/backups.h"
#include "server/parcels.h"

namespace server {

// `sender` and `stars` are copied when the present is sent, so later changes to the sender don't
// alter it. getPresent sets is_taken, and checkPresents deletes the row once its parcel is gone.
constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS presents (
    id INTEGER PRIMARY KEY, player INT, sender TEXT, stars INT, gadget INT, unit INT, general INT,
    is_taken INT DEFAULT 0);  -- deleted after its arrival
  CREATE INDEX IF NOT EXISTS presents_of_player ON presents (player);
)";

namespace {

// The order of `parts` must match that of tuning.gifts, as each part is looked up in the list at
// its own position. One part that isn't listed refuses the whole present.
bool isOffered(const api::PresentGoods& goods) {  // whether players can choose these goods for a present
  static const core::Tuning tuning;
  const int parts[] = {goods.gadget, goods.unit, goods.general};
  for (std::size_t i = 0; i < std::size(parts); ++i)
    if (std::ranges::find(tuning.gifts[i].ids, parts[i]) == tuning.gifts[i].ids.end()) return false;
  return true;
}

api::Result<api::SendPresent> sendPresent(ServerDatabase& db, std::int64_t player,
                                          const api::SendPresent& present) {
  constexpr int MOST_PER_DAY = 20;
  const std::int64_t target = findByName(db, present.target, player);
  if (!target || !isOffered(present.goods)) return api::SendPresent::Answer();
  // Asked last, so a request with an unknown receiver or goods that aren't offered never reaches
  // the limiter.
  if (!db.rateLimiter.allows("gifts of " + std::to_string(player), MOST_PER_DAY, DAY, db.now()))
    return api::Refused{"too many gifts"};
  // The first parameter is the receiver. The last is the sender, whose row supplies the name and
  // stars.
  db.run(
      R"(INSERT INTO presents (player, sender, stars, gadget, unit, general)
           SELECT ?, name, stars, ?, ?, ? FROM players WHERE id = ?)",
      target, present.goods.gadget, present.goods.unit, present.goods.general, player);
  return api::SendPresent::Answer{{1}, present.target};
}

api::Result<api::CheckPresents> checkPresents(ServerDatabase& db, const Request& request,
                                              const api::CheckPresents&) {
  const std::int64_t player = request.player;
  // A taken present must outlive its parcel. SQLite may reuse the id of a deleted row in this
  // table, and a new present with that id could otherwise be confused with the old parcel.
  db.run(
      R"(DELETE FROM presents WHERE player = ? AND is_taken = 1 AND NOT EXISTS (SELECT 1 FROM parcels p
           WHERE p.player = presents.player AND p.kind = ? AND p.about = presents.id))",
      player, PRESENT);
  api::CheckPresents::Answer presents;
  // Taken presents are listed too while their parcel is pending, so a client that missed the
  // answer can ask again. Of 25 presents, the 5 newest wait until older ones are deleted.
  db.each(
      "SELECT id, gadget, unit, general, sender, stars FROM presents WHERE player = ? ORDER BY id LIMIT 20",
      [&](const store::Statement& row) {
        presents.push_back({row.integer(0),
                            {int(row.integer(1)), int(row.integer(2)), int(row.integer(3))},
                            {std::string(row.text(4)), int(row.integer(5))}});
      },
      player);
  // Only the list is emptied. The rows remain, so a later check can still show the presents.
  if (!presents.empty() && hasNewerBackup(db, request)) presents.clear();
  return presents;
}

api::Result<api::GetPresent> getPresent(ServerDatabase& db, std::int64_t player,
                                        const api::GetPresent& request) {
  // Somebody else's present, an unknown id and a present already taken all give 0, which creates
  // no parcel.
  if (!db.number("SELECT 1 FROM presents WHERE id = ? AND player = ? AND is_taken = 0", request.present,
                 player))
    return api::YesNo{0};
  db.run("UPDATE presents SET is_taken = 1 WHERE id = ?", request.present);
  return api::YesNo{1};
}

}

static void addActions(Actions& actions) {
  // A repeated request must not send a second present: the player has paid for only one.
  actions.addWithGoods<api::SendPresent>(SENT, sendPresent);
  actions.add<api::CheckPresents>(checkPresents);
  // checkPresents finds the parcel by PRESENT and the present's id. With another kind or number
  // here, it would delete taken presents too early.
  actions.addWithGoods<api::GetPresent>(PRESENT, &api::GetPresent::present, getPresent);
}
const Feature PRESENTS{SCHEMA, addActions};

}
