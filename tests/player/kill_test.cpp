#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>

#include "player/army.h"
#include "player/home_base.h"
#include "tests/player/test_player.h"

static int renamesLeft = -1;

// Replaces the system's function. The process is killed when it wants to rename one file too many.
extern "C" int rename(const char* from, const char* to) noexcept {
  if (renamesLeft-- == 0) raise(SIGKILL);
  return renameat(AT_FDCWD, from, AT_FDCWD, to);
}

namespace player {
namespace {

// A process that saves changes is killed again and again. Most changes exchange 12 coins for 7 units and a
// building with a road. Every tenth change turns everything back into coins. So the total value shows whether a
// change was saved in part. A counter shows whether a change got lost.
TEST(SavedGame, HasTheOldOrTheNewStateAfterAKill) {
  const auto folder = std::filesystem::temp_directory_path() / ("data_kill_" + std::to_string(getpid()));
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  const auto file = folder / "general.db";
  constexpr int COINS = 1'000'000, ROUNDS = 60;
  {
    TestPlayer player(file);
    player->setSetting("balance", COINS);
  }

  std::mt19937 random(7);
  std::int64_t last = 0;
  for (int round = 0; round < ROUNDS; ++round) {
    int saved[2];  // a pipe; the writer sends a byte after each change
    ASSERT_EQ(pipe(saved), 0);
    const pid_t writer = fork();
    if (writer == 0) {
      TestPlayer player(file);
      for (int i = 0;; ++i) {
        player->transaction([&] {
          player->addSettingValue("battles", 1);
          if (i % 10 == 9) {
            const int back = player->army.units.size() + 5 * player->homeBase.buildings.size();
            return player->army.units.clear() && player->homeBase.buildings.clear() &&
                   player->homeBase.roads.clear() && player->addSettingValue("balance", back);
          }
          const int building = player->homeBase.buildings.add({.dict_building_id = 2});
          player->homeBase.roads.add({.building_id = building, .cells = std::vector<RoadCell>(20)});
          return player->army.units.addAll(std::vector<Unit>(7)) && player->addSettingValue("balance", -12);
        });
        if (write(saved[1], "!", 1) != 1) _exit(1);
      }
    }
    close(saved[1]);
    char signs[4096];
    std::int64_t told = read(saved[0], signs, 1);
    usleep(random() % 4'000);
    kill(writer, SIGKILL);
    waitpid(writer, nullptr, 0);
    while (const ssize_t more = read(saved[0], signs, sizeof signs)) told += more;
    close(saved[0]);

    TestPlayer player(file);
    const std::int64_t worth = player->army.units.size() + 5 * player->homeBase.buildings.size();
    ASSERT_EQ(player->getSetting("balance") + worth, COINS) << "round " << round;
    ASSERT_EQ(player->homeBase.buildings.size(), player->homeBase.roads.size());
    const std::int64_t made = player->getSetting("battles") - last;
    ASSERT_GE(made, told) << "round " << round;
    ASSERT_LE(made, told + 1) << "round " << round;
    last += made;
  }
  EXPECT_GT(last, 2 * ROUNDS);
  std::filesystem::remove_all(folder);
}

TEST(SavedGame, SurvivesAKillWhileItsCopyTakesItsPlace) {
  const auto folder = std::filesystem::temp_directory_path() / ("data_repair_" + std::to_string(getpid()));
  const auto file = folder / "general.db";
  const auto isKilled = [](const auto& work) {  // works in a process of its own
    const pid_t child = fork();
    if (child == 0) {
      work();
      _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WIFSIGNALED(status);
  };
  int renames = 0;
  for (bool isInterrupted = true; isInterrupted; ++renames) {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    {
      TestPlayer player(file);
      player->setSetting("steel", 77);
      player->sync();
    }
    // The player isn't destroyed, so the change stays in the write-ahead log.
    isKilled([&] { (*new TestPlayer(file))->setSetting("soldiers", 5); });
    std::filesystem::resize_file(file, 0);

    isInterrupted = isKilled([&] {
      renamesLeft = renames;
      TestPlayer{file};
    });
    TestPlayer player(file);
    EXPECT_EQ(player->getSetting("steel"), 77) << "killed at renaming " << renames;
    EXPECT_EQ(player->getSetting("soldiers"), 30) << "killed at renaming " << renames;
  }
  EXPECT_GT(renames, 2);
  std::filesystem::remove_all(folder);
}

}
}
