#include <gtest/gtest.h>

#include "player/lessons.h"
#include "player/records.h"
#include "tests/player/test_player.h"

namespace player {
namespace {

TEST(Records, ContainGoalsLessonsAndLevels) {
  TestPlayer player([](Dictionary& dict) { dict.missions = TestPlayer::list<dict::Mission>({{}, {}, {}}); });
  player->records.goals.addAll(
      {{.mission_id = 2, .goal = 1}, {.mission_id = 2, .goal = 4}, {.mission_id = 70, .goal = 1}});
  EXPECT_EQ(player->records.getMissionGoals(2), (std::array<bool, core::STARS>{true, false, false, true}));
  auto counts = player->records.getAllMissionGoalCount();
  EXPECT_EQ(counts.size(), 4u);  // the edition's three missions, and mission 70
  EXPECT_EQ(counts[1], 0);
  EXPECT_EQ(counts[2], 2);

  EXPECT_FALSE(player->lessons.isPassed(7));
  player->lessons.pass(7);
  EXPECT_TRUE(player->lessons.isPassed(7));
  EXPECT_FALSE(player->lessons.isPassed(8));

  const std::vector<player::Records::Level> levels = {{0, 5}, {100, 5}, {200, 5}, {300, 9}};
  struct {
    int experience, level, next, nextLargerLevel;
  } cases[] = {{0, 1, 2, 4}, {199, 2, 3, 4}, {200, 3, 4, 4}, {999, 4, 4, 4}};
  for (const auto& [experience, level, next, nextLargerLevel] : cases) {
    player->setSetting("exp", experience);
    const player::Records::PlayerLevel found = player->records.getPlayerLevel(levels);
    EXPECT_EQ(found.level, level) << experience;
    EXPECT_EQ(found.next, next) << experience;
    EXPECT_EQ(found.nextLargerLevel, nextLargerLevel) << experience;
    EXPECT_EQ(player->getSetting("level"), level);
  }
}

}
}
