/*
 * Damages, empties and inflates one database file on disk, and checks after each step what the
 * next opening makes of it. The steps depend on their order: each call of `players` opens the file
 * anew, and may use or leave a copy beside it that decides how the next step ends.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "server/actions.h"

namespace {

TEST(ServerDatabase, NeverStartsWithoutItsAccounts) {
  const std::filesystem::path file =
      testing::TempDir() + "damaged_" + std::to_string(getpid()) + "/server.db";
  const auto now = [] { return std::int64_t(1'700'000'000); };
  // Opening for reading and writing keeps the rest of the file. With `out` alone, it would be
  // emptied.
  const auto spoil = [&] { std::fstream(file, std::ios::in | std::ios::out | std::ios::binary) << '?'; };
  const auto players = [&] {
    return server::ServerDatabase(file, now).number("SELECT count(*) FROM players");
  };
  std::filesystem::remove_all(file.parent_path());
  // The temporary database closes at the end of this statement, before `players` opens the file.
  server::dispatch(*std::make_unique<server::ServerDatabase>(file, now), {"registerUser", 0, {}});
  EXPECT_EQ(players(), 1);  // keeps a copy
  spoil();
  EXPECT_ANY_THROW(server::ServerDatabase(file, now, {}, nullptr))
      << "without a log the damaged file must not be replaced, because a running server may use it";
  EXPECT_EQ(players(), 1);
  EXPECT_TRUE(std::filesystem::exists(file.string() + ".damaged"));
  // To SQLite, an empty file is a valid new database, so no read error tells of the loss.
  std::filesystem::resize_file(file, 0);
  EXPECT_EQ(players(), 1);

  std::filesystem::resize_file(file, 300 << 20);  // too large for copies
  EXPECT_EQ(players(), 1);
  EXPECT_FALSE(std::filesystem::exists(file.string() + ".copy")) << "it would get older and older";
  spoil();
  for (int start = 0; start < 2; ++start) EXPECT_ANY_THROW(players());
  std::filesystem::remove(file);  // the operator goes on without them
  EXPECT_EQ(players(), 0);

  server::ServerDatabase(file, now).database.run("ALTER TABLE passwords DROP COLUMN rounds");
  const auto command = [&] { server::ServerDatabase(file, now, {}, nullptr); };
  EXPECT_ANY_THROW(command()) << "the earlier server can still be running, and needs its own columns";
  EXPECT_EQ(players(), 0);
  EXPECT_NO_THROW(command());
  std::filesystem::remove_all(file.parent_path());
}

}
