#include "server/parcels.h"

#include "server/text_filter.h"

namespace server {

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
  content["parcel"] = db.number("SELECT last_insert_rowid()");
  return content;
}

std::optional<json> pendingParcel(ServerDatabase& db, std::int64_t player, std::string_view kind,
                                  std::int64_t about, std::string_view device) {
  std::optional<json> parcel;
  db.each(
      "SELECT id, content FROM parcels WHERE player = ? AND kind = ? AND about = ? ORDER BY id",
      [&](const store::Statement& row) {
        if (parcel) return;
        json content = json::parse(row.text(1));
        if (content.contains("device") && content["device"] != device) return;
        parcel = std::move(content);
        (*parcel)["parcel"] = row.integer(0);
      },
      player, kind, about);
  return parcel;
}

void Actions::wrapInParcel(Action& action, std::string_view kind,
                           std::function<std::int64_t(const net::FormFields&)> about) {
  action.act = [act = std::move(action.act), kind, about = std::move(about)](ServerDatabase& db,
                                                                             const Request& request) -> json {
    const std::int64_t what = about(request.fields);
    // If a player buys premium time on two devices at the same time, both purchases count. So the second
    // device doesn't get the first one's pending parcel.
    const std::string device = kind == PREMIUM ? filterText(request.text("device"), 60) : "";
    if (auto again = pendingParcel(db, request.player, kind, what, device)) return *again;
    json answer = act(db, request);
    if (answer.value("result", 0) != 1) return answer;
    if (!device.empty()) answer["device"] = device;
    return storeParcel(db, request.player, kind, what, std::move(answer));
  };
}

void acknowledgeParcels(ServerDatabase& db, const Request& request) {
  constexpr std::size_t MOST = 50;
  const auto numbers = net::parseJson(request.text(net::PARCELS), 2000);
  if (!numbers || !numbers->is_array() || numbers->size() > MOST) return;
  for (const json& number : *numbers)
    if (number.is_number_integer())
      db.run("DELETE FROM parcels WHERE id = ? AND player = ?", number.get<std::int64_t>(), request.player);
}

const Feature PARCELS{SCHEMA};

}
