/*
 * Plays short battles through the screen elements and checks what taps do to the selection, the
 * orders, the camera and the officer's messages. A typical test builds a battle from a setup, adds
 * a Field to the game's stage, and puts a GroupBar or a whole CommandPanel on top when buttons
 * matter. There are two clocks: game.run advances the app and the pauses between taps, while
 * view.run or field::run advances the battle, so tests run the battle before they look for a path.
 * game.tap takes a place on the screen, view.input.tap a place on the map.
 */
#include "battlefield/group_bar.h"

#include <gtest/gtest.h>

#include "battle/air_support.h"
#include "battle/damage.h"
#include "battle/missions.h"
#include "battle/occupancy.h"
#include "battle/world.h"
#include "battlefield/command_panel.h"
#include "battlefield/map_pointer.h"
#include "core/units.h"
#include "kit/message_box.h"
#include "tests/battle/field.h"
#include "tests/kit/game.h"

// Collects the texts of a group and its subgroups in the order of the children. A space follows
// each text, also the last one, so exact comparisons have to append one. Hidden texts are
// included, as nothing here asks whether a child is shown.
static std::string wordsOf(const engine::Group& group) {
  std::string words;
  for (int i = 0; i < group.count(); ++i) {
    if (const auto* text = dynamic_cast<const engine::Text*>(&group.child(i))) words += text->get() + " ";
    if (const auto* inner = dynamic_cast<const engine::Group*>(&group.child(i))) words += wordsOf(*inner);
  }
  return words;
}

// After the loss of a squad, the other squads' buttons must stay where they are, because the player may be
// about to tap one. The buttons may only move up when the call button needs room, and not while the player gives
// orders on the map.
TEST(GroupBar, MovesSquadsUpOnlyToMakeRoom) {
  for (const int squads : {3, 6}) {
    kit::Game game(1);
    auto ground = field::openField(30, 30);
    // Rows and columns count from 0 here, but cells count from 1, so this marks the cell {29, 29}.
    ground[28][28] = 's';
    battle::BattleSetup setup =
        field::setup(battle::catalogueOf(game.player.dict), field::levelText(ground, {{5, 2, {17, 15}}}));
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    // The enemy stands two cells from squad 1, so this is the squad that falls. The others wait
    // near the left edge, in rows 4, 6 and so on.
    setup.army = {{9, 1, {15, 15}}};
    for (int group = 2; group <= squads; ++group) setup.army.push_back({5, group, {3, 2 * group}});
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    auto& bar = game.stage.add<battlefield::GroupBar>(game.context, view);
    std::vector<int> chosen;
    bar.tapped = [&](int group) { chosen.push_back(group); };
    // The enemy gets at most 120 seconds. The loop ends with the first loss, and the assertion
    // stops the test if there was none.
    for (int second = 0; second < 120 && battle.units().count(battle::Side::own) == squads; ++second)
      field::run(battle, 1);
    ASSERT_EQ(battle.units().count(battle::Side::own), squads - 1);

    bar.refresh();
    // Both places are read once. The taps below go to these fixed points, as a finger would, and
    // not to wherever a button has moved by then.
    const engine::Vec first = bar.place(1), second = bar.place(2);
    view.input.selectGroup(2);
    game.tap(first);
    EXPECT_TRUE(view.input.selected().empty()) << "the next tap on the map is meant for the lost squad";
    // The first place belongs to the lost squad and adds nothing to the list. The second one adds
    // squad 2.
    for (const engine::Vec place : {first, second}) game.run(400), game.tap(place);
    // Three taps on the map, a second apart, count as giving orders and hold the buttons back all
    // that time. So the second place still means squad 2.
    for (const engine::Vec place : {game.stage.centre(), game.stage.centre(), game.stage.centre(), second}) {
      game.run(1000);
      game.tap(place);
    }
    EXPECT_EQ(chosen, (std::vector{2, 2})) << squads << " squads";
    // Now the map is left alone long enough for the buttons to move. Of the next two taps, just
    // one may count, and it has to pick squad 2 and not its neighbour.
    game.run(2300);
    for (const engine::Vec place : {first, second}) game.tap(place);  // the buttons may be moving up just now
    game.run(1000);
    EXPECT_EQ(chosen, (std::vector{2, 2, 2})) << squads << " squads";
    game.tap(second);
    // With six squads, the survivors have moved up by one place, so the second place now holds
    // squad 3. With three squads there was room enough, and nothing has moved.
    EXPECT_EQ(chosen, (std::vector{2, 2, 2, squads > 5 ? 3 : 2})) << squads << " squads";
  }
}

// Players tap the button of a selected squad only to be sure, and then its goal. The map mustn't move in between.
TEST(GroupBar, ShowsAFarSquadUnlessAnOrderFollowsAtOnce) {
  kit::Game game(1);
  battle::BattleSetup setup = field::setup(field::openField(60, 60));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  // One soldier stands where the camera looks, but two of the three are far away near the left
  // edge. So showing the squad means a long way for the camera.
  for (const core::Cell cell : {core::Cell{30, 30}, {3, 55}, {5, 55}})
    setup.army.push_back({field::RECRUIT, 1, cell});
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  auto& bar = game.stage.add<battlefield::GroupBar>(game.context, view);
  const engine::Vec start = battlefield::toVec(core::centre({30, 30}));
  view.camera().jumpTo(start);
  // This tap selects the squad, so the taps in the loop meet a squad that is already selected.
  game.tap(bar.place(1)), game.run(1000);
  for (const engine::Ms pause : {300, 700}) {  // the camera has set out after 700 ms, but so has the finger
    game.tap(bar.place(1)), game.run(pause);
    // The tap on the map is an order. Whether the camera was still waiting or already moving, it
    // has to be within 1 px of its start afterwards.
    game.tap(game.stage.centre() + engine::Vec{200, 0}), game.run(1000);
    EXPECT_NEAR(view.camera().centre().x, start.x, 1) << pause;
  }
  // Nothing follows this tap for 1500 ms, so the camera goes to the larger part of the squad, more
  // than 500 px to the left.
  game.tap(bar.place(1)), game.run(1500);
  EXPECT_LT(view.camera().centre().x, start.x - 500);
}

// Otherwise, the next reinforcements would share a squad with the paratroopers.
TEST(GroupBar, KeepsAPlaceForParatroopersInTheAir) {
  constexpr int FIRST = core::FIRST_REINFORCEMENT;
  kit::Game game(1);
  battle::BattleSetup setup =
      field::setup(battle::catalogueOf(game.player.dict), field::levelText(field::openField(60, 60)));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  // The plane gets no cell. It occupies the first number for reinforcements, and so the next free
  // one has to be FIRST + 1.
  setup.army = {{9, 1, {30, 30}}, {core::unit::LI_2, FIRST}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  auto& bar = game.stage.add<battlefield::GroupBar>(game.context, view, 2);
  ASSERT_TRUE(battle.give({.what = battle::order::AirSupport{FIRST, {20, 20}}}));
  // Asks once a second for a whole minute, because the number must not change at any moment
  // between the call and the landing. Without the refresh, the bar might answer from an earlier
  // state.
  for (int second = 0; second < 60; ++second) {
    bar.refresh();
    ASSERT_EQ(bar.freeSlot(), FIRST + 1) << "after " << second << " s";
    field::run(battle, 1);
  }
  // Proves that soldiers have really arrived within this minute. Otherwise the loop would have
  // tested nothing but an empty sky.
  EXPECT_GT(battle.units().count(battle::Side::own), 1);
}

// After the press, the button does the opposite.
TEST(ActionPanel, CountsADoubleTapAsOne) {
  kit::Game game(1);
  battle::BattleSetup setup = field::setup(field::openField(30, 30));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::RECRUIT, 1, {9, 15}}, {field::FIELD_GUN, 2, {15, 15}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  game.stage.add<battlefield::CommandPanel>(game.context, view);
  const battle::Unit &soldier = *field::unitOf(battle, field::RECRUIT),
                     &gun = *field::unitOf(battle, field::FIELD_GUN);
  // The soldier starts upright and the gun starts set up, so the two expectations are opposite.
  // After the first round he lies and the gun is packed up; after the second round both are as
  // they were.
  for (const bool isOn : {true, false}) {
    view.input.selectGroup(1);
    // No time passes between these two taps. If the second one counted, it would undo the first,
    // and the soldier would look as if nobody had pressed.
    for (int taps = 0; taps < 2; ++taps) game.tap({115, game.stage.height - 115});
    EXPECT_EQ(soldier.lying, isOn);
    // Long enough for the next tap to count again.
    game.run(500);
    view.input.selectGroup(2);
    for (int taps = 0; taps < 2; ++taps) game.tap({115, game.stage.height - 115});
    EXPECT_EQ(gun.deployed, !isOn);
    game.run(500);
  }
  // The first tap selects the gun, and so the button appears above it.
  const engine::Vec button{115, game.stage.height - 115};
  view.input.select({});
  // jumpTo puts a point of the map in the middle of the screen. With the camera at gun + middle -
  // button, the gun is drawn at middle + gun - camera, which is exactly where the button will be.
  view.camera().jumpTo(battlefield::toVec(gun.at) + game.stage.centre() - button);
  for (int taps = 0; taps < 2; ++taps) game.tap(button);
  EXPECT_EQ(view.input.selected().size(), 1u);
  EXPECT_TRUE(gun.deployed);
}

// The field gun has to go on defending the squad.
TEST(ActionPanel, StopsRocketLaunchersWithoutPackingUpTheGunsBesideThem) {
  kit::Game game(1);
  battle::BattleSetup setup = field::setup(field::openField(60, 60));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::FIELD_GUN, 1, {9, 15}}, {field::LAUNCHER, 1, {15, 15}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  const battle::Unit &gun = *field::unitOf(battle, field::FIELD_GUN),
                     &launcher = *field::unitOf(battle, field::LAUNCHER);
  // The launcher needs a running barrage, or there would be nothing to stop. The assertion below
  // makes sure of it before the button is pressed.
  view.input.order(battle::order::AttackCell{{launcher.id}, {35, 15}});
  game.stage.add<battlefield::CommandPanel>(game.context, view);
  view.input.selectGroup(1);
  ASSERT_TRUE(launcher.barrage.on);
  // The upper of the two places for buttons, 135 px above the lower one. For this mixed squad, it
  // has to stop the rockets and leave the gun set up.
  game.tap({115, game.stage.height - 250});
  EXPECT_TRUE(gun.deployed && !launcher.barrage.on);
}

// Howitzers that are packed up have only the lower one of their two buttons. The player presses the upper one by heart.
TEST(ActionPanel, SendsNobodyToTheUsualPlaceOfAButton) {
  // A tap 500 ms after the selection was meant for a button that the player expected there, so it
  // is swallowed. After 2000 ms it is an ordinary tap on the map and sends the howitzer.
  for (const engine::Ms pause : {500, 2000}) {
    kit::Game game(1);
    battle::BattleSetup setup = field::setup(field::openField(60, 60));
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{field::HOWITZER, 1, {30, 30}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    game.stage.add<battlefield::CommandPanel>(game.context, view);
    const battle::Unit& howitzer = *field::unitOf(battle, field::HOWITZER);
    view.input.order(battle::order::SetDeployed{{howitzer.id}, false});
    game.run(2000);
    view.input.selectGroup(1);
    game.run(pause);
    game.tap({115, game.stage.height - 250});
    // A path needs a few steps of the battle. Without them, a swallowed tap and an obeyed one
    // would look the same.
    for (int frame = 0; frame < 5; ++frame) view.run(50);
    EXPECT_EQ(howitzer.path.has_value(), pause > 1500);
  }
}

// The player taps the roof of a house at the map's edge. The roof is drawn outside the map.
TEST(Field, KeepsAimingAfterATapBesideTheMap) {
  kit::Game game(1);
  auto ground = field::openField(30, 30);
  ground[1][1] = 'H';
  battle::BattleSetup setup = field::setup(battle::catalogueOf(game.player.dict), field::levelText(ground));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{9, 1, {15, 15}}, {58, 2}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  // The point lies 90 px above the centre of the house in cell {2, 2}.
  const engine::Vec roof = battlefield::toVec(core::centre({2, 2})) - engine::Vec{0, 90};
  view.camera().jumpTo(roof);
  view.input.setMode({battlefield::TapMode::airStrike, 2});
  game.run(1000);
  // toScreen uses the actual position of the camera, so the tap hits the roof even if the camera
  // couldn't be centred on it.
  game.tap(view.onGround().toScreen(roof));
  EXPECT_EQ(view.input.mode().kind, battlefield::TapMode::airStrike);
}

TEST(Field, TellsAboutPlanesAfterTheCurrentMessage) {
  constexpr int BOMBER = 45, SCOUT = 60;  // the scout patrols for 210 seconds
  for (const bool isLost : {false, true}) {
    kit::Game game(1);
    battle::BattleSetup setup =
        field::setup(battle::catalogueOf(game.player.dict), field::levelText(field::openField(60, 60)));
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{9, 1, {30, 30}}, {BOMBER, 2}, {SCOUT, 3}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    view.input.order(battle::order::AirSupport{3, {}});
    // This message is on the screen when the bomber is sent, so the news about the planes has to
    // wait for its end.
    view.officer.say("no_enemy_in_sight");
    view.input.setMode({battlefield::TapMode::airStrike, 2});
    view.run(50);
    game.tap(game.stage.centre() - engine::Vec{0, 200});
    auto& air = battle::BattleInternals::of(battle).air;
    // Just the bomber is shot down. The scout stays in the air, so the message about the loss must
    // not wait until all planes are gone.
    for (const battle::Plane& plane : air.planes())
      if (isLost && plane.type->id == BOMBER) air.shootDown(*air.find(plane.id));
    // Each of the two rounds waits at most 100 * 50 ms = 5 seconds. Without the first round, the
    // old message would be mistaken for the new one.
    for (const bool isSpeaking : {true, false})  // the first message ends, then the next one begins
      for (int tries = 0; tries < 100 && bool(view.officer.hint) == isSpeaking; ++tries)
        game.run(50), view.run(50);
    auto* hint = dynamic_cast<engine::Group*>(view.officer.hint.get());
    ASSERT_TRUE(hint) << isLost;
    EXPECT_EQ(wordsOf(*hint), game.texts[isLost ? "planes_shot_down" : "planes_on_their_way"] + " ");
    // The news about planes on their way has to appear in the lower half of the screen. For a
    // loss, the position doesn't matter here.
    EXPECT_TRUE(isLost || hint->y > game.stage.height / 2);
  }
}

// The tapped unit becomes the first one of the selection, because the first one decides what the next tap
// means. The squad's button shows how many units are selected.
TEST(Field, SelectsTheWholeSquadAfterASecondTap) {
  kit::Game game(1);
  battle::BattleSetup setup = field::setup(field::openField(30, 30));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::TANK, 1, {9, 15}}, {field::RECRUIT, 1, {15, 15}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  auto& groups = game.stage.add<battlefield::CommandPanel>(game.context, view).groups;
  // The second round begins with both units selected. So it also shows that a tap on a member of
  // the selected squad first narrows the selection to this unit, and the next tap widens it again.
  for (const int kind : {field::RECRUIT, field::TANK}) {
    const battle::Unit& unit = *field::unitOf(battle, kind);
    for (const char* obeying : {"1/2", "2"}) {
      // The 400 ms before each tap keep it from being taken for the second half of a double tap.
      game.run(400), game.tap(view.onGround().toScreen(battlefield::toVec(unit.at)));
      EXPECT_TRUE(wordsOf(groups).starts_with(obeying)) << wordsOf(groups);
    }
    ASSERT_EQ(view.input.selected().size(), 2u);
    // The order matters as well as the number: the tapped unit has to lead the selection, although
    // the tank was listed first in the army.
    EXPECT_EQ(view.input.selected().front(), unit.id);
  }
}

TEST(Field, KeepsThoseSelectedWhoHaveNoPlaceInTheTrench) {
  kit::Game game(1);
  auto ground = field::openField(30, 30);
  // Two cells of trench, {15, 15} and {16, 15}, for three soldiers. One of them has to be left
  // over.
  ground[14][14] = ground[14][15] = '=';
  battle::BattleSetup setup = field::setup(ground);
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  for (int x = 8; x < 11; ++x) setup.army.push_back({field::RECRUIT, 1, {x, 20}});
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  view.input.selectGroup(1);
  // The result is checked without running the battle. So the places are given out together with
  // the order and not on arrival, and the one who stays selected can be told at once from the
  // others.
  view.input.tap(battlefield::toVec(core::centre({15, 15})));
  ASSERT_EQ(view.input.selected().size(), 1u);
  EXPECT_FALSE(battle.units().find(view.input.selected().front())->trench);
}

// The craft belongs to their squad. Its anchors mustn't be in the way.
TEST(Field, LetsALandedSquadGoBackAboardAfterASecondTap) {
  kit::Game game(1);
  auto ground = field::openField(30, 30);
  // These are the cells {15, 15}, where the ship docks, and {18, 15}, where the soldier stands.
  ground[14][14] = 'd', ground[14][17] = 'l';
  battle::BattleSetup setup = field::setup(ground);
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::SHIP, 1, {15, 15}}, {field::RECRUIT, 1, {18, 15}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  const battle::Unit &ship = *field::unitOf(battle, field::SHIP),
                     &man = *field::unitOf(battle, field::RECRUIT);
  battle.give({.what = battle::order::Dock{{ship.id}, {15, 15}}});
  view.run(1000);
  // The first tap selects the man alone, the second his whole squad including the ship, and the
  // third sends him aboard. If a tap on a selected ship just selected the ship, he would stay
  // ashore.
  for (const battle::Unit* unit : {&man, &man, &ship}) {
    view.input.tap(battlefield::toVec(unit->at));
    for (int frame = 0; frame < 20; ++frame) view.run(50);
  }
  // Five more seconds for the walk to the ship, since carriedBy is set only when he is aboard.
  for (int frame = 0; frame < 100; ++frame) view.run(50);
  EXPECT_EQ(man.carriedBy, ship.id);
}

// While a rocket launcher is selected, a tap on the ground near an enemy is an attack on the enemy. But a tap
// on the player's tank selects the tank. If the enemy is too near for rockets, the launcher drives instead, unless
// the general has the gadget for firing at any distance.
TEST(Field, FiresRocketsAtEnemiesBesideATap) {
  // The first and the third case have the same tap and differ in the launcher's distance; the
  // fourth repeats the third with the gadget. In the second case, the tap is 76 px to the left of
  // the enemy, but only 96 - 76 = 20 px beside the player's tank, so the tank gets it.
  const struct {
    core::Cell rockets;
    engine::Vec tap;  // distance from the enemy
    bool fires, drives;
    int chosen;
    std::vector<int> gadgets;
  } CASES[] = {{{8, 15}, {0, 80}, true, false, 1},
               {{8, 15}, {-76, -16}, false, false, 2},
               {{24, 17}, {0, 80}, false, true, 1},
               {{24, 17}, {0, 80}, true, false, 1, {battle::GADGET_FAR_ARTILLERY}}};
  for (const auto& test : CASES) {
    kit::Game game(1);
    battle::BattleSetup setup =
        field::setup(battle::catalogueOf(game.player.dict),
                     field::levelText(field::openField(40, 40), {{field::TANK, 2, {22, 19}}}));
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    // The player's tank is drawn 96 px to the left of the enemy. The second case taps on this tank.
    setup.army = {{field::LAUNCHER, 1, test.rockets}, {field::TANK, 2, {20, 20}}};
    setup.generals[int(battle::Side::own)].gadgets = test.gadgets;
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    view.input.selectGroup(1);
    game.run(400);
    const engine::Vec enemy = battlefield::toVec(battle.units().of(battle::Side::enemy).front()->at);
    game.tap(view.onGround().toScreen(enemy + test.tap));
    for (int frame = 0; frame < 5; ++frame) view.run(50);
    const battle::Unit& rockets = *field::unitOf(battle, field::LAUNCHER);
    EXPECT_EQ(rockets.barrage.on, test.fires);
    EXPECT_EQ(rockets.path.has_value(), test.drives);
    // The squad number of the first selected unit tells who got the tap: 1 is the launcher, 2 is
    // the tank.
    EXPECT_EQ(battle.units().find(view.input.selected().front())->group, test.chosen);
  }
}

// Otherwise the squad would walk up to the enemy. A tap farther away is for the ground.
TEST(Field, AttacksAnEnemyWhomAFingerJustMisses) {
  // A miss by 43 px still counts as an attack: the soldier fires from where he stands and needs no
  // path. 60 px is an order to walk. The 50 in the expectation merely separates these two cases.
  for (const float aside : {43.f, 60.f}) {
    kit::Game game(1);
    battle::BattleSetup setup = field::setup(field::openField(40, 40), {{field::RECRUIT, 2, {22, 19}}});
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{field::RECRUIT, 1, {16, 19}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    view.input.selectGroup(1);
    view.run(50);
    const battle::Unit& enemy = *battle.units().of(battle::Side::enemy).front();
    view.input.tap(battlefield::toVec(enemy.at) + engine::Vec{aside, 0});
    for (int frame = 0; frame < 5; ++frame) view.run(50);
    EXPECT_EQ(field::unitOf(battle, field::RECRUIT)->path.has_value(), aside > 50) << aside;
  }
}

// The player forgot that the launchers are still firing, and wants to save them. Each other tap is their next target.
TEST(Field, SendsFiringLaunchersToTheirFriends) {
  for (const bool isAmongFriends : {true, false}) {
    kit::Game game(1);
    auto ground = field::openField(60, 60);
    ground[27] = std::string(60, '^');  // hides an enemy close to the tap
    battle::BattleSetup setup = field::setup(ground, {{field::SHIP, 2, {30, 25}}});
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    // The tap below goes to {30, 30}. With the tank at {30, 32}, a friend is two cells away from
    // it. With the tank at {30, 50}, none of the player's units is near.
    setup.army = {{field::LAUNCHER, 1, {10, 30}},
                  {field::TANK, 2, {30, isAmongFriends ? 32 : 50}},
                  {field::RECRUIT, 3, {50, 50}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    const battle::Unit& launcher = *field::unitOf(battle, field::LAUNCHER);
    // The rockets have to be flying already, and the mode for firing stays on. So without the
    // friends, the tap is simply the next target.
    view.input.order(battle::order::AttackCell{{launcher.id}, {40, 10}});
    view.input.selectGroup(1);
    view.input.setMode({battlefield::TapMode::barrage});
    view.input.tap(battlefield::toVec(core::centre({30, 30})));
    for (int frame = 0; frame < 5; ++frame) view.run(50);
    EXPECT_EQ(launcher.path.has_value(), isAmongFriends);
    EXPECT_EQ(launcher.barrage.on, !isAmongFriends);
    if (isAmongFriends) continue;
    const battle::Unit& recruit = *field::unitOf(battle, field::RECRUIT);
    // The mode for firing is still on, but a tap 30 px beside an own soldier must select him and
    // not shell him.
    view.input.tap(battlefield::toVec(recruit.at) + engine::Vec{30, 0});
    EXPECT_EQ(view.input.selected(), std::vector{recruit.id}) << "the finger has just missed him";
  }
}

// Calls after the end of a battle, and shortly before a defeat, cost nothing.
TEST(GroupBar, GivesBackCallsThatCameTooLate) {
  kit::Game game(1);
  auto ground = field::openField(30, 30);
  ground[20][20] = 's';
  battle::BattleSetup setup = field::setup(battle::catalogueOf(game.player.dict), field::levelText(ground));
  setup.army = {{9, 1, {15, 15}}};
  const engine::Vec call{game.stage.width - 90, game.stage.height - 95};
  const struct {
    const char* when;
    int seconds;  // from the call to the end
    int spent;
  } CASES[] = {{"after the end", -1, 0}, {"just before it", 2, 0}, {"long before it", 30, 1}};
  for (const auto& test : CASES) {
    // With round brackets, this line would declare a function, so it needs braces. The setup is
    // copied, because the following cases use it again.
    battle::Battle battle{battle::BattleSetup(setup)};
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    auto& commandPanel = game.stage.add<battlefield::CommandPanel>(game.context, view);
    // All cases share one game, and so the number of calls left carries over. Each case therefore
    // compares with the number at its own beginning.
    const auto left = game.player.getSetting("backups_left");
    ASSERT_TRUE(battle.mayReinforce());
    if (test.seconds > 0) {
      // The first tap only explains what the next one does. More taps in quick succession do nothing.
      for (int hasty = 0; hasty < 4; ++hasty) game.tap(call), game.run(200);
      EXPECT_EQ(game.player.getSetting("backups_left"), left);
      // After a pause of a second, the next tap counts as a deliberate one. It makes the call,
      // which is paid for at once.
      game.run(1000);
      game.tap(call);
      EXPECT_EQ(game.player.getSetting("backups_left"), left - 1) << test.when;
    }
    // That is 20 frames of 100 ms for the call 2 seconds before the end, and 300 frames for the
    // early one. With -1, the loop doesn't run at all.
    for (int frame = 0; frame < 10 * test.seconds; ++frame) view.run(100);
    // Surrender ends the battle at a known moment. A call from 2 seconds ago is given back then,
    // one from 30 seconds ago is not.
    battle.give({.what = battle::order::Surrender{}});
    view.run(100);
    ASSERT_TRUE(battle.over());
    // Two taps with a pause, exactly as for a valid call. A single tap would prove nothing,
    // because the first one only explains.
    if (test.seconds < 0) game.tap(call), game.run(1000), game.tap(call);
    EXPECT_EQ(game.player.getSetting("backups_left"), left - test.spent) << test.when;
    // The battle ends with this round of the loop, but the stage lives on. So the panel and the
    // view that refer to the battle have to go first.
    commandPanel.remove();
    view.remove();
    game.run(1000);  // otherwise the next battle's first tap would be ignored
  }
}

// Players who have read this before the battle aren't told again.
TEST(GroupBar, ExplainsOnceThatReinforcementsNeedRoom) {
  for (const bool isKnown : {false, true}) {
    kit::Game game(1);
    // Gives the same advice before the battle, for as many squads as the army below has.
    if (isKnown) kit::warnAboutReinforcements(game.context, 6);
    battle::BattleSetup setup = field::setup(field::openField(30, 30));
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    // Six squads of one soldier each, enough to leave no room for reinforcements.
    for (int group = 1; group <= 6; ++group) setup.army.push_back({field::RECRUIT, group, {3, 3 * group}});
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    game.stage.add<battlefield::CommandPanel>(game.context, view);
    // Twelve seconds on both clocks give the officer time to speak. For players who already know,
    // the silence has to last just as long.
    for (int frame = 0; frame < 120; ++frame) view.run(100), game.run(100);
    EXPECT_NE(bool(view.officer.hint), isKnown);
  }
}

namespace {
// Searches the children depth first and returns the first pointer found, or null. The group itself
// isn't examined. The callers dereference the result at once, so they must have called pointAt
// before.
battlefield::MapPointer* pointerIn(engine::Group& group) {
  for (int i = 0; i < group.count(); ++i) {
    auto* inner = dynamic_cast<engine::Group*>(&group.child(i));
    // A child that isn't a group makes inner null, and dynamic_cast turns null into null. So this
    // line needs no check of its own, but the recursion below does.
    if (auto* pointer = dynamic_cast<battlefield::MapPointer*>(inner)) return pointer;
    if (auto* found = inner ? pointerIn(*inner) : nullptr) return found;
  }
  return nullptr;
}
}

// Tablets have two columns of squads.
TEST(GroupBar, KeepsArrowsToFarPlacesVisible) {
  for (const auto& [width, squads] : {std::pair(1366.f, 130.f), std::pair(1024.f, 205.f)}) {
    kit::Game game(1);
    // Set before the views are added, so that they are laid out for this width.
    game.stage.width = width;
    battle::BattleSetup setup = field::setup(field::openField(60, 60));
    setup.army = {{9, 1, {15, 15}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    game.stage.add<battlefield::GroupBar>(game.context, view);
    // 2000 px from the middle is beyond the edge of either screen, so an arrow has to stand for
    // the place.
    view.pointAt(view.camera().centre() + engine::Vec{2000, 0});
    game.run(100);
    const auto& arrow = dynamic_cast<engine::Group&>(*pointerIn(view)).child(1);
    ASSERT_TRUE(arrow.shown());
    // The arrow may reach up to 1366 - 130 = 1236 px on the wide screen, and up to 1024 - 205 =
    // 819 px on the narrow one. Farther right, it would lie under the squads.
    EXPECT_LE(arrow.boundsOnScreen().right(), width - squads) << width;
  }
}

// A tap on an arrow to a far place shows this place. If units are selected, the tap is an order, except in lessons.
TEST(Field, FollowsATappedArrow) {
  struct {
    bool isSelected, isTaught, follows, isOverPlace = false;  // another place lies below the arrow
  } const cases[] = {
      {false, false, true}, {true, false, false}, {true, true, true}, {false, false, false, true}};
  for (const auto& c : cases) {
    kit::Game game(1);
    battle::BattleSetup setup = field::setup(field::openField(60, 60));
    setup.army = {{field::RECRUIT, 1, {15, 15}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    if (c.isSelected) view.input.selectGroup(1);
    view.areArrowsTaught = c.isTaught;
    const engine::Vec start = view.camera().centre(), place = start + engine::Vec{1000, 0};
    view.pointAt(place);
    game.run(100);
    const auto& arrow = dynamic_cast<engine::Group&>(*pointerIn(view)).child(1);
    // Read before another place is added, so that the taps and this other place both use the
    // position of the first arrow.
    const engine::Vec middle = arrow.boundsOnScreen().centre();
    // Puts a visible place exactly under the arrow. The tap then belongs to that place, and the
    // camera must stay where it is.
    if (c.isOverPlace) view.pointAt(view.onGround().toLocal(middle));
    // The second tap comes 150 ms after the first, perhaps while the camera is moving. It must not
    // carry the camera past the place.
    for (int tap = 0; tap < 2; ++tap) game.tap(middle), game.run(150);
    game.run(600);
    // The difference of the pointers is the index of the case, printed if the check fails.
    EXPECT_NEAR(view.camera().centre().x, c.follows ? place.x : start.x, 1) << &c - cases;
    for (int frame = 0; frame < 5; ++frame) view.run(50);
    EXPECT_EQ(field::unitOf(battle, field::RECRUIT)->path.has_value(), c.isSelected && !c.follows)
        << &c - cases;
  }
}

// The player calls reinforcements again and again, but there is no free place for them.
TEST(GroupBar, ReturnsShakenButtonsToTheirPlaces) {
  kit::Game game(1);
  battle::BattleSetup setup = field::setup(field::openField(30, 30));
  setup.army = {{9, 1, {15, 15}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  auto& bar = game.stage.add<battlefield::GroupBar>(game.context, view, 2);
  // Records the positions of all children of the bar, so a button that isn't shaken must not move
  // either.
  const auto places = [&] {
    std::vector<engine::Vec> all;
    for (int i = 0; i < bar.count(); ++i) all.push_back({bar.child(i).x, bar.child(i).y});
    return all;
  };
  const auto before = places();
  // A new shake begins every 100 ms, possibly in the middle of the last one. If a shake took the
  // current position for the resting place, the buttons would drift away, and the exact comparison
  // below would notice it.
  for (int tap = 0; tap < 5; ++tap) bar.shakeReinforcements(), game.run(100);
  game.run(2000);
  EXPECT_EQ(places(), before);
}

TEST(CommandPanel, CancelsAimingByTheSameButton) {
  kit::Game game(1);
  battle::BattleSetup setup =
      field::setup(battle::catalogueOf(game.player.dict), field::levelText(field::openField(30, 30)));
  constexpr int BOMBER = 57;
  setup.army = {{9, 1, {15, 15}}, {BOMBER, 2, {}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  auto& commandPanel = game.stage.add<battlefield::CommandPanel>(game.context, view);
  // The next line takes the first wing, so the test has to stop here if there is none.
  ASSERT_EQ(battle.air().wings().size(), 1);
  commandPanel.actions.showPlanesButton(battle.air().wings()[0]);
  using battlefield::TapMode;
  // Each pause follows its tap. The second tap comes 300 ms after the first and changes nothing.
  // The third comes 600 ms after the second and ends the aiming, and the fourth starts it again.
  const std::pair<TapMode::Kind, engine::Ms> taps[] = {
      {TapMode::airStrike, 300}, {TapMode::airStrike, 600}, {TapMode::none, 600}, {TapMode::airStrike, 600}};
  for (const auto& [expected, pause] : taps) {  // the second tap follows so soon that it is ignored
    game.tap({115, game.stage.height - 115});
    game.run(pause);
    EXPECT_EQ(view.input.mode().kind, expected);
  }
}

// With long frames, many movements of a finger arrive at once, and few frames lie between two taps.
TEST(Field, FollowsAFingerEquallyAtAnyFrameRate) {
  float usual = 0;
  // The round with one step in a frame sets the usual distance with which the others are compared,
  // so 1 has to stay the first number in this list.
  for (const int steps : {1, 2, 6, 15}) {  // steps of the battle in a frame
    SCOPED_TRACE(steps);
    kit::Game game(1);
    battle::BattleSetup setup = field::setup(field::openField(60, 60));
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{field::TANK, 1, {30, 30}}};
    battle::Battle battle(std::move(setup));
    int orders = 0;
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    view.input.orderedByTap = [&](bool) { ++orders; };
    const engine::Ms frame = battle::STEP_MS * steps;
    // Rounds the time up to whole frames. In each frame, the clock moves first, then the app
    // handles the input that has arrived, and then the battle runs for the same time.
    const auto run = [&](engine::Ms time) {
      for (; time > 0; time -= frame) game.clock.time += frame, game.app.frame(), view.run(frame);
    };
    view.input.selectGroup(1);
    for (const float x : {500.f, 900.f}) {
      // The two taps have to count as two orders, even if there are just a few long frames between
      // them.
      game.tap({x, 500});
      run(550);
    }
    EXPECT_EQ(orders, 2);

    // Hands the event to the app without running a frame, so several movements can wait for the
    // same frame.
    const auto touch = [&](engine::Touch::Phase phase, float y) {
      game.app.feed({.kind = engine::InputEvent::touch, .phase = phase, .at = {700, y}});
    };
    const float from = view.camera().centre().y;
    touch(engine::Touch::began, 200);
    for (int step = 1; step <= 30; ++step) {
      touch(engine::Touch::moved, 200 + 10 * float(step));
      // With 6 steps in a frame, frames follow the movements 6, 12, 18 and 24. No frame follows
      // the last movement, so the finger is lifted in the same frame in which that movement
      // arrives.
      if (step % steps == 0 && step < 30) run(frame);
    }
    touch(engine::Touch::ended, 500);
    run(2000);
    // The finger has moved down by 300 px, so the camera moves up and this difference is positive.
    // The two seconds before let the map come to rest.
    const float way = from - view.camera().centre().y;
    if (steps == 1) usual = way;
    EXPECT_NEAR(way, usual, 100);
    // With 15 steps, each frame is cut to 100 ms for the battle, so the 1500 ms stand for 15
    // frames.
    EXPECT_NEAR(battle.time(), steps < 15 ? 3600 : 1500, 60);  // a longer frame counts as 100 ms
  }
}

// Whoever holds a phone may rest a thumb on the map. The thumb slips a little, as in a short drag.
TEST(Field, ObeysAFingerBesideARestingThumb) {
  using engine::Touch;
  for (const bool isResting : {false, true}) {
    kit::Game game(1);
    battle::BattleSetup setup = field::setup(field::openField(60, 60));
    setup.army = {{field::TANK, 1, {30, 30}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    int orders = 0;
    view.input.orderedByTap = [&](bool) { ++orders; };
    view.input.selectGroup(1);
    game.touch(Touch::began, {200, 400}, 1);
    game.touch(Touch::moved, {215, 400}, 1);
    // After 400 ms, the first finger counts as a resting thumb, and the tap beside it is obeyed.
    // After only 50 ms, both fingers still belong to one gesture. The thumb isn't lifted in either
    // case.
    game.run(isResting ? 400 : 50);
    game.tap({800, 400});
    // The flag is compared as a number: one order beside a resting thumb, otherwise none.
    EXPECT_EQ(orders, isResting);
  }
}

// Of the two fingers of a pinch, one often stays where it is.
TEST(Field, TakesAPinchForNoOrder) {
  using engine::Touch;
  for (const int last : {1, 2}) {
    kit::Game game(1);
    battle::BattleSetup setup = field::setup(field::openField(60, 60));
    setup.army = {{field::TANK, 1, {30, 30}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    int orders = 0;
    view.input.orderedByTap = [&](bool) { ++orders; };
    view.input.selectGroup(1);
    game.touch(Touch::began, {500, 400}, 1);
    game.touch(Touch::began, {800, 400}, 2);
    // Finger 1 slides from 500 to 410 in steps of 10 px, while finger 2 doesn't move at all. Taken
    // by itself, the touch of finger 2 would look like a tap.
    for (float x = 490; x > 400; x -= 10) game.touch(Touch::moved, {x, 400}, 1);
    // 3 - last is the other finger, so each of the two is the last one to leave the screen once.
    // Both are lifted where they were last.
    for (const int finger : {3 - last, last})
      game.touch(Touch::ended, {finger == 1 ? 410.f : 800.f, 400}, finger);
    EXPECT_EQ(orders, 0) << last;
  }
}

// Soldiers on a ship can't be selected.
TEST(CommandPanel, CountsUnitsThatCantObey) {
  kit::Game game(1);
  battle::BattleSetup setup = field::setup(field::openField(30, 30));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::RECRUIT, 1, {9, 15}}, {field::RECRUIT, 1, {12, 15}}, {field::RECRUIT, 1, {15, 15}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  auto& groups = game.stage.add<battlefield::CommandPanel>(game.context, view).groups;
  const auto men = battle.units().of(battle::Side::own);
  // Marks the first soldier as carried by the second one. No ship is needed, because the count
  // depends on this field and not on the carrier's kind.
  battle::BattleInternals::of(battle).units.find(men[0]->id)->carriedBy = men[1]->id;
  view.input.selectGroup(1);
  // The number after the stroke counts the whole squad, the one before it just the selected units.
  // So the carried man shows up as 2/3; leaving him out would give 2/2 and hide him from the
  // player.
  EXPECT_TRUE(wordsOf(groups).starts_with("2/3")) << wordsOf(groups);
  view.input.select({men[2]->id});
  EXPECT_TRUE(wordsOf(groups).starts_with("1/3")) << wordsOf(groups);
}

// The enemy dies while the finger is on its way.
TEST(Field, KeepsRocketsAwayFromAnEnemyThatHasJustDied) {
  kit::Game game(1);
  battle::BattleSetup setup =
      field::setup(battle::catalogueOf(game.player.dict),
                   field::levelText(field::openField(30, 30), {{field::RECRUIT, 2, {20, 15}}}));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::LAUNCHER, 1, {8, 15}}, {field::TANK, 2, {16, 15}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  const auto isAlive = [&] { return battle.units().count(battle::Side::enemy) > 0; };
  // Remembered while the enemy lives, since the taps below go to a place where nobody stands any
  // more.
  const engine::Vec enemy = battlefield::toVec(battle.units().of(battle::Side::enemy).front()->at);
  // The player's tank, four cells away from the enemy, is there to do the shooting. The loop ends
  // in the frame in which the enemy dies, which matters for the first tap, and gives up after 6000
  // * 50 ms, or five minutes.
  for (int frame = 0; frame < 6000 && isAlive(); ++frame) view.run(50);
  ASSERT_FALSE(isAlive());
  view.input.selectGroup(1);
  // This is more than a question: each call taps the old place of the enemy again and runs the
  // battle for 250 ms.
  const auto isDriving = [&] {
    game.tap(view.onGround().toScreen(enemy));
    for (int frame = 0; frame < 5; ++frame) view.run(50);
    return field::unitOf(battle, field::LAUNCHER)->path.has_value();
  };
  EXPECT_FALSE(isDriving());
  // Four seconds later, the tap can't have been meant for the dead enemy any more. The same tap is
  // now an order to drive.
  for (int frame = 0; frame < 80; ++frame) view.run(50);
  EXPECT_TRUE(isDriving());
}

// When their target is gone, rocket launchers stop firing. The player may already be tapping the next target.
TEST(CommandPanel, KeepsGunsAimedWhenTheirTargetsAreGone) {
  kit::Game game(1);
  battle::BattleSetup setup =
      field::setup(battle::catalogueOf(game.player.dict),
                   field::levelText(field::openField(30, 30), {{field::RECRUIT, 2, {22, 15}}}));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::LAUNCHER, 1, {8, 15}}, {field::RECRUIT, 2, {15, 15}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  game.stage.add<battlefield::CommandPanel>(game.context, view);
  view.input.selectGroup(1);
  game.run(400);
  const engine::Vec enemy = battlefield::toVec(battle.units().of(battle::Side::enemy).front()->at);
  game.tap(view.onGround().toScreen(enemy + engine::Vec{75, 0}));  // so near the enemy that it is an attack
  game.run(500);
  // Looks up the first selected unit at each call. So the launcher has to stay selected and alive
  // for as long as this is used.
  const auto isFiring = [&] { return battle.units().alive(view.input.selected().front())->barrage.on; };
  ASSERT_TRUE(isFiring());
  // Waits up to 120 seconds for the target to go and the barrage to stop. The app gets some time
  // in each round, so that the panel can notice the change.
  for (int second = 0; second < 120 && isFiring(); ++second) field::run(battle, 1), game.run(300);
  ASSERT_FALSE(isFiring());
  game.run(300);
  // The launcher is silent, but the mode has to be ready for the next target. Otherwise a tap that
  // is already on its way would send the launcher towards the enemy.
  EXPECT_EQ(view.input.mode().kind, battlefield::TapMode::barrage);
  // The first tap ends the aiming. If the one 200 ms later counted too, the mode would be back at
  // barrage.
  for (const engine::Ms pause : {200, 600}) {  // the second tap follows so soon that it is ignored
    game.tap({115, game.stage.height - 115});
    game.run(pause);
  }
  EXPECT_EQ(view.input.mode().kind, battlefield::TapMode::none);
}

// A player who stops the rockets often wants to fire again, and taps the next target in the fog.
TEST(CommandPanel, KeepsLaunchersFromDrivingIntoTheFogWhenFireWasStopped) {
  kit::Game game(1);
  battle::BattleSetup setup = field::setup(field::openField(60, 60));
  setup.rules.fog = true;
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::LAUNCHER, 1, {30, 30}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  game.stage.add<battlefield::CommandPanel>(game.context, view);
  const battle::Unit& launcher = *field::unitOf(battle, field::LAUNCHER);
  view.input.selectGroup(1);
  game.run(400);
  const engine::Vec button{115, game.stage.height - 115}, fog = game.stage.centre() + engine::Vec{500, 0};
  // One deliberate tap: 800 ms for the app keep it apart from the next one, and 12 * 50 = 600 ms
  // of battle let the order take effect.
  const auto tap = [&](engine::Vec at) {
    game.tap(at);
    game.run(800);
    for (int frame = 0; frame < 12; ++frame) view.run(50);
  };
  // The button turns the aiming on, and the tap in the fog becomes the target. The second press of
  // the button then stops the rockets.
  tap(button);
  tap(fog);
  ASSERT_TRUE(launcher.barrage.on);
  tap(button);
  // Two quick taps in the fog right after the stop. They look like a next target, although the
  // aiming is off, so the launcher must neither drive there nor fire.
  game.tap(fog);
  game.run(200);
  tap(fog);  // the second tap of a double tap
  EXPECT_FALSE(launcher.barrage.on || launcher.path);
  // The protection covers just one attempt. A later tap on the same place is an order to drive.
  tap(fog);
  EXPECT_TRUE(launcher.path);
}

// A tank that leaves its pit can't be selected yet, but the next tap on the map gives it an order. A tap on
// the tank itself doesn't.
TEST(CommandPanel, SendsTanksThatAreLeavingTheirPit) {
  kit::Game game(1);
  battle::BattleSetup setup = field::setup(field::openField(60, 60));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::TANK, 1, {30, 30}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  game.stage.add<battlefield::CommandPanel>(game.context, view);
  const battle::Unit& tank = *field::unitOf(battle, field::TANK);
  const auto tap = [&](engine::Vec at, int seconds) {
    game.tap(at);
    game.run(400);
    for (int frame = 0; frame < 20 * seconds; ++frame) view.run(50);
  };
  // 11 seconds are enough to finish the pit. One second is too short for leaving it, so the tank
  // still counts as dug in at the end of both rounds.
  for (const int seconds : {11, 1}) {  // dig in, then leave the pit
    view.input.selectGroup(1);
    game.run(400);
    // Happens in the second round only. The tank sits in its pit and can't follow this order, and
    // this is what the officer has to explain.
    if (tank.dug) tap(game.stage.centre() + engine::Vec{200, 0}, 1);
    EXPECT_EQ(bool(view.officer.hint), tank.dug)
        << "the officer must explain why a dug-in tank stays in place";
    // The upper place holds the button for digging in, and later the one for leaving the pit. The
    // same place is pressed again 600 ms later, after the button has changed.
    game.tap({115, game.stage.height - 250});
    game.run(600);
    EXPECT_FALSE(view.officer.hint) << "the hint about the button must disappear when the button changes";
    tap({115, game.stage.height - 250}, seconds);
    EXPECT_TRUE(tank.dug && view.input.selected().empty());
    EXPECT_FALSE(tank.path) << "a double tap on the button must not send the tank away";
  }
  const core::Cell goal{36, 30};
  // Both cells are copied before the loop starts. The second tap, on the tank itself, comes while
  // it is still leaving the pit and must not replace the goal that the first tap has set.
  for (const core::Cell cell : {goal, tank.cell})
    tap(view.onGround().toScreen(battlefield::toVec(core::centre(cell))), 1);
  // 15 seconds for the rest of the way out of the pit and for six cells of driving.
  field::run(battle, 15);
  EXPECT_EQ(tank.cell, goal);
}

// A tank that is hit from behind turns to the enemy by itself.
TEST(CommandPanel, SaysNothingAboutAnEnemyThatATankFindsByItself) {
  kit::Game game(1);
  battle::BattleSetup setup = field::setup(field::openField(60, 60), {{field::TANK, 2, {24, 30}}});
  // The campaign's rules replace the whole set, so the win condition has to be changed after this
  // line. In the opposite order the change would be lost.
  setup.rules = battle::campaignRules();
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::TANK, 1, {30, 30}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  const battle::Unit& tank = *field::unitOf(battle, field::TANK);
  // The limit of 5 seconds ends the loop if the tank never finds its enemy. The officer is checked
  // in every frame, because a message that came and went would be missed by a single check at the
  // end.
  while (!tank.target && battle.time() < 5000) {
    view.run(50);
    game.run(50);
    ASSERT_FALSE(view.officer.hint);
  }
  EXPECT_TRUE(tank.target);
}

TEST(CommandPanel, ExplainsEnemiesInTheDarkOnlyWhileNoUnitFights) {
  for (const bool isFight : {true, false}) {
    kit::Game game(1);
    const core::Cell dark{42, 30};
    // The second pair of tanks decides the case. Four cells apart, at {10, 50} and {14, 50}, they
    // fight; 45 cells apart they don't.
    battle::BattleSetup setup = field::setup(
        field::openField(60, 60), {{field::TANK, 2, dark}, {field::SLOW_TANK, 2, {isFight ? 14 : 55, 50}}});
    setup.rules = battle::campaignRules();
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{field::TANK, 1, {30, 30}}, {field::SLOW_TANK, 2, {10, 50}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    view.camera().jumpTo(battlefield::toVec(core::centre(dark)));
    // Three seconds of battle. The enemy is made visible again before each step, so it can't fade
    // in between.
    for (int frame = 0; frame < 60; ++frame) {
      // Makes the enemy in the dark visible, as if it had just fired.
      for (battle::Unit& unit : battle::BattleInternals::of(battle).units)
        if (unit.cell == dark) unit.seenMs = 1000;
      view.run(50);
      game.run(50);
    }
    ASSERT_EQ(bool(view.officer.hint), !isFight);
    if (isFight) continue;
    // The player taps the enemy, as advised, but hasn't selected anybody.
    view.input.tap(battlefield::toVec(core::centre(dark)));
    // Without a selection, the advice to attack can't be followed, so the hint about choosing a
    // unit has to take the place of the first message.
    EXPECT_EQ(wordsOf(dynamic_cast<engine::Group&>(*view.officer.hint)), game.texts["choose_unit"] + " ");
  }
}

// Otherwise the officer's silence would tell the player that enemies wait in the house.
TEST(CommandPanel, ExplainsAHouseInTheDarkAlsoIfEnemiesAreInside) {
  constexpr int MACHINE_GUNNER = 30;  // has a heavy weapon, so he can't enter houses
  using Case = std::pair<int, int>;
  // Both kinds are tried with an empty and with an occupied house. The number of enemies is only
  // printed and never changes what is expected, because the player must not notice any difference.
  for (const auto& [kind, enemies] :
       {Case(field::RECRUIT, 0), Case(field::RECRUIT, 2), Case(MACHINE_GUNNER, 0), Case(MACHINE_GUNNER, 2)}) {
    kit::Game game(1);
    std::vector<std::string> rows = field::openField(60, 60);
    rows[30][50] = 'H';
    battle::BattleSetup setup = field::setup(battle::catalogueOf(game.player.dict),
                                             field::levelText(rows, {}, {field::RECRUIT, enemies}));
    setup.rules = battle::campaignRules();
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{kind, 1, {10, 30}}, {field::TANK, 1, {12, 30}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    const battle::Building& house = battle.map().buildings().front();
    // Makes sure that the enemies are really inside. Otherwise the cases with and without them
    // would be the same.
    EXPECT_EQ(house.garrison.size(), enemies);
    view.run(50);
    // A tank belongs to the same squad, so the call names the unit that is being tested.
    view.input.selectGroup(1, field::unitOf(battle, kind)->id);
    const engine::Vec middle = battlefield::toVec(core::centre(house.level->corner));
    if (kind == MACHINE_GUNNER) {
      // A tap 12 px below the middle may mean the house or the ground before it. The gunner can't
      // enter the house, so he simply walks there, without a word from the officer.
      view.input.tap(middle + engine::Vec{0, 12});
      EXPECT_FALSE(view.officer.hint) << "the tap may have meant the ground before the house " << enemies;
      for (int frame = 0; frame < 20; ++frame) view.run(50);
      EXPECT_TRUE(field::unitOf(battle, kind)->path) << enemies;
    }
    view.input.tap(middle);
    EXPECT_TRUE(view.officer.hint) << enemies;
    for (int frame = 0; frame < 20; ++frame) view.run(50);
    // The explanation doesn't replace the order. The soldier sets out as well, whether or not
    // somebody is inside.
    EXPECT_TRUE(field::unitOf(battle, kind)->path) << kind << " " << enemies;
  }
}

// The gun is set up to fire, so several reasons apply to some of these taps.
TEST(CommandPanel, AnswersEachRefusedTapWithTheMainReason) {
  kit::Game game(1);
  std::vector<std::string> rows = field::openField(60, 60);
  rows[24][36] = 'H';
  // A wall in row 38, from column 26 to 37, between the gun in row 30 and the enemy in row 42.
  for (int x = 25; x <= 36; ++x) rows[37][std::size_t(x)] = '#';
  battle::BattleSetup setup = field::setup(battle::catalogueOf(game.player.dict),
                                           field::levelText(rows, {{field::TRACTOR, 2, {30, 42}}}));
  setup.rules.fog = false;
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::FIELD_GUN, 1, {30, 30}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  game.stage.add<battlefield::CommandPanel>(game.context, view);
  // Waits 600 ms on both clocks, taps, and returns the message that is visible right after the
  // tap. There has to be one, since the hint is dereferenced without a check.
  const auto answerTo = [&](core::Cell cell) {
    for (int frame = 0; frame < 12; ++frame) view.run(50), game.run(50);
    view.input.tap(battlefield::toVec(core::centre(cell)));
    return wordsOf(dynamic_cast<engine::Group&>(*view.officer.hint));
  };
  const auto words = [&](const char* text) { return game.texts[text] + " "; };
  // This message waits for its turn, but the answer to the next tap has to come before it.
  view.officer.sayThen("planes_on_their_way");
  EXPECT_EQ(answerTo({30, 40}), words("choose_unit"));
  view.input.selectGroup(1);
  // Two reasons apply to this tap: the gun is set up, and it can't enter a house in any case.
  // Packing it up wouldn't help, so the second reason is the one to tell.
  EXPECT_EQ(answerTo({36, 24}), words("houses_for_infantry"));
  EXPECT_EQ(answerTo({30, 40}), words("guns_are_ready"));
  EXPECT_EQ(answerTo({30, 42}), words("target_out_of_reach")) << "it stands behind a wall";
  // Clears the last answer, so that the message about the dark is on the screen. The tap on the
  // house was explained above, and therefore it must not replace this message.
  view.officer.hint->remove();
  view.officer.say("enemy_in_dark");
  EXPECT_EQ(answerTo({36, 24}), words("enemy_in_dark")) << "a lesson comes only once";
}

TEST(CommandPanel, RemindsOfGunsThatWereMovedAndNotSetUpAgain) {
  kit::Game game(1);
  battle::BattleSetup setup =
      field::setup(battle::catalogueOf(game.player.dict),
                   field::levelText(field::openField(60, 60), {{field::TRACTOR, 2, {30, 46}}}));
  setup.rules.fog = false;
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::FIELD_GUN, 1, {30, 30}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  game.stage.add<battlefield::CommandPanel>(game.context, view);
  const auto wait = [&](int seconds) {
    for (int frame = 0; frame < seconds * 20; ++frame) view.run(50), game.run(50);
  };
  view.input.selectGroup(1);
  view.input.order(battle::order::SetDeployed{view.input.selected(), false});
  wait(3);
  // The gun is packed up but hasn't been moved, which isn't yet a reason to remind anybody.
  EXPECT_FALSE(view.officer.hint);
  view.input.order(battle::order::Move{view.input.selected(), {30, 38}});
  wait(3);
  EXPECT_FALSE(view.officer.hint) << "it is still on its way";
  // 3 + 16 = 19 seconds after the order, the gun has covered its eight cells and stands there
  // packed up. Only now has the player forgotten something.
  wait(16);
  EXPECT_TRUE(view.officer.hint);
}

TEST(CommandPanel, TellsASecondSquadThatTheFirstOneFillsTheHouse) {
  kit::Game game(1);
  std::vector<std::string> rows = field::openField(60, 60);
  rows[30][50] = 'H';
  battle::BattleSetup setup = field::setup(battle::catalogueOf(game.player.dict), field::levelText(rows));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  // A temporary battle from a copy of the setup tells how many soldiers the house can hold. The
  // number is copied before that battle is gone, so nothing refers to it later.
  const int room = battle::Battle(setup).map().buildings().front().type->room;
  // Squad 1 fills the house exactly, so the single man of squad 2 is already one too many.
  for (int i = 0; i < room; ++i) setup.army.push_back({field::RECRUIT, 1, {10 + i, 30}});
  setup.army.push_back({field::RECRUIT, 2, {10, 32}});
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  // Just one second lies between the two orders, so squad 1 is still on its way when squad 2 is
  // sent. The places have to count as taken from the moment of the order.
  for (const int squad : {1, 2}) {
    for (int frame = 0; frame < 20; ++frame) view.run(50);
    view.input.selectGroup(squad);
    view.input.tap(battlefield::toVec(core::centre(battle.map().buildings().front().level->corner)));
    EXPECT_EQ(bool(view.officer.hint), squad == 2);
  }
}

// If only enemies kept them inside, the player would know that somebody waits there.
TEST(CommandPanel, SendsSoldiersFromOneHouseToAnotherAlsoIfUnseenEnemiesAreInside) {
  for (const bool isEnemyInside : {false, true}) {
    kit::Game game(1);
    std::vector<std::string> rows = field::openField(60, 60);
    rows[30][10] = rows[30][50] = 'H';
    battle::BattleSetup setup = field::setup(battle::catalogueOf(game.player.dict),
                                             field::levelText(rows, {{field::RECRUIT, 2, {50, 20}}}));
    setup.rules = battle::campaignRules();
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{field::RECRUIT, 1, {10, 35}}};
    battle::Battle battle(std::move(setup));
    battle::World& world = battle::BattleInternals::of(battle);
    const auto& houses = battle.map().buildings();
    // The soldier starts inside the first house, without having to walk there. This happens before
    // the view is added, so the view never shows him outside.
    battle::putIntoBuilding(world, *world.units.of(battle::Side::own).front(), houses[0].id);
    if (isEnemyInside)
      battle::putIntoBuilding(world, *world.units.of(battle::Side::enemy).front(), houses[1].id);
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    view.run(50);
    view.input.selectGroup(1);
    view.input.tap(battlefield::toVec(core::centre(houses[1].level->corner)));
    for (int frame = 0; frame < 20; ++frame) view.run(50);
    // The order has to be accepted in both rounds. A refusal in just one of them would tell the
    // player about the enemy.
    EXPECT_TRUE(battle.units().of(battle::Side::own).front()->path) << isEnemyInside;
  }
}

// The officer then advises the player to press the button and to move the launcher. So the next tap must move it,
// although it lies in the fog.
TEST(CommandPanel, ExplainsThatATargetIsTooFarForALauncher) {
  kit::Game game(1);
  battle::BattleSetup setup =
      field::setup(battle::catalogueOf(game.player.dict), field::levelText(field::openField(100, 100)));
  setup.rules.fog = true;
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::LAUNCHER, 1, {8, 50}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  game.stage.add<battlefield::CommandPanel>(game.context, view);
  // One second on both clocks, so that the battle carries out the order and the officer has time
  // to speak.
  const auto wait = [&] {
    for (int frame = 0; frame < 20; ++frame) view.run(50), game.run(50);
  };
  const auto tap = [&](core::Cell cell) {
    view.input.tap(battlefield::toVec(core::centre(cell)));
    wait();
  };
  const auto pressButton = [&] {
    game.tap({115, game.stage.height - 115});
    wait();
  };
  view.input.selectGroup(1);
  game.run(400);
  // The press turns the aiming on. A target 30 - 8 = 22 cells away is accepted without a word, but
  // 95 - 8 = 87 cells are too many, and the officer says so.
  pressButton();
  tap({30, 50});
  EXPECT_FALSE(view.officer.hint);
  tap({95, 50});
  EXPECT_TRUE(view.officer.hint);
  // Pressed as the officer advised. Usually, the first tap in the fog after stopping the rockets
  // is held back. After this advice it has to be obeyed at once.
  pressButton();
  tap({50, 50});
  EXPECT_TRUE(field::unitOf(battle, field::LAUNCHER)->path);
}

// The finger was already coming down. A squad that was too far away to fire still goes there, as for an attack.
TEST(CommandPanel, SendsNobodyToAnEnemyWhoDiesUnderTheFinger) {
  struct Case {
    int row;
    engine::Ms pause;
    bool isSent;
  };
  // Six cells away, the tank could have fired, so a tap 200 ms after the death is dropped, while
  // one after 1000 ms is an order. At 25 cells it would have had to drive anyway, so even the
  // quick tap sends it.
  for (const auto& [row, pause, isSent] : {Case{24, 200, false}, {24, 1000, true}, {55, 200, true}}) {
    kit::Game game(1);
    battle::BattleSetup setup = field::setup(field::openField(60, 60), {{field::RECRUIT, 2, {30, row}}});
    setup.rules.fog = false;
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{field::TANK, 1, {30, 30}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    view.input.selectGroup(1);
    battle::World& world = battle::BattleInternals::of(battle);
    // Kills the enemy directly, without a shot, so the time from its death to the tap is exactly
    // the pause of the case.
    battle::killUnit(world, *world.units.of(battle::Side::enemy).front());
    for (engine::Ms passed = 0; passed < pause; passed += 50) view.run(50);
    view.input.tap(battlefield::toVec(core::centre({30, row})));
    for (int frame = 0; frame < 20; ++frame) view.run(50);
    EXPECT_EQ(bool(field::unitOf(battle, field::TANK)->path), isSent) << row << ", " << pause;
  }
}

// A tap that closes the officer's message must not send units to that place.
TEST(CommandPanel, ClosesAMessageByATapWithoutAnOrder) {
  kit::Game game(1);
  battle::BattleSetup setup = field::setup(field::openField(60, 60));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  setup.army = {{field::TANK, 1, {30, 30}}};
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  // The tank is selected before the message appears. If it were selected afterwards, the same tap
  // would also be an order.
  view.input.selectGroup(1);
  view.officer.say("no_enemy_in_sight");
  game.run(1000);
  // Remembered now, because the message is gone when the second tap goes to the same point.
  const engine::Vec words = view.officer.hint->toScreen();
  // The first tap hits the message and only closes it. The second one finds nothing but the map
  // there and sends the tank.
  for (const bool isOrder : {false, true}) {
    game.tap(words);
    game.run(700);
    for (int frame = 0; frame < 20; ++frame) view.run(50);
    EXPECT_FALSE(view.officer.hint);
    EXPECT_EQ(bool(field::unitOf(battle, field::TANK)->path), isOrder);
  }
}

// A player who selects units while a message is visible, taps the map next. After the order, a tap only closes the
// message.
TEST(CommandPanel, GivesTheOrderUnderAMessageToUnitsThatWereJustSelected) {
  for (const bool isOrdered : {false, true}) {
    kit::Game game(1);
    battle::BattleSetup setup = field::setup(field::openField(60, 60));
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{field::TANK, 1, {30, 30}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    view.officer.say("no_enemy_in_sight");
    game.run(1000);
    // Selected while the message is already visible, so a tap on it has to do two things: close it
    // and send the tank.
    view.input.selectGroup(1);
    // Stands for an order that was given after the selection. From then on, the message keeps the
    // tap for itself.
    if (isOrdered) view.officer.rememberOrder({});
    game.tap(view.officer.hint->toScreen());
    game.run(700);
    for (int frame = 0; frame < 20; ++frame) view.run(50);
    EXPECT_FALSE(view.officer.hint);
    EXPECT_EQ(!field::unitOf(battle, field::TANK)->path, isOrdered);
  }
}

// The button may cover a part of the enemy. It hides an enemy nearer to its middle.
TEST(ActionPanel, LeavesTapsOnItsRimToAnEnemyThere) {
  // Distances in px from the middle of the button to the enemy, positive to the right. The tap is
  // at 55, so it is 20 px from an enemy at 35 and 5 px from one at 60. Only the latter gets it. At
  // -500, the enemy is out of the way.
  constexpr float NOBODY = -500, HIDDEN = 35, HALF_HIDDEN = 60;
  for (const float enemyAt : {NOBODY, HIDDEN, HALF_HIDDEN}) {
    SCOPED_TRACE(enemyAt);
    const bool isForEnemy = enemyAt == HALF_HIDDEN;
    kit::Game game(1);
    battle::BattleSetup setup = field::setup(field::openField(60, 60));
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{field::TANK, 1, {30, 30}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    game.stage.add<battlefield::CommandPanel>(game.context, view);
    view.run(50);
    const engine::Vec button{115, game.stage.height - 250};
    const battle::Unit& enemy = battle::BattleInternals::of(battle).units.spawn(
        {.kind = field::RECRUIT, .side = battle::Side::enemy, .cell = {15, 45}});
    // The tank is too far away to rely on its sight, so the enemy is made visible directly. An
    // unseen enemy couldn't claim the tap.
    view.reveal({enemy.id});
    const engine::Vec centre{game.stage.width / 2, game.stage.height / 2};
    // Places the camera so that the enemy is drawn at centre + enemy - camera, which is the
    // button's middle plus enemyAt.
    view.camera().jumpTo(battlefield::toVec(enemy.at) + centre - button - engine::Vec{enemyAt, 0});
    for (int frame = 0; frame < 5; ++frame) view.run(50), game.run(50);
    view.input.selectGroup(1);
    game.run(400);
    game.tap(button + engine::Vec{55, 0});
    for (int frame = 0; frame < 5; ++frame) view.run(50), game.run(50);
    const battle::Unit& tank = *field::unitOf(battle, field::TANK);
    // Either a path or a target shows that the tank has turned to the enemy. If the button gets
    // the tap, the tank has neither.
    EXPECT_EQ(tank.path || tank.target, isForEnemy);
    EXPECT_EQ(view.input.selected().empty(), !isForEnemy);  // digging in ends the selection
  }
}

// If only one tank of the squad digs in, the player takes the others on without it.
TEST(CommandPanel, CallsTheDiggingInOffByANewOrder) {
  for (const bool areAll : {true, false}) {
    SCOPED_TRACE(areAll);
    kit::Game game(1);
    battle::BattleSetup setup = field::setup(field::openField(30, 30));
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{field::TANK, 1, {9, 15}}, {field::TANK, 1, {13, 15}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    game.stage.add<battlefield::CommandPanel>(game.context, view);
    const auto tanks = battle.units().of(battle::Side::own);
    std::vector<battle::UnitId> digging{tanks[0]->id};
    if (areAll) digging.push_back(tanks[1]->id);
    view.input.order(battle::order::Dig{digging, true});
    view.run(50);
    game.run(400);
    // Taps the squad's button, which selects those who can obey.
    game.tap({game.stage.width - 67, 70});
    game.run(400);
    if (areAll) game.tap({115, game.stage.height - 250});  // where the button to dig in was
    // Neither the choice of the squad nor the tap on the old place of the button may call off the
    // digging.
    EXPECT_GT(tanks[0]->diggingMs, 0);
    game.run(1000);
    // The battle stands still here, as in a pause, so the input has to be given its time directly.
    view.input.step(1000);
    view.input.tap(battlefield::toVec(core::centre({20, 15})));
    EXPECT_EQ(view.input.selected().size(), areAll ? 2 : 1) << "the next tap in a pause is for them, too";
    for (int frame = 0; frame < 10; ++frame) view.run(50);
    // If both tanks dig, the order is for both, so the first one stops digging and drives. If it
    // digs alone, the order is for the other tank, and the first one goes on digging.
    EXPECT_EQ(tanks[0]->path && tanks[0]->diggingMs == 0, areAll);
  }
}

// Either one tank of the squad is dug in, or both. After leaving their pits they obey the same taps.
TEST(CommandPanel, KeepsASquadTogetherWhenItLeavesItsPits) {
  for (const bool areBoth : {false, true}) {
    SCOPED_TRACE(areBoth);
    kit::Game game(1);
    battle::BattleSetup setup = field::setup(field::openField(30, 30));
    setup.rules.winCondition = battle::BattleRules::WinCondition::none;
    setup.army = {{field::TANK, 1, {9, 15}}, {field::TANK, 1, {13, 15}}};
    battle::Battle battle(std::move(setup));
    auto& view = game.stage.add<battlefield::Field>(game.context, battle);
    game.stage.add<battlefield::CommandPanel>(game.context, view);
    const auto tap = [&](engine::Vec at, int seconds) {
      game.tap(at);
      game.run(400);
      for (int frame = 0; frame < 20 * seconds; ++frame) view.run(50);
    };
    const auto tanks = battle.units().of(battle::Side::own);
    std::vector<battle::UnitId> dug{tanks[0]->id};
    if (areBoth) dug.push_back(tanks[1]->id);
    battle.give({.what = battle::order::Dig{dug, true}});
    // Eleven seconds are enough to finish the pits.
    field::run(battle, 11);
    if (areBoth) {  // the tanks leave their pits one after the other
      view.input.select({dug[0]});
      tap({115, game.stage.height - 250}, 1);
    }
    view.input.selectGroup(1);
    game.run(400);
    // If both were dug in, the first tank is already on its way out, and the button for the squad
    // is then the lower one. Otherwise it is at the upper place.
    tap({115, game.stage.height - (areBoth ? 115 : 250)}, 1);
    // Two goals in a row show that the tanks stay together. A tank that obeyed the first tap but
    // not the second would still be near {15, 12}, which is 3 + 7 = 10 cells from {12, 19} and so
    // beyond the 6 allowed.
    for (const core::Cell goal : {core::Cell{15, 12}, core::Cell{12, 19}}) {
      tap(view.onGround().toScreen(battlefield::toVec(core::centre(goal))), 20);
      for (const battle::Unit* tank : tanks)
        EXPECT_LE(std::abs(tank->cell.x - goal.x) + std::abs(tank->cell.y - goal.y), 6);
    }
  }
}
