#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "server/actions.h"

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
  EXPECT_EQ(db.number("SELECT count(*) FROM reminders"), 2);
  db.run("INSERT INTO parcels (player) VALUES (?)", ann);
  EXPECT_EQ(db.number("SELECT id FROM parcels"), 2)
      << "the number of a deleted parcel must not be used again, because clients remember it";
  std::filesystem::remove_all(folder);
}

}
