/*
 * Drives a game through its quest and event windows and compares the settings, offers and windows
 * that result. A test builds its own Career, opens a window with a request object, lets the game
 * run so that the window can settle, and presses buttons by caption or picture name. The settings
 * "current_global_mission" and "current_global_mission_progress" hold the running quest and its
 * percentage. Tests write them to set up a situation and read them to see what a press has done.
 * Quest ids, prices and percentages come from the game's dictionary, so a change to its rows can
 * change the expected numbers.
 */
#include <gtest/gtest.h>

#include "kit/countdown.h"
#include "kit/open_windows.h"
#include "kit/payments.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/task_kind.h"
#include "progress/progress.h"
#include "shop/checkout.h"
#include "store/dictionary.h"
#include "tests/kit/game.h"

namespace {

namespace open = kit::open;

// The order of the members matters: checkout takes a reference to payments, so payments must be
// declared, and thus built, first. The windows are added in the constructor's body, when both
// exist.
struct Career : kit::Game {
  kit::Payments payments{app, context};
  shop::Checkout checkout{app, context, payments};
  explicit Career(int party = 3) : Game(party) { progress::addWindows(context, checkout); }
  int progress() const { return int(player.getSetting("current_global_mission_progress")); }
  // Plain and premium quests are asked for separately. Quest 60, for example, is found with
  // isPremium and not without it.
  bool isOffered(int quest, bool isPremium = false) const {
    const auto offered = player.quests.offeredBigQuests(isPremium);
    return std::ranges::any_of(offered, [&](const auto* row) { return row->id == quest; });
  }
};

}

TEST(Quests, HaveAPictureForEveryText) {
  const Career game;
  int count = 0;
  for (const store::dict::BigQuestTask& task : game.player.dict.big_quests_tasks)
    for (const char* language : {"en", "ru"})
      if (const std::string sign(player::taskKind(task.type).inscription); !sign.empty()) {
        EXPECT_TRUE(game.app.pictures.exists(sign + language)) << sign + language;
        ++count;
      }
  // Without this check the test would also pass if no task had an inscription, because the loop
  // would then compare nothing.
  EXPECT_GT(count, 0);
}

TEST(Quests, AreStartedPaidAndRewarded) {
  Career game;
  const auto land = game.player.getSetting("base_location_size");
  // Less than the 100 coins that the task costs, so the first payment is a partial one.
  game.player.setSetting("balance", 60);
  // The reference is kept to see at the end that claiming the prize has closed the window: it
  // turns false when the node is gone.
  engine::Ref<engine::Node> window = *game.windows.open(open::BigQuests{1});
  game.run(600);
  game.press("60");  // ignored before the quest has begun
  EXPECT_EQ(game.player.getSetting("balance"), 60);
  game.press("Start the task");
  EXPECT_EQ(game.player.getSetting("current_global_mission"), 1);
  // The caption is the amount that can be paid now: 60 while the balance is 60, and later 40,
  // because 100 - 60 = 40 are left although the balance is 500.
  game.press("60");
  game.press("Not now");
  EXPECT_EQ(game.player.getSetting("balance"), 60);
  game.press("60");
  game.player.setSetting("balance", 70);  // an oil rig has produced meanwhile
  game.press("Yes");
  EXPECT_EQ(game.player.getSetting("balance"), 10) << "the player must pay only the confirmed price";
  EXPECT_EQ(game.player.quests.objectivePayment(1, 8).left, 40);
  EXPECT_EQ(game.player.quests.progressOf(game.player.dict.big_quests[1]), 20)
      << "60 of 100 coins for one of three tasks must make 20 percent";
  game.player.setSetting("balance", 500);
  game.run(100);
  game.press("40");
  game.press("Yes");
  EXPECT_EQ(game.player.getSetting("balance"), 460);
  // One of three tasks is complete, and 100 / 3 is cut to 33.
  EXPECT_EQ(game.progress(), 33);
  EXPECT_FALSE(game.player.quests.hasBigQuestPrize());

  game.player.quests.countForBigQuests(4, 2);  // the tasks progress while the window is open
  game.player.quests.countForBigQuests(7, 5);
  EXPECT_TRUE(game.player.quests.hasBigQuestPrize());
  game.run(100);
  // The gift has no caption here, so it is pressed by the name of its picture.
  game.press("gui/popups/gift-blk-full");
  game.run(500);
  EXPECT_FALSE(window);
  EXPECT_EQ(game.player.getSetting("base_location_size"), land + 1);
  EXPECT_EQ(game.player.getSetting("current_global_mission"), 0);
  EXPECT_FALSE(game.isOffered(1));
}

TEST(Quests, AskBeforeAnotherOneReplacesTheRunningOne) {
  Career game;
  game.player.quests.startBigQuest(1);
  game.windows.open(open::BigQuests{12});  // one of its tasks: victories in a row
  game.run(600);
  game.press("Start the task");
  EXPECT_EQ(game.player.getSetting("current_global_mission"), 1);
  // The request must wait for the confirmation. If the first press sent it, the row of victories
  // would be reset even for a player who then keeps the old quest.
  EXPECT_TRUE(game.server.asked.empty());
  game.press("Start the task");  // in the question, too
  game.run(500);
  EXPECT_EQ(game.player.getSetting("current_global_mission"), 12);
  EXPECT_EQ(game.server.asked, std::vector<std::string>{"resetWinsInRow"});
}

TEST(Quests, DontAskAboutOnesWhoseEventIsOver) {
  Career game;
  const auto& event = game.player.dict.big_quests_events[1];  // quests 78 to 80
  const auto end = core::parseDateTime(event.date_finish, game.player.zone).value();
  game.clock.start = end - 5;
  // With a quest already running, a press on "Start the task" would normally bring up the
  // question, so a missing question can be noticed below.
  game.player.quests.startBigQuest(1);
  game.windows.open(open::BigQuests{78});
  game.run(600);
  // A question would add to the stage, so an equal count after the press shows that none was
  // opened.
  const int shown = game.stage.count();
  game.clock.start = end + 5;
  game.press("Start the task");
  EXPECT_EQ(game.stage.count(), shown);
}

TEST(Quests, AreOfferedByProgressAndEvent) {
  Career game, soviet(1);
  EXPECT_FALSE(game.isOffered(3));  // the missions of its prize belong to another edition
  EXPECT_TRUE(soviet.isOffered(3));
  soviet.player.setSetting("mission_pack1", 1);
  EXPECT_FALSE(soviet.isOffered(3));
  EXPECT_TRUE(game.isOffered(4));
  EXPECT_FALSE(game.isOffered(5));  // the next quest of the series
  // A row in big_quests marks quest 4 as done, which moves the offer on to quest 5.
  game.player.quests.big_quests.add({.big_quest_id = 4});
  EXPECT_FALSE(game.isOffered(4));
  EXPECT_TRUE(game.isOffered(5));
  EXPECT_TRUE(game.isOffered(60, true));
  EXPECT_FALSE(game.isOffered(60));
  EXPECT_FALSE(game.isOffered(78));  // belongs to an event that isn't on
}

TEST(Events, LeadToAWaitingPrize) {
  Career game;
  const auto& event = game.player.dict.big_quests_events[1];  // quests 78 to 80
  game.clock.start = core::parseDateTime(event.date_start, game.player.zone).value() + 3600;
  EXPECT_EQ(game.windows.open(open::DueEvent{}), nullptr);  // the player hasn't reached mission 5 yet
  game.player.setSetting("current_mission", 5);
  game.player.quests.big_quests.add({.big_quest_id = 78});
  EXPECT_EQ(game.player.quests.statusOf(event).nextQuest, 79);
  // A quest that is running comes before the first one not yet done: 79 is still open, but
  // nextQuest must be 80.
  game.player.quests.startBigQuest(80);
  EXPECT_EQ(game.player.quests.statusOf(event).nextQuest, 80);
  game.player.setSetting("current_global_mission_progress", 100);
  const auto status = game.player.quests.statusOf(event);
  EXPECT_EQ(status.quests, (std::vector<int>{78, 79, 80, 77}));
  // Quest 78 is done and quest 80 stands at 100 percent, so two of the four quests make 200 / 4 =
  // 50.
  EXPECT_EQ(status.percent, 50);
  EXPECT_EQ(status.questWithPrize, 80);

  ASSERT_TRUE(game.windows.open(open::DueEvent{}));
  EXPECT_EQ(game.windows.open(open::DueEvent{}), nullptr);  // shown at most once a day
  int shown = 0;
  // Replaces the quest window by a function that notes the requested quest and builds nothing, so
  // the test can see where the button leads.
  game.windows.add<open::BigQuests>([&](engine::Group&, const open::BigQuests& request) {
    shown = request.quest;
    return nullptr;
  });
  game.run(600);
  game.press("Claim the prize");
  game.run(500);
  EXPECT_EQ(shown, 80);
}

TEST(Events, ShowTheTimeLeftInWords) {
  Career game;
  // Russian has three plural forms, chosen by the number's ending: 21 takes the singular, 23 the
  // form for few, and 12 the form for many.
  const core::Texts russian("assets/texts", "ru", "RU");
  // Under an hour the text is minutes and seconds (2720 = 45 * 60 + 20), and up to a full day it
  // is hours and minutes (5400 is one and a half hours). One second above 86,400 switches to whole
  // days, rounded down. A time that has passed shows as zero.
  const struct {
    const core::Texts& texts;
    std::int64_t seconds;
    const char* words;
  } cases[] = {{game.texts, 2720, "45:20"},
               {game.texts, 5400, "01:30"},
               {game.texts, 86'400, "24:00"},
               {game.texts, 86'401, "1 day"},
               {game.texts, 21 * 86'400, "21 days"},
               {russian, 21 * 86'400, "21 день"},
               {russian, 12 * 86'400, "12 дней"},
               {russian, 23 * 86'400, "23 дня"},
               {game.texts, -5, "00:00"}};
  for (const auto& test : cases) EXPECT_EQ(kit::timeText(test.texts, test.seconds), test.words);
}
