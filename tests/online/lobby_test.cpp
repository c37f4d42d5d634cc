#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "api/account.h"
#include "base/open_base.h"
#include "battle/missions.h"
#include "battle/unit_type.h"
#include "core/lessons.h"
#include "core/units.h"
#include "kit/open_windows.h"
#include "online/army_scene.h"
#include "online/lobby.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "tests/kit/game.h"
#include "tests/online/simulated_network.h"

using nlohmann::json;

namespace {

// Empty scenes. Field also records the duel for which it was opened.
struct Field : engine::Scene {
  Field(engine::Parent parent, std::vector<online::OpenDuel>& duels, const online::OpenDuel& duel)
      : Scene(parent) {
    duels.push_back(duel);
  }
};
struct Home : engine::Scene {
  Home(engine::Parent parent, const base::OpenBase&) : Scene(parent) {}
};

struct Player : kit::Game {
  std::vector<online::OpenDuel> duels;
  std::unique_ptr<online::OpponentSearch> search;

  Player() {
    player.setSetting("id", 7);
    app.scenes.add<online::OpenDuel, Field>("duel", duels);
    app.scenes.add<base::OpenBase, Home>("base");
    const json card{{"name", "Ann"}, {"photo", 3}, {"player_flag", "../../x"}, {"party", 2}};
    server.answers["findOpponent"] = {{"request_id", 5}, {"is_server", 1}, {"fake_battle", 1}};
    server.answers["getBattleData"] = {{"player_id1", 7},        {"player_id2", 1},
                                       {"player_data1", card},   {"player_data2", card},
                                       {"army1", "{1,5,0,2,3}"}, {"army2", "{1,31,1,4,4},{1,31,1,5,5}"},
                                       {"map_file", "field"}};
  }
  void seek(int price = 0) {
    search = std::make_unique<online::OpponentSearch>(app, context, online::OpenArmy{});
    search->start({.units = {{1, 5, false, 2, 3}}, .hire = {.isReady = price > 0, .price = {price}}});
  }
};

}

// With the war's end, the result window can say that a victory came too late for the war.
TEST(OpponentSearch, StoresTheWarsEndWithItsBattles) {
  using api::BattleKind;
  for (const auto kind :
       {BattleKind::ordinary, BattleKind::clanWar, BattleKind::leadersWar, BattleKind::best}) {
    const bool isForWar = kind != BattleKind::ordinary;
    Player player;
    player.player.setSetting("clan_war_end", 5000);
    player.search =
        std::make_unique<online::OpponentSearch>(player.app, player.context, online::OpenArmy{.kind = kind});
    player.search->start({.units = {{1, 5, false, 2, 3}}});
    player.run(20'000);
    ASSERT_EQ(player.duels.size(), 1u);
    EXPECT_EQ(player.duels.front().warEnd, isForWar ? 5000 : 0);
    EXPECT_EQ(player.player.getText("last_search_data").find("meets_friend=1") == std::string::npos, isForWar)
        << "a search for a war must not accept a friend's challenge, because duels don't count for wars";
  }
}

// Each third victory raises the general's level, without an end.
TEST(OpponentSearch, IsAcceptedWithAGeneralOfAnyLevel) {
  Player player;
  player::Generals& generals = player.player.generals;
  ASSERT_TRUE(generals.generals.update(generals.currentGeneral()->id, [](auto& row) { row.level = 5000; }));
  player.seek();
  api::FindOpponent read;
  EXPECT_EQ(api::read(*api::parseForm(player.player.getText("last_search_data")), read), "");
}

TEST(OpponentSearch, StartsNoBattleForAStageOfTheCupThatIsOver) {
  for (const int left : {-1, 60}) {
    Player player;
    player.player.setSetting("tournament_start", player.player.now() + left);
    player.search = std::make_unique<online::OpponentSearch>(
        player.app, player.context, online::OpenArmy{.kind = api::BattleKind::cup, .targetId = 1});
    player.search->start({.units = {{1, 5, false, 2, 3}}});
    player.run(20'000);
    EXPECT_EQ(player.duels.size(), left > 0);
    EXPECT_EQ(player.app.scenes.at<base::OpenBase>(), left < 0);
  }
}

TEST(OpponentSearch, OpensTheBattleWhenAnOpponentIsFound) {
  Player player;
  player.server.answers["getBattleData"]["general2"] = R"({"gadgets": [31, 0, 0]})";
  player.seek(60);
  player.run(20'000);
  ASSERT_EQ(player.duels.size(), 1u);
  const online::OpenDuel& duel = player.duels.front();
  const auto catalogue = battle::catalogueOf(player.player.dict);
  const battle::UnitType& tank = *catalogue->unit(5);
  EXPECT_GT(battle::withSkillsOf(duel.opponentGeneral, tank).hp, 1.9f * tank.hp)
      << "the gadget of the opponent's general must strengthen the tank";
  EXPECT_EQ(duel.battleId, 5);
  EXPECT_EQ(duel.opponent.edition, 2);
  ASSERT_EQ(duel.army.size(), 1u);
  EXPECT_EQ(duel.army[0].cell, (core::Cell{2, 3}));
  EXPECT_EQ(duel.opponentArmy.size(), 2u);
  EXPECT_EQ(duel.hire.price.amount, 60);
  EXPECT_EQ(player.player.getText("last_net_army"), "")
      << "a ready army must not be saved as the player's last army";
  EXPECT_EQ(player.player.settings.getJson("last_enemy_army")["units"].get<std::string>().find('['), 0u);
}

TEST(OpponentSearch, StartsBothPairedPlayersTogether) {
  SimulatedNetwork air;
  Player players[2];
  for (int i = 0; i < 2; ++i) {
    players[i].player.setSetting("id", 7 + i);
    players[i].server.lines = [&air](std::string channel) { return air.join(std::move(channel)); };
    players[i].server.answers["findOpponent"] = {{"request_id", 5}, {"is_server", 1 - i}, {"fake_battle", 0}};
    players[i].server.answers["getBattleData"]["player_id2"] = 8;
    players[i].server.answers["getBattleData"]["seed"] = 99;
  }
  players[0].seek();
  for (int second = 0; second < 30; ++second) {
    if (second == 5) players[1].seek();
    for (int i = 0; i < 60; ++i) {
      air.time += 1000.0 / 60;
      for (Player& player : players) player.run(1);
    }
  }
  for (int i = 0; i < 2; ++i) {
    ASSERT_EQ(players[i].duels.size(), 1u);
    const online::OpenDuel& duel = players[i].duels.front();
    EXPECT_EQ(duel.isHost, i == 0);
    EXPECT_FALSE(duel.isFake);
    EXPECT_EQ(duel.seed, 99u);
    EXPECT_EQ(duel.opponent.id, 8 - i);
  }
  EXPECT_TRUE(air.ends.empty()) << "both players must have left the channel";
}

TEST(OpponentSearch, IsCancelledWhenThePlayerLeaves) {
  Player player;
  player.server.answers["findOpponent"] = {{"request_id", 5}, {"is_server", 0}, {"fake_battle", 0}};
  player.app.scenes.add<online::OpenArmy, online::ArmyScene>("army", player.context);
  player.app.scenes.go(online::OpenArmy{.units = {5}});
  for (int i = 0; i < 1000 && !player.server.count("findOpponent"); ++i) player.run(50);
  ASSERT_EQ(player.server.count("findOpponent"), 1);
  player.app.scenes.go(base::OpenBase{});  // the player has pressed the back button
  player.run(200'000);
  EXPECT_EQ(player.server.count("cancelSearch"), 1);
  EXPECT_EQ(player.server.count("findOpponent"), 1);
}

TEST(OpponentSearch, ReturnsToTheBaseWithoutAnOpponent) {
  for (const bool hasLine : {true, false}) {
    Player player;
    player.server.answers["findOpponent"] =
        hasLine ? json{{"request_id", 5}, {"is_server", 0}, {"fake_battle", 0}} : json();
    player.seek();
    player.run(hasLine ? 40'000 : 15'000);
    EXPECT_EQ(player.app.scenes.at<base::OpenBase>(), !hasLine)
        << "the search must end early if the server doesn't answer";
    EXPECT_EQ(player.server.count("findOpponent"), hasLine ? 2 : 3);
    player.run(150'000);
    EXPECT_TRUE(player.app.scenes.at<base::OpenBase>());
    EXPECT_EQ(player.server.count("cancelSearch"), 1);
    EXPECT_TRUE(player.duels.empty());
  }
}

TEST(OpponentSearch, ContinuesAfterLostAnswers) {
  Player player;
  const json waits{{"request_id", 5}, {"is_server", 0}, {"fake_battle", 0}};
  for (int half = 0; half < 320; ++half) {
    player.server.answers["findOpponent"] = player.server.count("findOpponent") % 2 ? json() : waits;
    if (half == 0) player.seek();
    player.run(500);
  }
  EXPECT_FALSE(player.app.scenes.at<base::OpenBase>());
}

// The next visit shows the units where the player has placed them, unless these units have fought.
TEST(ArmyScene, KeepsThePlacedArmyUntilItFights) {
  constexpr engine::Vec SEARCH{138, 698}, LAST_ARMY{402, 568};
  const struct {
    engine::Vec button;
    bool isFound, isKept;
    int kind = 5;
  } CASES[] = {{SEARCH, false, true},
               {SEARCH, true, false},
               {SEARCH, false, true, core::unit::IL_2},
               {LAST_ARMY, true, true}};
  for (const auto& [button, isFound, isKept, kind] : CASES) {
    Player player;
    if (!isFound) player.server.answers["findOpponent"] = json();
    player.player.setSetting("last_net_army", api::textOf(api::Army{{1, 25, true, 1, 1}}));
    player.player.setSetting("no_tutorial", 1);
    player.player.army.addUnits(kind, 1);
    player.player.settings.setJson("kept_army", {{"online", {{kind, 7, 10, 10}}}});
    player.app.scenes.add<online::OpenArmy, online::ArmyScene>("army", player.context);
    player.app.scenes.go(online::OpenArmy{});
    player.run(3000);
    player.tap(button);
    player.run(60'000);
    EXPECT_EQ(player.duels.size(), isFound);
    EXPECT_EQ(player.player.settings.getJson("kept_army").contains("online"), isKept);
  }
}

// Another general may allow fewer planes in a squad. The others then form a squad of their own.
TEST(ArmyScene, KeepsTheFreeSquadsBesideSavedPlanes) {
  Player player;
  player.player.setSetting("no_tutorial", 1);
  player.player.army.addUnits(core::unit::IL_2, 6);
  player.player.settings.setJson("kept_army", {{"online", json(6, {core::unit::IL_2, 5, 10, 10})}});
  player.app.scenes.add<online::OpenArmy, online::ArmyScene>("army", player.context);
  player.app.scenes.go(online::OpenArmy{});
  player.run(3000);
  EXPECT_EQ(player.player.settings.getJson("kept_army")["online"].back()[1], 6);
}

TEST(ArmyScene, KeepsTheArmyForAWarInPlaceOfARefusedSquad) {
  constexpr int KIND = 5;
  Player player;
  player.player.setSetting("no_tutorial", 1);
  player.player.army.addUnits(KIND, 1);
  player.player.settings.setJson("kept_army", {{"war", {{KIND, 1, 10, 10}}}});
  player.app.scenes.add<online::OpenArmy, online::ArmyScene>("army", player.context);
  player.app.scenes.go(online::OpenArmy{.kind = api::BattleKind::clanWar});
  player.run(3000);
  const json kept = player.player.settings.getJson("kept_army")["war"];
  ASSERT_EQ(kept.size(), 1u);
  EXPECT_EQ(kept[0][1], 1) << "the unit must stand in the first squad";
}

TEST(ArmyScene, TeachesNewcomersBeforeTheirFirstBattle) {
  constexpr engine::Vec SEARCH{138, 698};
  for (const engine::Ms untilTap : {2500, 15'000}) {  // in a hurry; at leisure
    Player player;
    player.app.scenes.add<online::OpenArmy, online::ArmyScene>("army", player.context);
    player.app.scenes.go(online::OpenArmy{});
    player.run(untilTap);
    EXPECT_TRUE(player.tutor.wasShown(core::lesson::FREE_SQUADS));
    if (!player.tutor.isBusy())
      for (const engine::Ms pause : {400, 20'000}) player.tap(SEARCH), player.run(pause);
    EXPECT_TRUE(player.tutor.isBusy()) << "the lesson about the beginner's army";
    EXPECT_TRUE(player.duels.empty());
    player.tap(SEARCH);
    player.run(20'000);
    EXPECT_EQ(player.duels.size(), 1u);
  }
}

TEST(ReadyArmies, ContainTheLastArmyWhileItsUnitsLive) {
  Player player;
  const api::Army army{{1, 25, true, 1, 1}, {5, 5, false, 2, 2}, {5, 5, false, 3, 2}};
  player.player.setSetting("last_net_army", api::textOf(army));
  player.player.army.addUnits(5, 1);
  EXPECT_TRUE(online::lastArmy(player.player).empty());
  player.player.army.addUnits(5, 1);
  EXPECT_EQ(online::lastArmy(player.player), army);
  player.player.setSetting("last_net_army", "{\"a\":1}");
  EXPECT_TRUE(online::lastArmy(player.player).empty());
}

TEST(ReadyArmies, ContainTheUnitsThatABigQuestNeeds) {
  Player player;
  const auto usual = online::baseArmy(player.player).units;
  const auto& tasks = player.player.dict.big_quests_tasks;
  const auto task = std::ranges::find(tasks, 11, &store::dict::BigQuestTask::type);
  ASSERT_NE(task, tasks.end());
  player.player.setSetting("current_global_mission", task->big_quest_id);
  EXPECT_EQ(online::baseArmy(player.player).units, task->unites);
  EXPECT_NE(task->unites, usual);
  player.player.setSetting(
      "current_global_mission_data",
      R"({"objectives":[{"type":11,"value":2,"status":0},{"type":4,"value":2,"status":1}]})");
  EXPECT_EQ(online::baseArmy(player.player).units, task->unites) << "only another task is done";
  player.player.setSetting("current_global_mission_data",
                           R"({"objectives":[{"type":11,"value":3,"status":1}]})");
  EXPECT_EQ(online::baseArmy(player.player).units, usual)
      << "the usual army must be offered again when the task is done";
}

TEST(Lobby, ReloadsTheOpenWindowAfterANewName) {
  kit::Game game;
  online::Lobby lobby(game.app, game.context);
  game.server.answers["getMyRating"] = {{"name", "Commander"}};
  game.context.windows.open(kit::open::OnlineWindow{});
  game.run(1000);
  game.context.server.send(api::RenameRequest{"Ann"});
  game.player.setSetting("username", "Ann");
  game.run(1000);
  EXPECT_EQ(game.server.count("getMyRating"), 2);
}

// Players who wait for midnight in the open window see what begins then.
TEST(Lobby, ShowsTheNextEventWhenOneEnds) {
  kit::Game game;
  online::Lobby lobby(game.app, game.context);
  int built = 0;
  lobby.addPage(online::Tab::best, [&built](engine::Group& body, online::OnlineWindow&) -> online::Page& {
    ++built;
    return body.add<online::Page>();
  });
  game.player.setSetting("battle_type", api::BATTLE_OF_THE_BEST);
  game.player.setSetting("clan_war_end", game.player.now() + 5);
  game.context.windows.open(kit::open::OnlineWindow{online::Tab::best});
  game.run(3000);
  EXPECT_EQ(built, 1);
  game.run(6000);
  EXPECT_EQ(built, 2);
}
