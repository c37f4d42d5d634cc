#include "server/world.h"

#include "server/actions.h"

namespace server {

namespace {

store::Database open(const std::filesystem::path& file) {
  if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
  const auto make = [&] {
    store::Database database(file, store::Database::readWrite);
    for (const char* tables :
         {ACCOUNT_TABLES, GOODS_TABLES, PRESENT_TABLES, DUEL_TABLES, BACKUP_TABLES, REPORT_TABLES})
      database.run(tables);
    return database;
  };
  try {
    return make();
  } catch (const store::DatabaseError& error) {
    if (!error.isDamage) throw;  // else it is put aside, so that the game can go on
    std::filesystem::path aside = file;
    std::filesystem::rename(file, aside += ".damaged");
    for (const char* ending : {"-wal", "-shm"}) std::filesystem::remove(file.string() + ending);
    return make();
  }
}

}

World::World(const std::filesystem::path& file, std::function<std::int64_t()> now,
             const std::filesystem::path& dictionary)
    : Tables(open(file)), now(std::move(now)) {
  // By a connection of its own: a change here must not lock the game out of its dictionary.
  if (!dictionary.empty() && std::filesystem::exists(dictionary))
    game.emplace(store::Database(dictionary, store::Database::readOnly));
}

void World::tell(std::int64_t player, std::string_view setting, std::int64_t value) {
  run("INSERT OR REPLACE INTO told VALUES (?, ?, ?)", player, setting, value);
}
std::int64_t World::told(std::int64_t player, std::string_view setting) {
  return number("SELECT value FROM told WHERE player = ? AND setting = ?", player, setting);
}

}
