#include "server/parcels.h"

#include "server/letters.h"

namespace server {

constexpr const char* TABLES = R"(
  CREATE TABLE IF NOT EXISTS parcels (
    id INTEGER PRIMARY KEY AUTOINCREMENT, player INT, kind TEXT, about INT, content TEXT);
  CREATE INDEX IF NOT EXISTS parcels_of_player ON parcels (player, kind, about);
)";

json handOver(Books& books, std::int64_t player, std::string_view kind, std::int64_t about, json content) {
  // Numbers follow the time: a server that goes on from an older copy of its file gives none a second time.
  books.run(
      R"(INSERT INTO parcels (id, player, kind, about, content) VALUES (
           max(?, coalesce((SELECT seq + 1 FROM sqlite_sequence WHERE name = 'parcels'), 1)), ?, ?, ?, ?))",
      books.now() * 1000, player, kind, about, content.dump());
  content["parcel"] = books.number("SELECT last_insert_rowid()");
  return content;
}

std::optional<json> owed(Books& books, std::int64_t player, std::string_view kind, std::int64_t about,
                         std::string_view device) {
  std::optional<json> parcel;
  books.each(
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

bool Actions::isOwed(Books& books, std::int64_t player, std::string_view kind) {
  return owed(books, player, kind).has_value();
}

void Actions::deliver(Action& action, std::string_view kind,
                      std::function<std::int64_t(const net::FormFields&)> about) {
  action.act = [act = std::move(action.act), kind, about = std::move(about)](Books& books,
                                                                             const Request& request) -> json {
    const std::int64_t what = about(request.fields);
    // Another phone of his may buy as many days before this one has heard of its own.
    const std::string device = kind == PREMIUM ? plainText(request.text("device"), 60) : "";
    if (auto again = owed(books, request.player, kind, what, device)) return *again;
    json answer = act(books, request);
    if (answer.value("result", 0) != 1) return answer;
    if (!device.empty()) answer["device"] = device;
    return handOver(books, request.player, kind, what, std::move(answer));
  };
}

void haveArrived(Books& books, const Request& request) {
  constexpr std::size_t MOST = 50;
  const auto numbers = net::parseJson(request.text(net::PARCELS), 2000);
  if (!numbers || !numbers->is_array() || numbers->size() > MOST) return;
  for (const json& number : *numbers)
    if (number.is_number_integer())
      books.run("DELETE FROM parcels WHERE id = ? AND player = ?", number.get<std::int64_t>(),
                request.player);
}

const Subject PARCELS{TABLES};

}
