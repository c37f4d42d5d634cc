/*
 * Checks the life of daily tasks and big quests: start, counting, expiry, prize and the events
 * that open them. Each test builds short dictionary tables whose rows are addressed by position,
 * starting with 1, and reports the player's actions through the counting calls. Progress, rows and
 * settings are then read back. Time passes only when a test changes player.time, and each step
 * continues from the state that the previous one left.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/quests.h"
#include "player/task_kind.h"
#include "player/wallet.h"
#include "tests/player/test_player.h"

namespace player {
namespace {

TEST(LocalQuests, FollowOneAnother) {
  TestPlayer player([](Dictionary& dict) {
    dict.quests_local = TestPlayer::list<dict::LocalQuest>(
        {{.time = 100, .mission_type = 1, .mission_count = 5},
         {.time = 100, .mission_type = 3, .mission_count = 3, .unit_type = 2},
         {.time = 100, .mission_type = 2, .mission_count = 4, .unit_type = 3},
         {.special = 1,
          .date_start = "20.11.2023",
          .date_end = "22.11.2023",
          .time = 100,
          .mission_type = 1,
          .mission_count = 1}});
  });
  // startNextDailyTask returns the id of a row, so it is translated into the quest's number. 0
  // means that no quest was started.
  const auto next = [&] {
    const int id = player->quests.startNextDailyTask();
    return id ? player->quests.quests_local.find(id)->quest_id : 0;
  };
  // Marks the newest row as done without taking its prize, which is enough to let the next quest
  // start.
  const auto finish = [&] {
    auto& tasks = player->quests.quests_local;
    tasks.update(tasks.newest().id, [](LocalQuest& row) { row.completed = 1; });
  };
  EXPECT_EQ(player->quests.dailyTask().row, nullptr);
  // Nine old wins are in place before the quest starts. They must not count for it, so its
  // progress begins at 0.
  player->setSetting("quest_wins", 9);
  EXPECT_EQ(next(), 1);
  EXPECT_EQ(player->quests.dailyTask().progress, 0);
  player->setSetting("quest_wins", 2);
  // Daily tasks show partial progress: 2 of 5 wins are 40, and 9 of 5 are cut to 100.
  EXPECT_EQ(player->quests.dailyTask().progress, 40);
  player->setSetting("quest_wins", 9);
  EXPECT_EQ(player->quests.dailyTask().progress, 100);
  finish();
  EXPECT_EQ(player->quests.dailyTask().row, nullptr);

  EXPECT_EQ(next(), 2);
  EXPECT_FALSE(player->quests.takeDailyTaskPrize());
  // The second argument is the unit produced. Quest 2 asks for unit 2, so only the second call
  // counts: 1 of 3 is 33.
  player->quests.countForDailyTask(dict::LocalQuest::produceUnit, 1);
  player->quests.countForDailyTask(dict::LocalQuest::produceUnit, 2);
  EXPECT_EQ(player->quests.dailyTask().progress, 33);
  player.time = 1'700'500'000;  // 20 November, afternoon
  // Quest 2 had 100 seconds and is over. The dated quest 4 goes ahead of quest 3, which is still
  // waiting.
  EXPECT_EQ(next(), 4);
  player->setSetting("quest_wins", 6);
  EXPECT_EQ(next(), 4);  // quest 4 isn't `completed`, so it starts again
  EXPECT_EQ(player->quests.quests_local.rows()[2].result, 6);  // the first row of quest 4
  finish();
  EXPECT_EQ(next(), 2);  // the missed quest returns
  finish();
  EXPECT_EQ(next(), 3);
  finish();
  EXPECT_EQ(next(), 0);
}

// Quest 1 is the ordinary one, with 10 days and three objectives. Quests 2 and 3 are premium.
// Objectives of type 4 are met by a headquarters of the target level, the other types by reported
// counts.
struct BigQuests : testing::Test {
  TestPlayer player{[](Dictionary& dict) {
    dict.big_quests =
        TestPlayer::list<dict::BigQuest>({{.time = 10, .prize_type = 4, .prize_number = 50},
                                          {.is_premium = 1, .prize_type = 101, .prize_number = 2},
                                          {.is_premium = 1}});
    dict.big_quests_tasks =
        TestPlayer::list<dict::BigQuestTask>({{.big_quest_id = 1, .type = 4, .target = 3},
                                              {.big_quest_id = 1, .type = 12, .target = 2},
                                              {.big_quest_id = 1, .type = 1, .target = 2},
                                              {.big_quest_id = 2, .type = 1, .target = 2},
                                              {.big_quest_id = 2, .type = 3, .target = 2},
                                              {.big_quest_id = 3, .type = 4, .target = 3},
                                              {.big_quest_id = 3, .type = 1, .target = 9}});
    // The event ends exactly at the test player's start time, so a single second decides whether
    // it is still running.
    dict.big_quests_events = TestPlayer::list<dict::BigQuestEvent>(
        {{.quests_id = "2, 7", .date_start = "2023-11-01 00:00:00", .date_finish = "2023-11-14 22:13:20"}});
  }};
  int progress() { return int(player->getSetting("current_global_mission_progress")); }
};

TEST_F(BigQuests, TrackProgressPrizeAndTime) {
  player->homeBase.buildings.add({.dict_building_id = 1, .level = 3});
  EXPECT_EQ(player->quests.progressOf(player->dict.big_quests[1]), 33)
      << "the headquarters that is already there must count before the quest starts";
  EXPECT_TRUE(player->quests.startBigQuest(1));
  EXPECT_EQ(progress(), 33);
  // Progress is the share of finished objectives: one of three gives 33, two give 66. A
  // half-finished objective adds nothing.
  player->quests.countForBigQuests(12, 2);
  player->quests.countForBigQuests(12, 0);  // finished objectives stay finished
  player->quests.countForBigQuests(17, 1);  // not an objective of this quest
  EXPECT_EQ(progress(), 66);
  player->quests.countForBigQuests(1, 1);
  // One of the two wins is still missing, so the prize must be refused.
  EXPECT_FALSE(player->quests.takeBigQuestPrize(1));
  player->quests.countForBigQuests(1, 1);
  EXPECT_EQ(progress(), 100);
  EXPECT_TRUE(player->quests.takeBigQuestPrize(1));
  // A prize can be taken once. The balance below shows it: 1 badge at the start plus 50.
  EXPECT_FALSE(player->quests.takeBigQuestPrize(1));
  EXPECT_EQ(player->getSetting("badges"), 51);
  EXPECT_EQ(player->quests.openBigQuests().size(), 2u);

  player->quests.startBigQuest(1);
  // One second more than the ten days of quest 1. The next count finds it expired and clears the
  // current quest.
  player.time += 10 * DAY + 1;
  player->quests.countForBigQuests(1, 1);
  EXPECT_EQ(player->getSetting("current_global_mission"), 0);

  player->quests.startBigQuest(1);
  player->quests.countForBigQuests(12, 2);
  // The quest is completed while the game asks the player whether to abandon it.
  player->quests.countForBigQuests(1, 2);
  // Starting over pays the prize of the completed quest first, which raises the badges from 51 to
  // 101.
  player->quests.startBigQuest(1);
  EXPECT_EQ(player->getSetting("badges"), 101);
}

// If the player already has a quest's prize, they get a different prize.
TEST(TaskPrizes, AreNewToTheWinner) {
  TestPlayer player([](Dictionary& dict) {
    dict.research = TestPlayer::list<dict::Research>(
        {{.type = 3, .price = 5}, {.type = 1}, {.type = 3}, {.type = 1, .price = 7}});
    dict.big_quests =
        TestPlayer::list<dict::BigQuest>({{.prize_type = dict::BigQuest::research, .prize_number = 1},
                                          {.prize_type = dict::BigQuest::thirdReward},
                                          {.prize_type = dict::BigQuest::research, .prize_number = 4}});
  });
  player->army.researches.add({.dict_research_id = 4});  // ordered, but not finished
  const std::vector<Goods> expected[] = {
      {{Goods::research, 1, 1}, {Goods::research, 1, 3}, {Goods::research, 1, 2}, {Goods::balance, 5}},
      {{Goods::reward, 1, 3}, {Goods::reward, 1, 4}, {Goods::reward, 1, 4}},
      {{Goods::balance, 7}}};
  // The quests share one player, so the order matters: quest 1 hands out researches 1 to 3, and
  // quest 3 then has nothing but the price of research 4 to give.
  for (int quest = 1; quest <= 3; ++quest)
    for (const Goods& prize : expected[quest - 1]) {
      // Asking for the prize doesn't hand it out. It changes only after the credit on the next
      // line: first the named research, then one of the same type, then another type, and at last
      // coins.
      EXPECT_EQ(player->quests.prizeOf(player->dict.big_quests[quest]), GoodsList{prize});
      EXPECT_TRUE(player->wallet.credit({prize}));
    }
}

TEST_F(BigQuests, ShareOnePeriodAmongPremiumQuests) {
  const auto progressOf = [&](int quest) {
    return player->quests.premium_quests.find(&PremiumQuest::big_quest_id, quest)->progress;
  };
  const auto premium = [&] { return progressOf(2); };
  player->homeBase.buildings.add({.dict_building_id = 1, .level = 3});
  // Creates the rows of the premium quests, which the counts below need.
  player->quests.updateBigQuests();
  player->quests.countForBigQuests(1, 2);
  EXPECT_EQ(premium(), 50);
  player->quests.countForBigQuests(3, 71);
  // For type 3 the number identifies a war and isn't an amount. After war 71 one of two is still
  // missing, so progress stays at 50.
  player->quests.countForBigQuests(3, 71);  // the same war again
  EXPECT_EQ(premium(), 50);
  player->quests.countForBigQuests(3, 72);
  EXPECT_EQ(premium(), 100);
  player.time += 31 * DAY;
  player->quests.countForBigQuests(1, 1);
  EXPECT_EQ(premium(), 100);  // a new period doesn't reset a completed quest
  EXPECT_EQ(progressOf(3), 50)
      << "the headquarters must count in each period, because it may be unable to grow";
  EXPECT_FALSE(player->quests.takeBigQuestPrize(2));
  // Completing a premium quest isn't enough, as premium time must also be running when the prize
  // is taken.
  player->setSetting("premium_end", player.time + 1);
  EXPECT_TRUE(player->quests.takeBigQuestPrize(2));
  EXPECT_EQ(player->generals.gadgets.newest().count, 2);
  // 101 marks a quest whose prize has been taken, in contrast to 100.
  EXPECT_EQ(premium(), 101);
}

TEST_F(BigQuests, AreOpenedAndClosedByEvents) {
  EXPECT_TRUE(player->quests.availabilityOf(2).isAvailable);  // the last second of event 1
  EXPECT_EQ(player->quests.availabilityOf(2).eventId, 1);
  EXPECT_EQ(player->quests.availabilityOf(1).eventId, 0);
  ++player.time;
  EXPECT_FALSE(player->quests.availabilityOf(2).isAvailable);
  EXPECT_TRUE(player->quests.availabilityOf(1).isAvailable);
}

TEST_F(BigQuests, AnnounceEventsOnceADay) {
  // Seven days before the event's end, well inside its duration.
  player.time -= 7 * DAY;
  EXPECT_EQ(player->quests.announceEvent(), 0);  // events are announced from mission 5 on
  player->setSetting("current_mission", 5);
  const std::pair<Time, int> visits[] = {
      {0, 1}, {3600, 0}, {DAY, 0}, {2 * DAY, 1}, {3 * DAY, 0}};  // again 5 days before the event's end
  const Time start = player.time;
  for (const auto& [after, event] : visits) {
    player.time = start + after;
    EXPECT_EQ(player->quests.announceEvent(), event) << after;
  }
  // The waiting prize is announced even though the visit at the same time had nothing to announce.
  player->quests.premium_quests.add({.big_quest_id = 2, .progress = 100});
  EXPECT_EQ(player->quests.announceEvent(), 1);  // a prize is waiting
  EXPECT_EQ(player->quests.announceEvent(), 0);
}

}
}
