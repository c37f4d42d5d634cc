/*
 * Copies the tables of an SQLite file into typed lists, guided by the schema of each row type. The
 * constructor fills the lists through load(), which throws at the first row that doesn't fit.
 * Later lookups such as getMissionEvents() use the lists alone, without the database.
 */
#include "store/dictionary.h"

#include "store/schema.h"
#include "store/sqlite.h"

namespace store {

namespace {

template <class Row>
void load(Database& database, List<Row>& into, std::string_view language, const std::string& table) {
  const Schema& schema = schemaOf<Row>();
  Statement rows(database, "SELECT id, " + columnNames(schema, language) + " FROM " + table + " ORDER BY id");
  while (rows.step()) {
    Row& row = into.list.emplace_back();
    // Ids must run 1, 2, 3 without gaps: after rows 1 and 2, a row with id 4 meets a size of 3 and
    // throws.
    if (!readRow(schema, rows, &row) || row.id != into.size())
      throw DatabaseError("row " + std::to_string(into.size()) + " of the dictionary table " + table +
                          " is broken");
  }
}

}

Dictionary::Dictionary() = default;
Dictionary::Dictionary(const Dictionary&) = default;
Dictionary::Dictionary(Dictionary&&) noexcept = default;
Dictionary& Dictionary::operator=(const Dictionary&) = default;
Dictionary::~Dictionary() = default;

Dictionary::Dictionary(const std::filesystem::path& file, const core::Edition& edition,
                       std::string_view language) {
  Database database(file, Database::readOnly);
  // decltype doesn't evaluate `list[0]`, so this works while the lists are still empty.
  const auto read = [&](auto&... lists) {
    (load(database, lists, language, std::string(std::remove_reference_t<decltype(lists.list[0])>::TABLE)),
     ...);
  };
  read(units, buildings_ingame, generals, generals_military_rank, generals_specialization, gadgets,
       gadget_shop, rewards, buildings, building_level_pic, headquarters, railway, pump_price, storage, packs,
       mis_limit, mission_backups, h_force, help, help_missons, help_online, big_quests, big_quests_tasks,
       big_quests_targets, big_quests_events, products, special_offer, special_events_translation,
       promo_targets, promo_prize_type);
  const auto readOfEdition = [&](auto& list, std::string table) {
    load(database, list, language, table.append(edition.tableSuffix));
  };
  readOfEdition(missions, "missions");
  readOfEdition(events, "events");
  readOfEdition(research, "research");
  readOfEdition(quests_local, "quests_local");
  // These two share their row types with `missions` and `events`, so their tables are named here.
  // They take no edition suffix.
  load(database, pack_missions, language, "pack_missions");
  load(database, pack_events, language, "pack_events");
}

// The pointers lead into this dictionary's own list, in order of id because load() sorted the
// rows.
std::vector<const dict::Event*> Dictionary::getMissionEvents(int mission, bool isPacked) const {
  std::vector<const dict::Event*> found;
  for (const dict::Event& event : isPacked ? pack_events : events)
    if (event.mission_id == mission) found.push_back(&event);
  return found;
}

}
