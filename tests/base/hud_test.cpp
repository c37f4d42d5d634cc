#include <gtest/gtest.h>

#include "base/scene/battle_button.h"
#include "base/scene/hud_buttons.h"
#include "base/scene/pin.h"
#include "base/scene/task_panel.h"
#include "base/windows/amount_slider.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/records.h"
#include "tests/kit/game.h"

namespace base {
namespace {

using namespace engine;
using namespace kit;

constexpr Vec AT{300, 300};

TEST(AmountSlider, FollowsTheFingerBetweenItsEnds) {
  Game game;
  int heard = -1;
  auto& slider = game.stage.add<AmountSlider>(game.context, AmountSlider::Style{.from = 0, .to = 20},
                                              [&](int amount) { heard = amount; });
  slider.place(AT);
  game.drag(AT + Vec{-117.5f, 0}, AT);
  EXPECT_EQ(slider.value(), 10);
  game.drag(AT, AT + Vec{400, 50});
  EXPECT_EQ(heard, 20);
  game.drag(AT + Vec{117, 0}, AT + Vec{-400, 0});
  EXPECT_EQ(heard, 0);
}

TEST(Pin, IsCollectedOnceByItselfOrItsBuilding) {
  Game game;
  int got = 0, calls = 0;
  Pin* target = nullptr;
  auto& pin = game.stage.add<Pin>(
      game.context, Pin::Style{.kind = Pin::money, .value = 3, .setPin = [&](Pin* now) { target = now; }},
      [&](int value) { got = value, calls++; });
  pin.place({300, 300});
  EXPECT_EQ(target, &pin);
  game.run(500);
  pin.setValue(5);
  target->collect();
  game.tap({300, 250});
  game.run(500);
  EXPECT_EQ(got, 5);
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(target, nullptr);
}

TEST(ExtendButton, MovesWithTheLand) {
  Game game;
  engine::Owner ear(game.app);
  ear.listen<LocationExtending>(
      [&](const LocationExtending&) { game.player.addSettingValue("base_location_size", 1); });
  auto& button = game.stage.add<ExtendButton>(game.context, Vec{300, 300});
  game.tap({300, 250});
  game.run(200);
  EXPECT_FLOAT_EQ(button.x, 640);
  game.player.setSetting("base_location_size", 9);
  button.update();
  EXPECT_FLOAT_EQ(button.x, 300 + 3 * 340 + 5 * 320);
}

TEST(BattleButton, OffersTheNextMissionToAnIdlePlayer) {
  Game game;
  auto& player = game.player;
  player.setSetting("current_mission", 12);
  EXPECT_EQ(offeredMission(player), 12);
  player.setSetting("current_mission", 50);
  EXPECT_EQ(offeredMission(player), 50);
  for (int mission = 1; mission <= 50; ++mission)
    for (const core::Objective objective : core::OBJECTIVES)
      if (mission != 7 || objective != core::Objective::noLosses)
        player.records.goals.add({.mission_id = mission, .goal = int(objective)});
  EXPECT_EQ(offeredMission(player), 7);
  player.records.goals.add({.mission_id = 7, .goal = int(core::Objective::noLosses)});
  EXPECT_EQ(offeredMission(player), 0);

  player.setSetting("current_mission", 3);
  auto& button = game.stage.add<BattleButton>(game.context);
  game.run(9000);
  button.reset();
  game.run(9000);
  EXPECT_FALSE(button.isPanelOpen());
  game.run(2000);
  EXPECT_TRUE(button.isPanelOpen());

  const Vec finished = button.toScreen({300, 0});  // as if a pin stood here, behind the open panel
  button.covers = [&](const engine::Rect& strip) { return strip.contains(finished); };
  game.run(20'000);
  EXPECT_FALSE(button.isPanelOpen());
}

TEST(TaskPanel, PaysOnceWhenTheGoalIsReached) {
  Game game;
  auto& player = game.player;
  ASSERT_GT(player.quests.startNextDailyTask(), 0);
  const auto quest = player.quests.dailyTask();
  int ends = 0;
  auto& panel = game.stage.add<TaskPanel>(game.context, [&] { ++ends; });
  panel.place({0, 300});
  const auto medals = player.getSetting("badges");
  player.quests.quests_local.update(
      quest.row->id, [&](player::LocalQuest& row) { row.result = quest.dictRow->mission_count; });
  panel.update();
  panel.fold();  // a lesson does this, too; only the round button stays visible
  game.run(500);
  // The second tap comes while the panel unfolds. The panel must still be able to fold later.
  for (const engine::Ms pause : {300, 1000}) {
    game.tap({Vec{64, 300}});
    game.run(pause);
  }
  panel.fold();
  game.run(500);
  game.tap({Vec{220 - 24, 300 + 29}});
  game.run(200);
  EXPECT_EQ(ends, 0);
  game.tap({Vec{64, 300}});
  game.run(1000);
  game.tap({Vec{220 - 24, 300 + 29}});
  game.run(200);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(player.getSetting("badges"), medals + quest.dictRow->reward_count);
  game.run(3000);
  game.tap({Vec{220 - 24, 300 + 29}});
  game.run(200);
  EXPECT_EQ(ends, 1);
}

}
}
