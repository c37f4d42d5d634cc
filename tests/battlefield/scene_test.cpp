#include <gtest/gtest.h>

#include "battle/air_support.h"
#include "battle/units.h"
#include "battle/world.h"
#include "battlefield/battle_scene.h"
#include "battlefield/field.h"
#include "battlefield/group_bar.h"
#include "battlefield/objectives.h"
#include "battlefield/save_losses.h"
#include "kit/window.h"
#include "player/army.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/task_kind.h"
#include "tests/battle/field.h"
#include "tests/kit/game.h"

namespace {

template <class T>
T* find(engine::Group& group) {
  for (int i = 0; i < group.count(); ++i) {
    if (auto* found = dynamic_cast<T*>(&group.child(i))) return found;
    if (auto* inner = dynamic_cast<engine::Group*>(&group.child(i)))
      if (T* found = find<T>(*inner)) return found;
  }
  return nullptr;
}

// A game that can load missions and fight them.
struct Mission : kit::Game {
  std::vector<battlefield::BattleEnded> ends;
  engine::Owner ear{app};
  Mission() : kit::Game(3) {
    app.scenes.add<battlefield::OpenBattle, battlefield::BattleScene>("battle", context);
    ear.eachFrame([this](engine::Ms) { gameClock.step(); });
    ear.listen<battlefield::BattleEnded>([this](const auto& end) { ends.push_back(end); });
  }
  const battle::Battle* running() const {
    const auto* scene = dynamic_cast<battlefield::BattleScene*>(app.scenes.current());
    return scene ? scene->running() : nullptr;
  }
  int started() const { return int(player.getSetting("battles")); }
  bool waitForBattle(int number) {
    for (int tries = 0; tries < 3000 && started() < number; ++tries) run(50);
    return started() == number && running();
  }
  battlefield::Field& field() { return *find<battlefield::Field>(*app.scenes.current()); }
  battlefield::GroupBar& groups() { return *find<battlefield::GroupBar>(*app.scenes.current()); }
};

}

TEST(BattleScene, TakesAndReportsTheArmyOnce) {
  Mission game;
  game.player.army.addUnits(9, 3);
  const auto ready = [&] { return game.player.army.getAllUnits(player::Unit::ready).size(); };
  battlefield::OpenBattle open{.mission = 2, .army = {{9, 1, {10, 10}}, {9, 1, {11, 10}}}};
  game.app.scenes.go(open);
  ASSERT_TRUE(game.waitForBattle(1));
  EXPECT_EQ(ready(), 1);
  EXPECT_EQ(game.player.getText("last_level_file"), "usa_level_2.level");
  EXPECT_NE(std::ranges::find(game.server.asked, "unitStats?mission_id=2&units=[[9,2]]"),
            game.server.asked.end());

  ASSERT_TRUE(game.player.army.loseBattle({{9, 1}}));
  open.isRestart = true;
  game.app.scenes.go(open);
  ASSERT_TRUE(game.waitForBattle(2));
  EXPECT_EQ(ready(), 1);
  EXPECT_TRUE(game.ends.empty());
  EXPECT_EQ(game.player.army.cancelBattle().units, 1);  // the other one fell in the first try

  // The ready army is paid when its battle begins, and only once for several tries. If the game ends during
  // the first try, the player gets the price of the living units back.
  const auto steel = game.player.getSetting("steel");
  open = {.mission = 2, .isArmyLent = true, .price = 20};
  for (const int battle : {3, 4}) {
    game.app.scenes.go(open);
    EXPECT_EQ(game.player.getSetting("steel"), battle == 3 ? steel : steel - 20);
    ASSERT_TRUE(game.waitForBattle(battle));
    EXPECT_EQ(game.player.getSetting("steel"), steel - 20);
    ASSERT_TRUE(game.player.army.loseBattle({}));
    open.isRestart = true;
  }
  const player::Army::ReturnedArmy home = game.player.army.cancelBattle();
  EXPECT_TRUE(home.wasLost && home.units == 0 && home.hirePrice.amount == 0);
  open.isRestart = false;
  game.app.scenes.go(open);
  ASSERT_TRUE(game.waitForBattle(5));
  EXPECT_EQ(game.player.army.cancelBattle().hirePrice.amount, 20);
  EXPECT_FALSE(game.player.army.cancelBattle());
  EXPECT_EQ(game.player.getSetting("steel"), steel - 20);
}

TEST(Duels, CountForBigQuests) {
  kit::Game game(3);
  game.player.quests.updateBigQuests();
  battle::Outcome outcome{.won = true};
  outcome.tally.killsByFamily = {0, 4, 3, 2, 1};
  battlefield::countDuel(game.player, outcome, {.isBaseArmy = true});
  outcome.won = false;
  battlefield::countDuel(game.player, outcome, {.isHunt = true, .isBaseArmy = true});
  const auto state = game.player.quests.bigQuestState(true);
  using Task = player::TaskKind;
  const std::map<int, int> expected = {{Task::huntWins, 0}, {Task::onlineWins, 1}, {Task::baseArmyWins, 1},
                                       {Task::vehicles, 8}, {Task::infantry, 6},   {Task::artillery, 4}};
  for (const auto& [type, value] : expected) EXPECT_EQ(state.value(type), value) << type;
}

TEST(BattleScene, GivesDevelopersAnArmyAndAMemoryCheck) {
  Mission game;
  game.context.isDeveloper = true;
  game.player.army.addUnits(9, 1);
  game.app.scenes.go(battlefield::OpenBattle{.mission = 2, .army = {{9, 1, {10, 10}}}});
  ASSERT_TRUE(game.waitForBattle(1));
  EXPECT_EQ(game.running()->units().count(battle::Side::own), 30);  // and five planes
  EXPECT_EQ(game.player.army.units.size(), 1);
  game.app.bus.send(battlefield::CheckMemory{});
  game.run(4000);
  EXPECT_EQ(game.started(), 1);
  ASSERT_TRUE(game.waitForBattle(2));
  game.run(1000);
  game.key("back");
  game.run(2000);
  game.press("Yes", 1000);
  ASSERT_EQ(game.ends.size(), 1u);
  EXPECT_TRUE(game.ends[0].outcome.survivors.empty()) << "the army must not enter the player's stock";
}

TEST(BattleScene, PausesByButtonAndBehindWindows) {
  Mission game;
  game.app.scenes.go(battlefield::OpenBattle{.mission = 5, .isArmyLent = true});
  ASSERT_TRUE(game.waitForBattle(1));
  const auto passed = [&] {
    const double before = game.running()->time();
    game.run(500);
    return game.running()->time() - before;
  };
  const engine::Vec pause{55, 180};
  EXPECT_NEAR(passed(), 500, 20);
  for (int taps = 0; taps < 2; ++taps) game.tap(pause);  // a double tap
  EXPECT_EQ(passed(), 0);
  game.tap(pause);
  EXPECT_NEAR(passed(), 500, 20);
  auto& window = game.stage.add<kit::Popup>(game.context);
  EXPECT_EQ(passed(), 0);
  game.stage.add<kit::Popup>(game.context).hide();
  game.run(400);
  EXPECT_EQ(passed(), 0) << "the battle must stay paused while another window is open";
  window.hide();
  game.run(400);
  EXPECT_NEAR(passed(), 500, 20);

  game.tap(pause);
  game.run(100);
  for (const auto phase : {engine::Touch::began, engine::Touch::ended})  // the back key asks whether to leave
    game.app.feed({.kind = engine::InputEvent::key, .phase = phase, .name = "back"});
  game.run(1000);
  game.tap({813, 498});  // meant for the map, but the question has just opened
  game.run(500);
  ASSERT_TRUE(game.ends.empty()) << "the player must be asked before the battle is given up";
  game.press("Yes", 1000);
  ASSERT_EQ(game.ends.size(), 1u);
  EXPECT_EQ(game.ends[0].outcome.reason, battle::EndReason::retreat);
  EXPECT_GT(game.gameClock.frameLength(), 0) << "the game's clock must run again after the battle";
}

TEST(BattleScene, TakesPlanesThatWereSentInAPauseOffTheirButton) {
  Mission game;
  constexpr int TANK = 98, PLANE = 158;
  game.player.setSetting("no_tutorial", 1);
  game.app.scenes.go(battlefield::OpenBattle{.mission = 5, .kinds = {TANK, PLANE}, .isArmyLent = true});
  ASSERT_TRUE(game.waitForBattle(1));
  game.run(1000);
  for (const engine::Vec button : {engine::Vec{55, 180}, game.groups().placeOf(2), {115, 653}}) {
    game.tap(button);
    game.run(1000);
  }
  ASSERT_TRUE(game.field().isPaused && game.running()->air().wings().empty());
  EXPECT_EQ(game.groups().groups(), 1);
}

TEST(BattleScene, TeachesUntilTheFirstBattleWasFought) {
  Mission game;
  int battles = 0;
  for (const auto& [reached, then] : {std::pair{0, 1}, {4, 1}, {9, 9}}) {
    game.player.setSetting("last_tutorial_step2", reached);
    game.app.scenes.go(battlefield::OpenBattle{.mission = 1, .isArmyLent = true});
    ASSERT_TRUE(game.waitForBattle(++battles));
    game.run(500);
    EXPECT_EQ(game.player.getSetting("last_tutorial_step2"), then) << reached;
  }
}

// The same tap on the screen can then send one squad after the other.
TEST(BattleScene, KeepsTheCameraStillDuringLessons) {
  Mission game;
  game.app.scenes.go(battlefield::OpenBattle{.mission = 3, .isArmyLent = true});
  ASSERT_TRUE(game.waitForBattle(1));
  game.run(3000);
  const engine::Vec shown = game.field().camera().centre();
  for (const int squad : {1, 2}) {
    for (int taps = 0; taps < 2; ++taps) {  // a double tap
      game.tap(game.groups().placeOf(squad));
      game.run(150);
    }
    game.run(1000);
    EXPECT_EQ(game.field().camera().centre(), shown) << squad;
    EXPECT_FALSE(game.field().input.selected().empty()) << squad;
    game.tap(game.stage.centre() + engine::Vec{60, 0});
    game.run(1500);
    EXPECT_EQ(game.field().camera().centre(), shown) << squad;
  }
}

// The next squad can still be sent to the same place.
TEST(BattleScene, ShowsTheMarchToPlayersWhoOnlyWait) {
  Mission game;
  game.app.scenes.go(battlefield::OpenBattle{.mission = 1, .isArmyLent = true});
  ASSERT_TRUE(game.waitForBattle(1));
  game.run(3000);
  for (const int squad : {1, 2}) {
    game.tap(game.groups().placeOf(squad));
    game.run(700);
    for (int taps = 0; taps < 2; ++taps) {  // a double tap
      game.tap(game.stage.centre() + engine::Vec{60, 0});
      game.run(150);
    }
    game.run(700);
  }
  const engine::Vec goal = game.field().camera().centre();
  game.run(6000);
  const engine::Rect view = game.field().camera().view();
  EXPECT_TRUE(std::ranges::any_of(
      game.running()->units().of(battle::Side::own),
      [&](const battle::Unit* unit) { return view.contains(battlefield::toVec(unit->at)); }));
  game.tap(game.groups().placeOf(3));
  game.run(600);
  const engine::Vec away = game.field().camera().centre() - goal;
  EXPECT_LT(std::hypot(away.x, away.y), 1);
}

TEST(BattleScene, ShowsTheWholeArmyAtTheStart) {
  Mission game;
  game.app.scenes.go(battlefield::OpenBattle{.mission = 5, .isArmyLent = true});
  ASSERT_TRUE(game.waitForBattle(1));
  engine::Rect view = game.field().camera().view();
  view.width -= game.field().coveredRight;
  for (const battle::Unit* unit : game.running()->units().of(battle::Side::own))
    EXPECT_TRUE(view.contains(battlefield::toVec(unit->at))) << unit->at.x << ", " << unit->at.y;
}

// Players can also select any squad while the officer speaks about the first enemy gun.
TEST(BattleScene, LetsPlayersSelectSquadsWhileTheOfficerSpeaks) {
  Mission game;
  constexpr int TANK = 98, RIFLEMAN = 164;
  game.app.scenes.go(
      battlefield::OpenBattle{.mission = 1, .kinds = {TANK, RIFLEMAN, RIFLEMAN}, .isArmyLent = true});
  ASSERT_TRUE(game.waitForBattle(1));
  const auto expectChosen = [&](int squad) {
    game.run(3000);
    game.tap(game.groups().placeOf(squad));
    game.run(1000);
    ASSERT_FALSE(game.field().input.selected().empty()) << squad;
    EXPECT_EQ(game.field().battle.units().find(game.field().input.selected().front())->group, squad);
  };
  for (const int squad : {1, 3}) {
    expectChosen(squad);
    game.tap(game.stage.centre() + engine::Vec{60, 0});
    game.run(3000);
  }
  for (int tries = 0; tries < 600 && game.player.getSetting("last_tutorial_step2") < 7; ++tries)
    game.run(100);
  ASSERT_EQ(game.player.getSetting("last_tutorial_step2"), 7);
  expectChosen(2);
}

TEST(BattleScene, SkipsLessonsThatThePlayerAnticipates) {
  // The player selects the second squad before the officer speaks about it, just when the officer begins to
  // speak, or before the spotlight on the squad's button.
  for (const auto& [mission, pause] : {std::pair{1, 1000}, {1, 3050}, {2, 200}}) {
    Mission game;
    game.app.scenes.go(battlefield::OpenBattle{.mission = mission, .isArmyLent = true});
    ASSERT_TRUE(game.waitForBattle(1));
    const engine::Vec goal = game.stage.centre() + engine::Vec{60, 0};
    game.run(3000);
    game.tap(game.groups().placeOf(1));
    game.run(1000);
    game.tap(goal);
    game.run(pause);
    game.tap(game.groups().placeOf(2));
    game.run(4000);
    ASSERT_FALSE(game.field().input.selected().empty()) << pause;
    bool isSent = false;
    game.field().input.orderedByTap = [&isSent](bool isObeyed) { isSent = isObeyed; };
    game.tap(goal);
    EXPECT_TRUE(isSent) << pause;
  }
}

// The light is gone then, so nothing would tell what the battle waits for.
TEST(BattleScene, GoesOnAfterATapIntoTheLightBesideASquadsButton) {
  Mission game;
  game.app.scenes.go(battlefield::OpenBattle{.mission = 3, .isArmyLent = true});
  ASSERT_TRUE(game.waitForBattle(1));
  game.run(3000);
  game.tap(game.groups().placeOf(1));
  game.run(1000);
  game.tap(game.stage.centre() + engine::Vec{60, 0});
  game.run(2000);
  ASSERT_TRUE(game.field().isPaused && game.tutor.isBusy());
  game.tap(game.groups().placeOf(3) - engine::Vec{75, 0});
  game.run(500);
  EXPECT_FALSE(game.field().isPaused || game.tutor.isBusy());
}

TEST(BattleScene, SelectsALyingSoldierByATapOnHisPicture) {
  Mission game;
  constexpr int RIFLEMAN = 164;
  game.player.setSetting("no_tutorial", 1);
  game.app.scenes.go(
      battlefield::OpenBattle{.mission = 5, .kinds = {RIFLEMAN, RIFLEMAN}, .isArmyLent = true});
  ASSERT_TRUE(game.waitForBattle(1));
  battlefield::BattleInput& input = game.field().input;
  input.selectGroup(1);
  const battle::UnitId soldier = input.selected().front();
  ASSERT_TRUE(input.order(battle::order::SetLying{input.selected(), true}));
  input.selectGroup(2);
  input.tap(battlefield::toVec(game.running()->units().find(soldier)->at) + engine::Vec{0, 14});
  EXPECT_EQ(input.selected().front(), soldier) << "the other squad must not march to him";
}

// In a crowd, a tap that was meant for the ground may hit a tank of the squad that was to go there.
TEST(BattleScene, SaysSoWhenOnlyOneUnitOfASquadObeysAfterATap) {
  Mission game;
  game.player.setSetting("no_tutorial", 1);
  constexpr int TANK = 98;
  game.app.scenes.go(battlefield::OpenBattle{.mission = 5, .kinds = {TANK, TANK}, .isArmyLent = true});
  ASSERT_TRUE(game.waitForBattle(1));
  battlefield::Field& field = game.field();
  field.input.selectGroup(1);
  const battle::Unit& tank = *field.battle.units().find(field.input.selected().back());
  field.input.tap(battlefield::toVec(tank.at) + engine::Vec{0, 150});
  field.officer.hint = {};
  game.run(1000);
  field.input.tap(battlefield::toVec(tank.at));
  ASSERT_EQ(field.input.selected(), std::vector{tank.id});
  EXPECT_TRUE(field.officer.hint);
  field.input.tap(battlefield::toVec(tank.at));
  ASSERT_GT(field.input.selected().size(), 1U);
  game.run(100);
  EXPECT_FALSE(field.officer.hint) << "the whole squad obeys again";
}

// Allies look like the player's units. But they often stand at the place that the player has to hold.
TEST(BattleScene, SendsNobodyToAnAlliedTankThatDrivesPast) {
  Mission game;
  game.player.setSetting("no_tutorial", 1);
  constexpr int TANK = 98;
  game.app.scenes.go(battlefield::OpenBattle{.mission = 5, .kinds = {TANK, TANK}, .isArmyLent = true});
  ASSERT_TRUE(game.waitForBattle(1));
  battlefield::Field& field = game.field();
  field.input.selectGroup(2);
  battle::Unit& ally = *battle::BattleInternals::of(field.battle).units.alive(field.input.selected().front());
  ally.controller = battle::Controller::script;
  field.input.selectGroup(1);
  const auto isObeyed = [&] {
    bool setsOut = false;
    field.input.orderedByTap = [&](bool obeys) { setsOut = obeys; };
    field.input.tap(battlefield::toVec(ally.at));
    game.run(1000);
    return setsOut;
  };
  ally.path = battle::UnitPath{.cells = {ally.cell}, .startMs = 1e6f};
  EXPECT_FALSE(isObeyed());
  ally.path.reset();
  EXPECT_TRUE(isObeyed());
}

TEST(BattleScene, WarnsOfEnemyPlanesAlsoWithoutSound) {
  for (const bool isTooLate : {false, true}) {
    Mission game;
    game.player.setSetting("no_tutorial", 1);
    game.app.scenes.go(battlefield::OpenBattle{.mission = 4, .isArmyLent = true});
    ASSERT_TRUE(game.waitForBattle(1));
    auto& other = game.stage.add<engine::Group>();
    if (isTooLate) game.field().officer.hint = other;
    const auto isEnemy = [](const battle::Plane& plane) { return plane.side == battle::Side::enemy; };
    while (std::ranges::none_of(game.running()->air().planes(), isEnemy)) {
      ASSERT_FALSE(game.running()->over());
      game.run(50);
    }
    if (isTooLate) game.run(20'000);
    other.remove();
    game.run(1000);
    EXPECT_EQ(bool(game.field().officer.hint), !isTooLate);
  }
}

// This includes the first mission, although it has no pause button.
TEST(BattleScene, StartsPausedIfThePlayerLeftWhileItWasLoading) {
  for (const auto& [mission, leaves] : {std::pair(5, false), {5, true}, {1, true}}) {
    Mission game;
    game.player.setSetting("no_tutorial", 1);
    game.app.scenes.go(battlefield::OpenBattle{.mission = mission, .isArmyLent = true});
    game.run(50);
    ASSERT_FALSE(game.running());
    if (leaves) game.app.feed({engine::InputEvent::leave});
    ASSERT_TRUE(game.waitForBattle(1));
    const double begun = game.running()->time();
    game.run(2000);
    EXPECT_EQ(game.running()->time() == begun, leaves);
  }
}

// Guns that are ready to fire can't move at once, so the lesson neither asks to send them nor counts such an
// order.
TEST(BattleScene, EndsALessonOnlyByAnOrderThatIsObeyed) {
  constexpr int GUN = 148, RIFLEMAN = 164;
  Mission game;
  game.app.scenes.go(
      battlefield::OpenBattle{.mission = 2, .kinds = {RIFLEMAN, GUN, RIFLEMAN}, .isArmyLent = true});
  game.run(50);
  // The officer speaks when the battle begins, so leaving the window now starts no automatic pause.
  game.app.feed({engine::InputEvent::leave});
  ASSERT_TRUE(game.waitForBattle(1));
  EXPECT_FALSE(find<battlefield::Objectives>(*game.app.scenes.current()))
      << "the battle waits for the officer, so it must not be paused, too";
  const auto send = [&](int squad) {
    game.run(3000);
    game.tap(game.groups().placeOf(squad));
    game.run(1000);
    game.tap(game.stage.centre() + engine::Vec{60, 0});
    game.run(1000);
  };
  send(1);
  EXPECT_TRUE(game.field().isPaused)
      << "the battle must stay paused while the lesson points to the other riflemen";
  send(2);
  EXPECT_FALSE(game.field().isPaused) << "the guns can't move at once, so the lesson must not wait for them";
  send(3);
  EXPECT_FALSE(game.field().isPaused)
      << "the lesson must be over when all squads that can move have an order";
}

// The spotlight at the beginning of this lesson doesn't pause the battle. But the battle pauses when the player
// leaves the game's window. This pause ends with the player's first order.
TEST(BattleScene, ContinuesWithTheFirstOrderAfterAnAutomaticPause) {
  for (const bool isLoading : {true, false}) {
    Mission game;
    game.app.scenes.go(battlefield::OpenBattle{.mission = 3, .isArmyLent = true});
    game.run(50);
    if (isLoading) game.app.feed({engine::InputEvent::leave});
    ASSERT_TRUE(game.waitForBattle(1));
    game.run(1000);
    if (!isLoading) game.app.feed({engine::InputEvent::leave});
    game.run(1000);
    EXPECT_TRUE(game.field().isPaused);
    for (const int squad : {1, 2, 3}) {
      game.tap(game.groups().placeOf(squad));
      game.run(1000);
      game.tap(game.stage.centre() + engine::Vec{60, 0});
      game.run(1000);
    }
    EXPECT_FALSE(game.field().isPaused) << isLoading;
  }
}

TEST(BattleScene, PointsAtTheGoalsWhileThePlayerGivesOrders) {
  Mission game;
  game.app.scenes.go(battlefield::OpenBattle{.mission = 5});
  ASSERT_TRUE(game.waitForBattle(1));
  ASSERT_TRUE(game.field().isPointing());
  game.field().input.orderedByTap(true);
  EXPECT_TRUE(game.field().isPointing());
}
