#include <gtest/gtest.h>

#include "battle/air_support.h"
#include "battle/bots/duel_bot.h"
#include "battle/bots/tank_hunt_bot.h"
#include "battle/damage.h"
#include "battle/missions.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/zones.h"
#include "core/units.h"
#include "online/duel.h"
#include "online/duel_hints.h"
#include "online/duel_scene.h"
#include "online/zone_signs.h"
#include "player/army.h"
#include "player/player.h"
#include "server/matchmaking.h"
#include "store/dictionary.h"
#include "tests/battle/open_field.h"
#include "tests/kit/game.h"

using namespace online;
using battle::DuelBot, battle::Side;

namespace {

const std::string MAPS = "server/static/orbek/maps/";

struct Ground {
  store::Dictionary dictionary{"data/main.db", core::edition(3), "en"};
  std::shared_ptr<const battle::Catalogue> catalogue = battle::catalogueOf(dictionary);
  core::Tuning tuning;

  battle::BattleSetup setup(const std::string& map, const OpenDuel& duel, std::uint64_t seed = 1,
                            bool hasPeer = false) const {
    auto file = battle::readLevelFile(MAPS + map + ".level");
    EXPECT_TRUE(file) << file.problem;
    battle::BattleSetup setup;
    setup.catalogue = catalogue;
    setup.rules = battle::onlineRules();
    setup.seed = seed;
    setup.level = battle::buildLevelMap(std::make_shared<battle::LevelFile>(std::move(file.value)), catalogue,
                                        setup.rules)
                      .value;
    placeArmies(setup, duel, tuning, hasPeer);
    return setup;
  }
};

}

TEST(Duel, IsFoughtToTheEndByBotsOnEveryMap) {
  const Ground ground;
  OpenDuel duel;
  duel.army = duel.opponentArmy = placeInRows({25, 5, 31, 55});
  for (const std::string_view map : server::ONLINE_MAPS)
    for (const int seed : {1, 2, 3}) {
      duel.map = map;
      auto setup = ground.setup(duel.map, duel, std::uint64_t(seed));
      setup.controllers[std::size_t(Side::own)] = battle::Controller::bot;
      battle::Battle battle(std::move(setup));
      ASSERT_EQ(battle.units().count(Side::own), int(duel.army.size())) << map;
      DuelBot ours(Side::own, DuelBot::Strategy(seed % DuelBot::STRATEGIES), 1),
          theirs(Side::enemy, DuelBot::Strategy((seed + 1) % DuelBot::STRATEGIES), 2);
      int taken = 0;
      while (!battle.over() && battle.time() < 40 * 60000) {
        battle.step();
        for (const battle::Event& event : battle.events())
          taken += std::holds_alternative<battle::event::FlagRaised>(event);
        ours.step(battle);
        theirs.step(battle);
      }
      EXPECT_TRUE(battle.over()) << map << ", seed " << seed;
      EXPECT_GT(taken, 3) << map << ", seed " << seed;
    }
}

TEST(Duel, LetsPartnersHuntTheTank) {
  const Ground ground;
  OpenDuel duel;
  duel.army = duel.opponentArmy = placeInRows({5, 5, 25, 31, 55, 4, 33});
  duel.opponentGeneral.skillPoints.fill(10);
  using battle::EndReason;
  enum Player { hunts, waits, hasFallen };
  const struct {
    int hp;
    Player player;
    EndReason end;
  } CASES[] = {{100'000, hunts, EndReason::winArmy},
               {1'000'000'000, hunts, EndReason::failTime},
               {100'000, waits, EndReason::failTime},  // the partner's bot fights only if the player does
               {100'000, hasFallen, EndReason::winArmy}};
  for (const auto& [hp, player, end] : CASES) {
    duel.hunt = TankHunt{.hp = hp, .seconds = 90};
    battle::Battle battle(ground.setup("multiplayer_2_1", duel));
    battle::World& world = battle::BattleInternals::of(battle);
    battle::TankHuntBot hunter;
    std::vector<battle::UnitId> squad;
    battle::UnitId tank;
    for (const battle::Unit& unit : battle.units()) {
      if (unit.side == Side::enemy) {
        tank = unit.id;
        EXPECT_EQ(unit.hp, float(hp)) << "the hunted tank must get no bonus from a general";
      }
      if (unit.side == Side::own && unit.controller == battle::Controller::local) squad.push_back(unit.id);
      if (unit.side == Side::own) {
        EXPECT_EQ(unit.hp > battle.setup().catalogue->unit(unit.type->id)->hp,
                  unit.controller != battle::Controller::local);
      }
    }
    if (player == hunts) battle.give({.what = battle::order::AttackUnit{squad, tank}});
    if (player == hasFallen)
      for (const battle::UnitId id : squad) killUnit(world, *world.units.alive(id));
    for (; !battle.over(); hunter.step(battle)) battle.step();
    const battle::Outcome& outcome = battle.referee().outcome();
    EXPECT_EQ(outcome.reason, end);
    EXPECT_EQ(outcome.tally.start.at(5), 20);
    EXPECT_EQ(outcome.tally.ownStart.at(5), 10);  // the partner's units return to the partner
  }
}

TEST(Duel, PlacesAndNumbersUnitsEquallyOnBothDevices) {
  const Ground ground;
  OpenDuel host, guest;
  host.army = guest.opponentArmy = {{12, 1, {5, 5}}, {45, 2, {1, 1}}, {9, 3, {7, 5}}};
  host.opponentArmy = guest.army = {{9, 1, {5, 5}}};
  guest.isHost = false;
  const auto first = ground.setup("multiplayer_2_1", host).army,
             second = ground.setup("multiplayer_2_1", guest).army;
  ASSERT_EQ(first.size(), second.size());
  for (std::size_t i = 0; i < first.size(); ++i) {
    EXPECT_EQ(first[i].cell, second[i].cell);
    EXPECT_EQ(first[i].number, int(i) + 1);
    EXPECT_EQ(second[i].number, int(i) + 1);
    EXPECT_EQ(first[i].side, battle::other(second[i].side));
  }
}

TEST(Duel, ShowsTheShotsOfAnOpponentWhoSeesEverything) {
  const Ground ground;
  OpenDuel duel;
  duel.army = duel.opponentArmy = placeInRows({5});
  duel.opponentGeneral.gadgets = {battle::GADGET_NO_FOG};
  for (const bool hasPeer : {true, false}) {  // a bot has to look for its targets
    battle::Battle battle(ground.setup("multiplayer_2_1", duel, 1, hasPeer));
    battle.step();
    EXPECT_EQ(battle.vision().sees(Side::enemy, battle.units().of(Side::own).front()->cell), hasPeer);
  }
}

TEST(Duel, GivesAZonesUnitOnceAndEndsIdleBattlesInADraw) {
  const Ground ground;
  OpenDuel duel;
  duel.army = duel.opponentArmy = {{9, 1, {5, 5}}};
  battle::Battle battle(ground.setup("multiplayer_2_1", duel));
  const battle::Zones& zones = battle.zones();
  const auto run = [&](double seconds) {
    for (const double end = battle.time() + seconds * 1000; battle.time() < end && !battle.over();)
      battle.step();
  };
  const auto call = [&](int zone, Side side) {
    const int before = battle.units().count(side) + int(battle.air().wings(side).size());
    battle.give({side, battle::Controller::bot, battle::order::CallUnits{zone, 10}});
    return battle.units().count(side) + int(battle.air().wings(side).size()) - before;
  };
  run(10);
  EXPECT_EQ(zones.zone(3).flag, Side::own);
  EXPECT_EQ(zones.zone(2).flag, Side::enemy);
  EXPECT_EQ(zones.zone(1).flag, Side::none);
  EXPECT_FALSE(call(3, Side::own));
  run(55);
  EXPECT_FALSE(call(3, Side::enemy));
  const bool flies = ground.dictionary.units[zones.zone(3).unitKind].family() == core::Family::aircraft;
  EXPECT_EQ(call(3, Side::own), flies ? 1 : 3);
  EXPECT_FALSE(call(3, Side::own));
  run(170);
  EXPECT_FALSE(battle.over());
  run(10);
  EXPECT_EQ(battle.referee().outcome().reason, battle::EndReason::draw);
}

TEST(Duel, SendsNoUnitsToTheNextUnitOfAnOwnZone) {
  kit::Game game(3);
  const Ground ground;
  OpenDuel duel;
  duel.army = duel.opponentArmy = placeInRows({5});
  battle::Battle battle(ground.setup("multiplayer_2_1", duel));
  auto& field = game.stage.add<battlefield::Field>(game.context, battle);
  field.aboveFog().add<ZoneSigns>(game.context, field, battle.zones(), [](int) {});
  const battle::Unit& tank = *battle.units().of(Side::own).front();
  const auto wait = [&] {
    for (int frame = 0; frame < 100; ++frame) field.run(50);
  };
  wait();
  field.input.selectGroup(1);
  for (const int zone : {2, 3}) {
    field.input.tap(battlefield::toVec(battle.zones().zone(zone).centrePoint) - engine::Vec{58, 100});
    wait();
    EXPECT_EQ(tank.path.has_value(), battle.zones().zone(zone).owner == Side::enemy) << zone;
    field.input.order(battle::order::Stop{field.input.selected()});
  }
}

TEST(Duel, SpeaksOfShipsOnlyIfOneCanHelp) {
  const core::Cell wood{57, 53}, sea{30, 39}, enemysShore{27, 7};
  for (const core::Cell cell : {wood, sea, enemysShore}) {
    kit::Game game(3);
    const Ground ground;
    OpenDuel duel{.map = "multiplayer_7_1"};
    duel.army = duel.opponentArmy = placeInRows({5});
    battle::Battle battle(ground.setup(duel.map, duel));
    auto& field = game.stage.add<battlefield::Field>(game.context, battle);
    field.run(50);
    field.input.selectGroup(1);
    field.input.tap(battlefield::toVec(core::centre(cell)));
    for (int frame = 0; frame < 20; ++frame) field.run(50), game.run(50);
    EXPECT_EQ(bool(game.shows(game.texts["ships_carry_squads"])), cell != wood) << cell.x;
  }
}

TEST(Duel, SavesStarsByRank) {
  struct Case {
    battle::EndReason reason;
    int stars, after, wins;
  };
  using battle::EndReason;
  for (const auto& [reason, stars, after, wins] : std::vector<Case>{{EndReason::winZones, 12, 15, 1},
                                                                    {EndReason::winSurrender, 32, 33, 1},
                                                                    {EndReason::draw, 12, 12, 0},
                                                                    {EndReason::failZones, 0, 0, 0},
                                                                    {EndReason::surrendered, 52, 50, 0}}) {
    kit::Game game;
    game.player.setSetting("stars", stars);
    battle::Outcome outcome{.reason = reason, .won = wins > 0, .survivors = {{9, 2}}};
    outcome.tally.kills = {{9, 1}};  // a draw without a fight has no prize
    EXPECT_EQ(recordDuel(game.player, outcome)->stars, after);
    EXPECT_EQ(game.player.getSetting("stars"), after);
    EXPECT_EQ(game.player.getSetting("wins"), wins);
    EXPECT_EQ(game.player.getSetting("prize_turns"), reason == EndReason::draw ? 1 : 2 * wins);
    EXPECT_EQ(game.player.getSetting("upclan"), wins);
    EXPECT_EQ(game.player.army.units.size(), 2);
  }
}

TEST(Duel, BringsASecondTurnForTheFirstVictoryOfEachDay) {
  kit::Game game;
  const auto turnsForVictory = [&] {
    const auto before = game.player.getSetting("prize_turns");
    EXPECT_TRUE(recordDuel(game.player, {.reason = battle::EndReason::winZones, .won = true}));
    return game.player.getSetting("prize_turns") - before;
  };
  for (int day = 1; day <= 2; ++day) {
    EXPECT_EQ(turnsForVictory(), 2);
    EXPECT_EQ(turnsForVictory(), 1);
    // The player doesn't visit the base before the next victory, so the server can't tell that a day has begun.
    game.clock.start += core::DAY;
  }
}

// Runs from the loading screen to the saved result.
TEST(Duel, EndsOnceAfterASurrender) {
  kit::Game game(3);
  game.app.scenes.add<OpenDuel, DuelScene>("duel", game.context);
  engine::Owner ear(game.app);
  ear.eachFrame([&](engine::Ms) { game.gameClock.step(); });
  int started = 0, ended = 0;
  ear.listen<DuelStarted>([&](const DuelStarted&) { ++started; });
  ear.listen<DuelEnded>([&](const DuelEnded& end) {
    ++ended;
    EXPECT_FALSE(end.isWon || end.isDraw);
    EXPECT_EQ(game.player.army.units.size(), 3);  // the units have returned already
  });
  std::filesystem::copy_file(MAPS + "multiplayer_2_1.level",
                             game.app.ports().folders.caches / "multiplayer_2_1.level",
                             std::filesystem::copy_options::overwrite_existing);
  game.player.army.addUnits(9, 3);
  OpenDuel duel;
  duel.map = "multiplayer_2_1";
  duel.army = {{9, 1, {5, 5}}, {9, 1, {6, 5}}};
  duel.opponentArmy = placeInRows({9});
  game.player.setSetting("battles", 40), game.player.setSetting("wins", 40);  // missions
  game.app.scenes.go(duel);
  for (int tries = 0; tries < 3000 && !started; ++tries) game.run(50);
  ASSERT_EQ(started, 1);
  EXPECT_EQ(game.player.army.getAllUnits(player::Unit::ready).size(), 1);
  game.run(15000);
  const auto& enemies =
      dynamic_cast<DuelScene&>(*game.app.scenes.current()).running()->units().of(Side::enemy);
  EXPECT_TRUE(std::ranges::none_of(enemies, [](const auto* unit) { return unit->path.has_value(); }))
      << "in a player's first online battles, the bot must wait, however many missions the player has fought";
  game.tap({61, 73});
  game.run(1000);
  EXPECT_EQ(ended, 0) << "the player must be asked before the surrender";
  game.press("Yes", 3000);
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(game.player.getSetting("loses"), 1);
}

TEST(DuelHints, WarnOfVisibleAttackersDuringThePlayersCountdown) {
  kit::Game game;
  auto ground = field::openField(40, 40);
  ground[10][10] = '1';
  auto setup = field::setup(battle::catalogueOf(game.player.dict), field::levelText(ground));
  setup.rules = battle::onlineRules();
  battle::Battle battle(std::move(setup));
  battle::World& world = battle::BattleInternals::of(battle);
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  auto& panel = game.stage.add<battlefield::CommandPanel>(game.context, view);
  auto& versus = game.stage.add<VersusBar>(game.context, battle.zones());
  DuelHints hints(game.stage, game.context, view, panel, versus);
  hints.begin();

  const std::string warning = core::fill(game.texts["place_attacked"], "##1", game.texts["place"]);
  const auto isWarnedAfter = [&](int seconds) {
    world.vision.refresh();
    world.vision.step(10'000);
    game.run(seconds * 1000);
    return game.shows(warning) != nullptr;
  };
  const auto own = Side::own, none = Side::none;
  world.units.spawn({.kind = core::unit::RIFLEMAN, .side = Side::enemy, .cell = {15, 10}});
  world.zones.receiveOwners({own, own, own, own, none}, 10);
  EXPECT_FALSE(isWarnedAfter(2)) << "the fog hides the enemy";
  world.units.spawn({.kind = core::unit::RIFLEMAN, .side = own, .cell = {16, 10}});
  world.zones.receiveOwners({own, own, own, none, none}, 0);
  EXPECT_FALSE(isWarnedAfter(2)) << "no countdown runs";
  world.zones.receiveOwners({own, own, own, own, none}, 10);
  EXPECT_TRUE(isWarnedAfter(2));
  EXPECT_FALSE(isWarnedAfter(10)) << "the player already knows it";
  EXPECT_TRUE(isWarnedAfter(10));
  const auto enemy = Side::enemy;
  world.zones.receiveOwners({own, enemy, enemy, enemy, enemy}, 10);
  EXPECT_FALSE(isWarnedAfter(10));
  EXPECT_TRUE(isWarnedAfter(12)) << "the player's last zone";
}

TEST(DuelHints, WarnTwiceDuringTheEnemysCountdown) {
  kit::Game game;
  auto setup =
      field::setup(battle::catalogueOf(game.player.dict), field::levelText(field::openField(40, 40)));
  setup.rules = battle::onlineRules();
  battle::Battle battle(std::move(setup));
  auto& view = game.stage.add<battlefield::Field>(game.context, battle);
  auto& panel = game.stage.add<battlefield::CommandPanel>(game.context, view);
  auto& versus = game.stage.add<VersusBar>(game.context, battle.zones());
  DuelHints hints(game.stage, game.context, view, panel, versus);
  const auto hear = [&](Side last) {
    constexpr auto enemy = Side::enemy;
    battle::BattleInternals::of(battle).zones.receiveOwners({Side::own, enemy, enemy, enemy, last}, 0);
    for (int camp = 0; camp < 3; ++camp)
      hints.hear(battle::event::ZoneChanged{5});  // the first two aren't announced
  };
  const auto isWarned = [&] { return view.isPointing() && view.officer.hint; };
  hear(Side::enemy);
  EXPECT_TRUE(isWarned());
  game.run(20'000);
  EXPECT_FALSE(isWarned());
  game.run(11'000);
  EXPECT_TRUE(isWarned());
  game.run(15'000);
  hear(Side::own);
  game.run(25'000);
  EXPECT_FALSE(isWarned()) << "the player has taken a zone back";
}
