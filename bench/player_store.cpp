// The cost of saving and loading the player's data, and of loading the dictionary.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "player/army.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/sqlite.h"

namespace {

// The path is the same for each object, so two must not exist at once: the second would delete the
// files of the first.
struct Folder {
  std::filesystem::path path = std::filesystem::temp_directory_path() / "data_bench";
  Folder() {
    std::filesystem::remove_all(path);
    std::filesystem::create_directories(path);
  }
  ~Folder() { std::filesystem::remove_all(path); }
};

player::Options options(const std::filesystem::path& file) {
  return {.file = file, .now = [] { return player::Time(1'700'000'000); }, .hashKey = "key"};
}

// The baseline for SettingWrites: 1000 writes per iteration through prepared statements, without
// the Player class.
void RawInserts(benchmark::State& state) {
  Folder folder;
  store::Database database(folder.path / "raw.db", store::Database::readWrite);
  database.run(
      "CREATE TABLE settings (id INTEGER PRIMARY KEY AUTOINCREMENT, var TEXT NOT NULL, text TEXT DEFAULT '', "
      "int INTEGER DEFAULT 0, modified INTEGER DEFAULT 0, hash TEXT NOT NULL DEFAULT '')");
  store::Statement begin(database, "BEGIN IMMEDIATE"), commit(database, "COMMIT");
  store::Statement insert(
      database, "INSERT OR REPLACE INTO settings (id, var, text, int, modified, hash) VALUES (?,?,?,?,?,?)");
  std::int64_t value = 0;
  for (auto _ : state)
    for (int i = 0; i < 1000; ++i) {
      // Each write has its own transaction, so an iteration makes 1000 commits.
      begin.run();
      // The id stays 1, so OR REPLACE swaps the same row and the table doesn't grow. Parameters
      // are counted from 0 here.
      insert.bind(0, std::int64_t(1));
      insert.bind(1, std::string_view("balance"));
      insert.bindNull(2);
      insert.bind(3, ++value);
      insert.bind(4, std::int64_t(1'700'000'000));
      // A constant of 32 characters, so no hash is computed in this loop.
      insert.bind(5, std::string_view("0123456789abcdef0123456789abcdef"));
      insert.run();
      commit.run();
    }
}
BENCHMARK(RawInserts)->Unit(benchmark::kMillisecond);

void SettingWrites(benchmark::State& state) {
  Folder folder;
  player::Player player(options(folder.path / "general.db"), store::Dictionary());
  for (auto _ : state)
    for (int i = 0; i < 1000; ++i) player.addSettingValue("balance", 1);
}
BENCHMARK(SettingWrites)->Unit(benchmark::kMillisecond);

void SettingRead(benchmark::State& state) {
  player::Player player(options({}), store::Dictionary());
  for (auto _ : state) benchmark::DoNotOptimize(player.getSetting("balance"));
}
BENCHMARK(SettingRead);

void RowById(benchmark::State& state) {
  player::Player player(options({}), store::Dictionary());
  std::ignore = player.army.units.addAll(std::vector<player::Unit>(1000));
  int id = 0;
  // Runs through the ids 1 to 1000 and starts again: 999 leads to 1000, and 1000 % 1000 + 1 is 1.
  for (auto _ : state) benchmark::DoNotOptimize(player.army.units.find(id = id % 1000 + 1));
}
BENCHMARK(RowById);

void DictionaryLoad(benchmark::State& state) {
  // The path is relative, so the benchmark has to start in the folder that contains `data`.
  for (auto _ : state) benchmark::DoNotOptimize(store::Dictionary("data/main.db", core::edition(3), "en"));
}
BENCHMARK(DictionaryLoad)->Unit(benchmark::kMillisecond);

void PlayerLoad(benchmark::State& state) {
  Folder folder;
  {
    // The block ends the life of this player before the timed ones open the same file.
    player::Player player(options(folder.path / "general.db"), store::Dictionary());
    std::ignore = player.army.units.addAll(std::vector<player::Unit>(300));
  }
  // The destructor of the player is part of the time.
  for (auto _ : state) player::Player player(options(folder.path / "general.db"), store::Dictionary());
}
BENCHMARK(PlayerLoad)->Unit(benchmark::kMillisecond);

}
