/*
 * Checks the rules for drafting an army, opening missions and paying for a victory, against a
 * small dictionary of five units and 50 missions. The fixture fills that dictionary while the test
 * player is built, so the expected numbers follow from the weights and prices given here. The
 * tests change the player's army or records, or prepare a battle's outcome, and then let a draft,
 * a Progress or recordVictory work on them.
 */
#include <gtest/gtest.h>

#include "campaign/army_draft.h"
#include "campaign/payout.h"
#include "campaign/progress.h"
#include "player/army.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"
#include "tests/player/test_player.h"

using campaign::ArmyDraft, player::TestPlayer;

namespace {

// Unit 1 infantry of weight 1, 2 a tank of weight 5, 3 a gun of weight 2, 4 and 5 planes of weight 2.
struct Campaign : testing::Test {
  TestPlayer player{[](store::Dictionary& dict) {
    dict.units =
        TestPlayer::list<store::dict::Unit>({{.type = 21, .build_price = 25, .resource_type = 2, .weight = 1},
                                             {.type = 12, .build_price = 40, .resource_type = 1, .weight = 5},
                                             {.type = 31, .build_price = 1, .resource_type = 1, .weight = 2},
                                             {.type = 42, .weight = 2},
                                             {.type = 43, .weight = 2}});
    dict.missions.list.resize(50);
    for (int i = 0; i < 50; ++i) dict.missions.list[std::size_t(i)].id = i + 1;
  }};
  // The limits include 24 for vehicles and 40 for aircraft, as the free weights below show: 24 - 4
  // * 5 = 4 and 40 - 5 * 2 = 30. The extra is the number of planes that a group may hold beyond
  // the usual five.
  ArmyDraft draft(int extra = 0) { return {*player.player, {0, 24, 20, 10, 40}, extra}; }
};

}

TEST_F(Campaign, KeepsGroupsToOneKindAndWithinTheWeights) {
  for (int kind = 1; kind <= 5; ++kind) player->army.addUnits(kind, 12);
  ArmyDraft army = draft();
  int group = 1;
  for (int i = 0; i < 5; ++i) EXPECT_EQ(army.place(1, group, {}), ArmyDraft::placed);
  EXPECT_EQ(group, 1);
  EXPECT_EQ(army.place(1, group, {}), ArmyDraft::placed);
  EXPECT_EQ(group, 2) << "the sixth unit must open a new group";
  EXPECT_EQ(army.place(3, group, {}), ArmyDraft::placed);
  EXPECT_EQ(group, 3) << "guns and infantry must be in different groups";
  for (int i = 0; i < 4; ++i) EXPECT_EQ(army.place(2, group, {}), ArmyDraft::placed);
  EXPECT_EQ(army.freeWeight(core::Family::vehicle), 4);
  // Four tanks use 20 of 24, so a fifth one of weight 5 is refused. Removing the last unit, a
  // tank, leaves 9 free, and then the same call succeeds.
  EXPECT_EQ(army.place(2, group, {}), ArmyDraft::tooHeavy);
  EXPECT_EQ(army.unplaced(2), 8);
  army.remove(army.units.size() - 1);
  EXPECT_EQ(army.place(2, group, {}), ArmyDraft::placed);
  EXPECT_FALSE(army.satisfies({.type = 2, .count = 7}));
  EXPECT_TRUE(army.satisfies({.unit_id = 2, .count = 4}));
}

TEST_F(Campaign, AllowsMorePlanesByTheGeneralsSkill) {
  player->army.addUnits(4, 12);
  player->army.addUnits(5, 2);
  ArmyDraft army = draft(2);
  int group = 1;
  // With 2 extra planes, 5 + 2 = 7 fit into group 1, and the eighth opens group 2.
  for (int i = 0; i < 7; ++i) EXPECT_EQ(army.place(4, group, {}), ArmyDraft::placed);
  EXPECT_EQ(group, 1);
  army.place(4, group, {});
  EXPECT_EQ(group, 2);
  army.place(5, group, {});
  EXPECT_EQ(group, 3) << "each type of plane must have its own group";
}

TEST_F(Campaign, LendsPlanesWithoutUsingTheStock) {
  player->army.addUnits(4, 1);
  ArmyDraft army = draft();
  army.lend(4);
  EXPECT_EQ(army.total(), 5);
  EXPECT_FALSE(army.canFight()) << "an army of planes alone must not start a battle";
  EXPECT_EQ(army.unplaced(4), 1) << "only the player's own plane is left to place";
  EXPECT_EQ(army.freeWeight(core::Family::aircraft), 30) << "lent planes must count towards the weight limit";
  int group = 1;
  EXPECT_EQ(army.place(4, group, {}), ArmyDraft::placed);
  EXPECT_EQ(group, 2) << "the lent group is full, so the next plane must open a new one";
}

TEST_F(Campaign, OpensMissionsOneAfterAnother) {
  // Counts from mission 1 up to the first closed one. Progress is built anew for each count, after
  // the latest goals were added.
  const auto open = [&] {
    int count = 0;
    const campaign::Progress progress(*player.player);
    while (progress.isOpen(count + 1)) ++count;
    return count;
  };
  EXPECT_EQ(open(), 2);
  player->records.goals.add({.mission_id = 1, .goal = 1});
  player->records.goals.add({.mission_id = 3, .goal = 1});
  EXPECT_EQ(open(), 4);
  EXPECT_EQ(campaign::Progress(*player.player).suggested(), 4);
  // Winning the fourth mission opens all 50, although the second one was never won.
  player->records.goals.add({.mission_id = 4, .goal = 1});
  EXPECT_EQ(open(), 50);
}

TEST_F(Campaign, PaysAVictoryOnceAndReturnsSurvivors) {
  battle::Outcome outcome;
  outcome.won = true;
  outcome.newlyReached = {core::Objective::victory, core::Objective::fastVictory};
  outcome.survivors = {{2, 3}};
  outcome.tally.losses = {{2, 2}, {1, 1}};
  // These must be read before the victory is recorded, because the checks below compare the
  // balance with them.
  const auto steel = player->getSetting("steel"), medals = player->getSetting("badges");
  const campaign::Payout payout = *campaign::recordVictory(*player.player, {.mission = 1}, outcome);
  // The two lost tanks cost 2 * 40 = 80 and the infantry unit 25. A third of each, rounded up,
  // gives 27 steel and 9 soldiers.
  EXPECT_EQ(payout.steel, 27);
  EXPECT_EQ(payout.soldiers, 9);
  EXPECT_EQ(player->getSetting("steel"), steel + 27);
  EXPECT_EQ(player->getSetting("badges"), medals + 2);
  EXPECT_EQ(player->army.units.size(), 3);
  EXPECT_EQ(player->getSetting("current_mission"), 2);
  EXPECT_TRUE(player->records.reachedObjectives(1).contains(core::Objective::fastVictory));
  EXPECT_EQ(campaign::payoutFor(player->dict, outcome, true).steel, 0)
      << "losses of a ready army must not be refunded";
}
