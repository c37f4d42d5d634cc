/*
 * Checks that reached objectives and passed lessons can be read back from the player's records.
 * The dictionary is cut to three missions, so goals of a mission outside it can be tested too.
 */
#include <gtest/gtest.h>

#include "player/lessons.h"
#include "player/records.h"
#include "tests/player/test_player.h"

namespace player {
namespace {

TEST(Records, ContainObjectivesAndLessons) {
  TestPlayer player([](Dictionary& dict) { dict.missions = TestPlayer::list<dict::Mission>({{}, {}, {}}); });
  // Goals 1 and 4 stand for victory and fewerLosses in the expectation below.
  player->records.goals.addAll(
      {{.mission_id = 2, .goal = 1}, {.mission_id = 2, .goal = 4}, {.mission_id = 70, .goal = 2}});
  EXPECT_EQ(player->records.reachedObjectives(2),
            (std::set{core::Objective::victory, core::Objective::fewerLosses}));
  auto counts = player->records.reachedObjectiveCounts();
  EXPECT_EQ(counts.size(), 4u);  // the edition's three missions, and mission 70
  EXPECT_EQ(counts[1], 0);
  EXPECT_EQ(counts[2], 2);

  EXPECT_FALSE(player->lessons.isPassed(7));
  player->lessons.pass(7);
  EXPECT_TRUE(player->lessons.isPassed(7));
  EXPECT_FALSE(player->lessons.isPassed(8));
}

}
}
