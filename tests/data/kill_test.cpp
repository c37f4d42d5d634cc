/*
 * Checks that a transaction is kept as a whole or not at all when its process dies. A forked child
 * writes without end, and the parent kills it after a random time, opens the same file and checks
 * the sum, over a hundred rounds that build on each other.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>

#include "player.h"

namespace data {
namespace {

// The process is killed while it writes, again and again. Each change moves coins into units, buildings and
// roads, so that their sum tells whether a change was kept in part.
TEST(Kill, LeavesTheOldStateOrTheNewOne) {
  const auto folder = std::filesystem::temp_directory_path() / "data_kill_test";
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  const auto file = folder / "general.db";

  // Roads are not in the sum, so the test compares their number with that of the buildings.
  const auto sum = [](const Data& data) {
    return data.getSetting("balance") + data.units.size() + 5 * data.buildings.size();
  };
  constexpr int COINS = 1'000'000;
  {
    Player player(file);
    player->setSetting("balance", COINS);
  }

  std::mt19937 random(7);
  std::int64_t last = COINS;
  int changes = 0;
  for (int round = 0; round < 100; ++round) {
    const pid_t writer = fork();
    if (writer == 0) {
      Player player(file);
      for (int i = 0;; ++i)
        player->transaction([&] {
          // Nine changes each turn 12 coins into 7 units and a building worth 5. The tenth clears
          // everything and pays it back, so the tables stay small.
          if (i % 10 == 9) {
            const int back = player->units.size() + 5 * player->buildings.size();
            return player->units.clear() && player->buildings.clear() && player->roads.clear() &&
                   player->addSettingValue("balance", back);
          }
          const int building = player->buildings.add({.dict_building_id = 2});
          player->roads.add({.building_id = building, .cells = std::vector<RoadCell>(20)});
          return player->units.addAll(std::vector<Unit>(7)) && player->addSettingValue("balance", -12);
        });
    }
    usleep(random() % 15'000);
    kill(writer, SIGKILL);
    // The writer has to be gone before the parent opens the file.
    waitpid(writer, nullptr, 0);

    Player player(file);
    ASSERT_TRUE(player->damaged().empty()) << "round " << round;
    ASSERT_EQ(sum(*player.data), COINS) << "round " << round;
    ASSERT_EQ(player->buildings.size(), player->roads.size());
    changes += player->getSetting("balance") != last;
    last = player->getSetting("balance");
  }
  EXPECT_GT(changes, 10);  // else nobody was killed while writing
  std::filesystem::remove_all(folder);
}

}
}
