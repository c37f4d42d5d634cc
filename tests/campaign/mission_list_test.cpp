/*
 * Drives the mission list and the mission scene by taps and by the game's clock, and reads the
 * results from the player's settings, the length of the list or a flag set by a window's handler.
 * Medals, goals and wins are put into the player's data first, since they decide which missions
 * are open, suggested or explained. After taps and scene changes, game.run lets time pass until
 * the effect can be seen.
 */
#include <gtest/gtest.h>

#include "campaign/mission_list.h"
#include "campaign/mission_scene.h"
#include "core/kinds.h"
#include "kit/open_windows.h"
#include "player/generals.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"
#include "tests/kit/game.h"

using campaign::MissionChoice;

TEST(MissionList, OpensAPacksMissionsInOrder) {
  kit::Game game;
  const campaign::Progress progress(game.player);
  std::vector<MissionChoice> tapped;
  auto& list = game.stage.add<campaign::MissionList>(game.context, progress,
                                                     [&](MissionChoice choice) { tapped.push_back(choice); });
  list.place(game.stage.centre());
  list.jumpTo(600);
  std::int64_t missing = 0;
  // The handler only notes how many medals are lacking. It returns no window, so nothing covers
  // the list when the next tap comes.
  game.windows.add<kit::open::NoMoney>([&](auto&, const kit::open::NoMoney& request) {
    missing = request.missing;
    return nullptr;
  });

  // Rows are 92 high. Both points are fixed on the screen, so they hit the pack only while the
  // list is scrolled to 600.
  const engine::Vec pack = list.firstRow()->toScreen() + engine::Vec{0, 92 * 10},
                    price = pack + engine::Vec{106, 14};
  const auto tap = [&](engine::Vec at) {
    game.tap(at);
    game.run(1500);
  };
  const auto medals = game.player.dict.packs[1].price;
  game.player.setSetting("badges", medals - 1);
  tap(price);
  EXPECT_EQ(missing, 1);
  tap(pack);
  // The list has 51 rows while the pack is closed. An open pack adds ten, which gives the 61 rows
  // expected below.
  EXPECT_FLOAT_EQ(*list.length, 92 * 51) << "a locked pack must stay closed";

  game.player.setSetting("badges", medals);
  tap(price);
  EXPECT_EQ(game.player.getSetting("badges"), medals) << "the player must be asked before medals are spent";
  tap(game.stage.centre() + engine::Vec{130, 156});
  EXPECT_EQ(game.player.getSetting("badges"), 0);
  EXPECT_EQ(game.player.getSetting("mission_pack1"), 1);
  EXPECT_FLOAT_EQ(*list.length, 92 * 61) << "a bought pack must open at once";
  // Opening the pack may have moved the list. It is stopped and put back to 600, so that the
  // points computed above are valid again.
  list.stop();
  list.jumpTo(600);
  for (int row = 1; row <= 3; ++row) tap(pack + engine::Vec{0, 4.f + 92.f * float(row)});
  EXPECT_EQ(tapped, (std::vector<MissionChoice>{{1, true}, {2, true}}))
      << "the third mission must stay locked until a medal is won";
  tap(pack);
  EXPECT_FLOAT_EQ(*list.length, 92 * 51);
  EXPECT_FALSE(list.show({9, true})) << "a locked mission can't be shown";
  EXPECT_TRUE(list.show({2, true}));
  EXPECT_FLOAT_EQ(*list.length, 92 * 61) << "the pack of the shown mission must open";

  const auto isOpen = [&](int mission) {
    return campaign::isPackMissionOpen(game.player, game.player.dict.pack_missions[mission]);
  };
  // A goal reached in mission 2 opens the pack as far as mission 4, two further, and no more.
  game.player.records.pack_goals.add({.mission_id = 2, .goal = 3});
  EXPECT_TRUE(isOpen(4));
  EXPECT_FALSE(isOpen(5));
}

// All missions are won, and the last one has all medals. So the suggested mission is the first that lacks some.
TEST(MissionScene, SelectsTheMissionThatThePlayerComesFrom) {
  struct Elsewhere : engine::Scene {
    Elsewhere(engine::Parent parent, const campaign::OpenPlacement&) : Scene(parent) {}
  };
  kit::Game game;
  game.player.setSetting("battles", 50);
  const int end = game.player.dict.missions.size();
  // Missions 1, 2 and the last one get every objective, the others only the victory. So mission 3
  // is the first that lacks medals.
  for (int mission = 1; mission <= end; ++mission)
    for (const core::Objective objective : core::OBJECTIVES)
      if (mission < 3 || mission == end || objective == core::Objective::victory)
        game.player.records.goals.add({.mission_id = mission, .goal = int(objective)});
  game.app.scenes.add<campaign::OpenMissions, campaign::MissionScene>("missions", game.context);
  game.app.scenes.add<campaign::OpenPlacement, Elsewhere>("placement");
  // A mission that still lacks medals stays selected, as 3 and 10 do. A player who comes from 2 or
  // from the last one, where nothing is left to win, gets the suggested mission 3.
  const std::pair<int, int> CASES[] = {{2, 3}, {3, 3}, {10, 10}, {end, 3}};
  for (const auto& [from, selected] : CASES) {
    game.app.scenes.go(campaign::OpenMissions{{from}});
    game.run(3000);
    // The tap starts the selected mission, and last_mission then tells which one it was.
    game.tap({game.stage.width - campaign::MissionList::WIDTH - 142, game.stage.height - 62});
    game.run(2000);
    EXPECT_EQ(game.player.getSetting("last_mission"), selected) << "from " << from;
  }
}

// The first visit after two victories brings a lesson, the second one a spotlight on the start button.
TEST(MissionScene, PointsAtTheStartOfTheThirdMissionInEachEdition) {
  for (const int edition : {1, 2, 3}) {
    kit::Game game(edition);
    game.player.setSetting("battles", 2);
    for (const int mission : {1, 2})
      game.player.records.goals.add({.mission_id = mission, .goal = int(core::Objective::victory)});
    game.app.scenes.add<campaign::OpenMissions, campaign::MissionScene>("missions", game.context);
    for (const int visit : {1, 2}) {
      game.app.scenes.go(campaign::OpenMissions{});
      game.run(3000);
      // The expected value is 0 after the first visit and 1 after the second, so the lesson alone
      // must not mark the start button as highlighted.
      EXPECT_EQ(game.player.getSetting("mission_highlighted3"), visit - 1) << edition;
    }
  }
}

// The window of the promotion covers the list, and a tap on one of its skills can't be taken back.
TEST(MissionScene, TellsOfAPromotionWhenThePlayerRests) {
  kit::Game game;
  game.player.records.goals.add({.mission_id = 1, .goal = int(core::Objective::victory)});
  game.player.setSetting("no_tutorial", 1);
  // The current general is settled first, because the update needs his id.
  game.player.generals.updateCurrentGeneral();
  game.player.generals.generals.update(game.player.generals.currentGeneral()->id,
                                       [](player::General& general) { general.wins = 3; });
  bool isTold = false;
  game.windows.add<kit::open::Promotion>([&](auto&, const kit::open::Promotion&) {
    isTold = true;
    return nullptr;
  });
  game.app.scenes.add<campaign::OpenMissions, campaign::MissionScene>("missions", game.context);
  game.run(2000);
  // The wait must count from this tap and the visit after it, not from the 2000 ms before. After
  // 500 ms the window is still held back, after 1500 ms it must have come.
  game.tap({5, 5});
  game.app.scenes.go(campaign::OpenMissions{});
  game.run(500);
  EXPECT_FALSE(isTold);
  game.run(1000);
  EXPECT_TRUE(isTold);
}
