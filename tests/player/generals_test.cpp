/*
 * Checks how generals collect skill points, serve for a limited time, get promoted and use up
 * gadgets. Each test changes the tables or settings of a fresh player directly and then asks for
 * the outcome; time passes only when a test changes player.time. The stock of gadgets and the
 * slots of a general are stored apart, so the tests change one and look at the other.
 */
#include <gtest/gtest.h>

#include "player/generals.h"
#include "tests/player/test_player.h"

namespace player {
namespace {

TEST(Generals, AddUpPointsAndGadgets) {
  TestPlayer player;
  ASSERT_TRUE(player->generals.addGadgets(1, 5));
  ASSERT_TRUE(player->generals.addGadgets(2, 5));
  // Adds to the existing entry instead of making a third one: 5 + 2 = 7.
  ASSERT_TRUE(player->generals.addGadgets(1, 2));
  EXPECT_EQ(player->generals.gadgets.size(), 2);
  EXPECT_EQ(player->generals.gadgets.find(1)->count, 7);
  // The last slot names gadget 77, which the player doesn't own.
  player->generals.generals.update(
      1, [](General& general) { general.skill[0] = 2, general.gadget = {1, 2, 77}; });
  EXPECT_EQ(player->generals.currentSkillPoints()[0], 5);
  EXPECT_EQ(player->generals.currentSkillPoints()[2], 10);
  // The general still has gadget 1 in its slot, but without stock it gives no points, and the sum
  // falls from 10 to 0.
  player->generals.gadgets.remove(1);
  EXPECT_EQ(player->generals.currentSkillPoints()[2], 0);
  player->setSetting("current_general", 50);
  EXPECT_EQ(player->generals.currentSkillPoints(), player::Generals::SkillPoints{});
}

TEST(Generals, EndTheirServiceAndUseUpGadgets) {
  TestPlayer player;
  ASSERT_TRUE(player->generals.rentGeneral(14, 24));
  player.time += 3600;
  // Renting again extends the service instead of starting it anew. The first day ended 24 hours
  // after the start; an hour later, the new end is two days minus 3600 s away.
  ASSERT_TRUE(player->generals.rentGeneral(14, 24));
  EXPECT_EQ(player->generals.generals_enabled.newest().time_end, player.time + DAY + DAY - 3600);
  EXPECT_EQ(player->generals.generals_enabled.size(), 1);

  ASSERT_TRUE(player->generals.addGadgets(1, 3));
  ASSERT_TRUE(player->generals.addGadgets(2, 1));
  player->generals.generals.update(2, [](General& general) { general.gadget = {1, 2, 0}; });
  player->setSetting("current_general", 2);
  // Takes one of each gadget worn. Of gadget 1, two remain and it stays in its slot; gadget 2 is
  // used up, so its entry and its slot are cleared.
  ASSERT_TRUE(player->generals.useGadgets());
  EXPECT_EQ(player->generals.generals.find(2)->gadget, (std::array{1, 0, 0}));
  EXPECT_EQ(player->generals.gadgets.size(), 1);
  EXPECT_EQ(player->generals.gadgets.find(1)->count, 2);

  EXPECT_EQ(player->generals.updateCurrentGeneral(), 0);
  EXPECT_EQ(player->getSetting("current_general"), 2);
  player.time += 3 * DAY;
  player->generals.generals.update(2, [](General& general) { general.wins = 3; });
  // The first call already replaces the general, whose service has ended. The second must still
  // announce the promotion, or a player who left the base too early would miss it.
  for (const char* visit : {"a short visit to the base", "the next one"})
    EXPECT_EQ(player->generals.updateCurrentGeneral(), 2)
        << "promotion due, although the service has ended: " << visit;
  EXPECT_EQ(player->getSetting("current_general"), 1);
  EXPECT_EQ(player->generals.generals.find(2)->gadget[0], 0);
  // The gadget stays in the stock, but no longer belongs to a general.
  EXPECT_EQ(player->generals.gadgets.find(1)->general_id, 0);
}

TEST(Generals, SpreadRemainingPointsOverTheirSkills) {
  TestPlayer player;
  player->generals.generals.update(1, [](General& general) { general.wins = 4; });
  EXPECT_EQ(player->generals.promotionPoints(1), 1);
  // One second of premium time is enough to raise the points from 1 to 3.
  player->setSetting("premium_end", player.time + 1);
  EXPECT_EQ(player->generals.promotionPoints(1), 3);
  const int gadget = player->generals.drawPromotionGadget(1);  // premium players always get a gadget
  EXPECT_EQ(gadget, 1);
  EXPECT_TRUE(player->generals.promote(1, {5, 7}, 3));
  const General& general = *player->generals.generals.find(1);
  EXPECT_EQ(general.skill[0], 1);
  EXPECT_EQ(general.skill[6], 2);
  EXPECT_EQ(general.skill[10], 0);
  EXPECT_EQ(general.level, 2);
  // The promotion costs three of the four victories.
  EXPECT_EQ(general.wins, 1);
  EXPECT_EQ(player->generals.gadgets.newest().count, 5);
  EXPECT_FALSE(player->generals.promote(1, {7}, 3));  // 1 victory is left, a promotion needs 3
}

TEST(Generals, HaveRanksAndAwards) {
  TestPlayer player;
  struct {
    int stars;
    const char* pic;
    int lit;
  } cases[] = {
      {0, "one", 0}, {7, "starshina", 2}, {10, "starshina", 0}, {102, "starshina", 2}, {-3, "one", 0}};
  // In these cases, the lit stars are the remainder after division by five: 7 gives 2 and 10 gives
  // 0. A negative number counts as 0.
  for (const auto& [stars, pic, lit] : cases) {
    EXPECT_EQ(player->generals.getMilitaryRank(stars).pic, pic) << stars;
    EXPECT_EQ(player->generals.getMilitaryRank(stars).stars, lit) << stars;
  }
  // Medal 9 is refused. The other four calls succeed but leave only three entries, so success
  // doesn't always mean a new one.
  for (int medal : {2, 2, 4, 4, 9}) EXPECT_EQ(player->generals.addReward(medal), medal != 9);
  EXPECT_EQ(player->generals.rewards.size(), 3);
}

}
}
