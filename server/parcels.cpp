/*
 * Keeps answers that carry goods in a table until the client confirms them. The function that
 * wrapInParcel puts around an action looks for a pending parcel first; if there is none, it runs
 * the action and stores a successful answer. Once acknowledgeParcels has deleted the row, the same
 * request runs the action again.
 */
#include "server/parcels.h"

namespace server {

// AUTOINCREMENT makes SQLite remember the highest id in sqlite_sequence even after its row is
// deleted. With a new table at second 5000, storeParcel gives the ids 5000000 and then 5000001.
constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS parcels (
    id INTEGER PRIMARY KEY AUTOINCREMENT, player INT, kind TEXT, about INT, content TEXT);
  CREATE INDEX IF NOT EXISTS parcels_of_player ON parcels (player, kind, about);
)";

json storeParcel(ServerDatabase& db, std::int64_t player, std::string_view kind, std::int64_t about,
                 json content) {
  // The id is at least the current time in ms. So no id is given twice, even if the server continues from an
  // old copy of its database.
  db.run(
      R"(INSERT INTO parcels (id, player, kind, about, content) VALUES (
           max(?, coalesce((SELECT seq + 1 FROM sqlite_sequence WHERE name = 'parcels'), 1)), ?, ?, ?, ?))",
      db.now() * 1000, player, kind, about, content.dump());
  // The number is added after the insert, so the stored text lacks it. pendingParcel adds it from
  // the id column.
  content["parcel"] = db.number("SELECT last_insert_rowid()");
  return content;
}

std::optional<json> pendingParcel(ServerDatabase& db, std::int64_t player, std::string_view kind,
                                  std::int64_t about) {
  std::optional<json> parcel;
  db.each(
      "SELECT id, content FROM parcels WHERE player = ? AND kind = ? AND about = ? ORDER BY id LIMIT 1",
      [&](const store::Statement& row) {
        parcel = json::parse(row.text(1));
        (*parcel)["parcel"] = row.integer(0);
      },
      player, kind, about);
  return parcel;
}

void Actions::wrapInParcel(Action& action, std::string_view kind,
                           std::function<std::int64_t(const net::FormFields&)> about) {
  action.act = [act = std::move(action.act), kind, about = std::move(about)](ServerDatabase& db,
                                                                             const Request& request) -> json {
    // Orders of premium time are carried out only once, so they need no parcel.
    if (!request.text("order").empty()) return act(db, request);
    // Requests of one kind are told apart by this number: a pending parcel for quest 3 doesn't
    // hold up quest 4. An answer whose `result` isn't 1 gets no parcel, so the next request tries
    // the action anew.
    const std::int64_t what = about(request.fields);
    if (auto again = pendingParcel(db, request.player, kind, what)) return *again;
    json answer = act(db, request);
    if (answer.value("result", 0) != 1) return answer;
    return storeParcel(db, request.player, kind, what, std::move(answer));
  };
}

// A list of 51 numbers is ignored as a whole, and its parcels stay pending. The DELETE also
// compares the player, so a request can't remove the parcels of others.
void acknowledgeParcels(ServerDatabase& db, const Request& request) {
  constexpr std::size_t MOST_NUMBERS = 50;
  const auto numbers = net::parseJson(request.text(net::PARCELS), 2000);
  if (!numbers || !numbers->is_array() || numbers->size() > MOST_NUMBERS) return;
  for (const json& number : *numbers)
    if (number.is_number_integer())
      db.run("DELETE FROM parcels WHERE id = ? AND player = ?", number.get<std::int64_t>(), request.player);
}

const Feature PARCELS{SCHEMA};

}
