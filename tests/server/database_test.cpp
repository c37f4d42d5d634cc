#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "server/actions.h"
#include "store/damage.h"

namespace {

TEST(ServerDatabase, RepairsADamagedFile) {
  const std::filesystem::path folder = testing::TempDir() + "damaged_world_" + std::to_string(getpid()),
                              file = folder / "server.db";
  std::filesystem::remove_all(folder);
  const auto now = [] { return std::int64_t(1'700'000'000); };
  std::int64_t ann = 0, place = 0;
  {
    server::ServerDatabase db(file, now);
    ann = server::dispatch(db, {"registerUser", 0, {}})["id"];
    db.setClientValue(ann, "premium_end", 5);
    for (int i = 0; i < 2; ++i) db.run("INSERT INTO reminders VALUES (?, 1, 'come')", ann);
    db.run("INSERT INTO parcels (player) VALUES (?)", ann);
    db.run("DELETE FROM parcels");
    db.database.run("PRAGMA wal_checkpoint(TRUNCATE)");
    place = db.number("SELECT rootpage - 1 FROM sqlite_master WHERE name = 'meetings'") *
            db.number("PRAGMA page_size");
  }
  std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(place) << '?';
  EXPECT_ANY_THROW(server::ServerDatabase(file, now, {}, nullptr))
      << "without a log the damaged file must not be repaired, because a running server may use it";
  server::ServerDatabase db(file, now);
  EXPECT_TRUE(std::filesystem::exists(file.string() + ".damaged"));
  EXPECT_EQ(db.number("SELECT count(*) FROM meetings"), 0);
  EXPECT_EQ(db.number("SELECT id FROM players"), ann);
  EXPECT_EQ(db.clientValue(ann, "premium_end"), 5);
  EXPECT_EQ(db.number("PRAGMA user_version"), 2);
  EXPECT_EQ(db.number("SELECT count(*) FROM reminders"), 2);
  db.run("INSERT INTO parcels (player) VALUES (?)", ann);
  EXPECT_EQ(db.number("SELECT id FROM parcels"), 2)
      << "the number of a deleted parcel must not be used again, because clients remember it";
  std::filesystem::remove_all(folder);
}

TEST(ServerDatabase, NeverStartsWithoutItsAccounts) {
  const std::filesystem::path file =
      testing::TempDir() + "lost_accounts_" + std::to_string(getpid()) + "/server.db";
  const auto now = [] { return std::int64_t(1'700'000'000); };
  const auto spoil = [&](const std::string& table) {
    const std::int64_t page = store::Database(file, store::Database::readOnly)
                                  .number("SELECT rootpage FROM sqlite_master WHERE name = '" + table + "'");
    std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp((page - 1) * 4096) << '?';
  };
  std::filesystem::remove_all(file.parent_path());
  server::dispatch(*std::make_unique<server::ServerDatabase>(file, now), {"registerUser", 0, {}});
  server::ServerDatabase(file, now);  // keeps a copy
  spoil("players");
  EXPECT_EQ(server::ServerDatabase(file, now).number("SELECT count(*) FROM players"), 1);
  std::filesystem::resize_file(file, 0);
  EXPECT_EQ(server::ServerDatabase(file, now).number("SELECT count(*) FROM players"), 1);
  store::Database(file, store::Database::readWrite).run("ALTER TABLE players RENAME COLUMN secret TO sebret");
  EXPECT_EQ(server::ServerDatabase(file, now).number("SELECT count(*) FROM players WHERE secret <> ''"), 1);

  std::filesystem::remove(file.string() + ".copy");
  store::Database(file, store::Database::readWrite)
      .run(
          "DROP INDEX players_seen; CREATE INDEX players_seen ON players (id); PRAGMA writable_schema = ON;"
          "UPDATE sqlite_master SET sql = replace(sql, '(id)', '(seen)') WHERE name = 'players_seen'");
  EXPECT_TRUE(store::isSound(std::make_unique<server::ServerDatabase>(file, now)->database, "players"))
      << "a damaged index loses no rows, and is made anew";
  std::filesystem::remove(file.string() + ".copy");
  spoil("reminders");
  EXPECT_NO_THROW(server::ServerDatabase(file, now)) << "reminders are no reason to stay away";
  std::filesystem::remove(file.string() + ".copy");
  spoil("players");
  for (int start = 0; start < 2; ++start) EXPECT_ANY_THROW(server::ServerDatabase(file, now));
  std::filesystem::remove(file);  // the operator goes on without them
  server::ServerDatabase db(file, now);
  EXPECT_EQ(db.number("SELECT count(*) FROM players"), 0);
  EXPECT_GT(db.number("SELECT count(*) FROM clans"), 0);
  std::filesystem::remove_all(file.parent_path());
}

// The rows of a table with a key of several columns lie in the order of rowid, not in that of the key.
TEST(ServerDatabase, KeepsTheRowsBehindADamagedPage) {
  const std::filesystem::path file =
      testing::TempDir() + "damaged_page_" + std::to_string(getpid()) + "/server.db";
  std::filesystem::remove_all(file.parent_path());
  const auto now = [] { return std::int64_t(1'700'000'000); };
  constexpr int ROWS = 1500;
  {
    server::ServerDatabase db(file, now);
    db.run(
        R"(WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?)
             INSERT INTO purchases SELECT i * 7 % 1009, 'product ' || i || '.', i, 0 FROM n)",
        ROWS);
    db.database.run("PRAGMA wal_checkpoint(TRUNCATE)");
  }
  std::fstream stream(file, std::ios::in | std::ios::out | std::ios::binary);
  const std::string bytes(std::istreambuf_iterator<char>(stream), {});
  const std::size_t place = bytes.find("product 700.");
  ASSERT_NE(place, std::string::npos);
  stream.seekp(std::streamoff(place / 4096 * 4096));
  stream << '?' << std::flush;
  server::ServerDatabase db(file, now, {}, [](const std::string&) {});
  EXPECT_GT(db.number("SELECT count(*) FROM purchases"), ROWS - 200);
  std::filesystem::remove_all(file.parent_path());
}

}
