#include <gtest/gtest.h>

#include "battle/air_support.h"
#include "battle/blast.h"
#include "battle/damage.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/peer/report.h"
#include "battle/peer/reporter.h"
#include "battle/world.h"
#include "tests/battle/field.h"
#include "tests/battle/pair.h"

using namespace battle;
using core::Cell;

TEST(Battle, AppliesReportsAboutTheOpponentsUnits) {
  auto setup = field::setup({"......", "......", "..==..", "......", ".....H"});
  setup.rules = onlineRules();
  setup.rules.peer = [] { return Peer::heard; };
  setup.leaders[std::size_t(Side::enemy)] = Origin::peer;
  setup.army = {
      {field::TANK, 1, {1, 1}, Side::own, false, 1},      {field::RECRUIT, 1, {2, 4}, Side::enemy, false, 2},
      {field::RECRUIT, 1, {3, 5}, Side::enemy, false, 3}, {field::TOW, 1, {5, 1}, Side::enemy, false, 4},
      {field::FLAK, 1, {6, 2}, Side::enemy, false, 5},    {field::TANK, 1, {6, 4}, Side::enemy, false, 6}};
  setup.online.isTrial = true;  // units may join at any time
  Battle battle(setup);
  auto unit = [&](int number) -> const Unit& { return *battle.units().byNumber(number); };
  float full = unit(6).hp;

  battle.applyReport(report::HitPoints{6, full / 2});
  battle.applyReport(report::HitPoints{6, full});
  EXPECT_EQ(unit(6).hp, full / 2);  // a late report doesn't raise the hit points
  battle.applyReport(report::UnitPlace{6, core::centre({5, 4}), full, 0, 5});
  EXPECT_EQ(unit(6).cell, (Cell{5, 4}));
  EXPECT_EQ(unit(6).hull.facing(), 5);
  battle.applyReport(report::Dug{6, true});
  EXPECT_TRUE(unit(6).dug);
  battle.applyReport(report::SetOut{6, {{4, 4}}});
  EXPECT_FALSE(unit(6).moving());
  battle.applyReport(report::Dug{6, false});
  EXPECT_TRUE(unit(6).moving()) << "the tank must follow the path that it got while it was dug in";
  battle.applyReport(report::InBuilding{2, battle.map().buildings()[0].id});
  EXPECT_EQ(battle.map().buildings()[0].garrison.size(), 1u);
  EXPECT_NE(unit(2).cell, (Cell{2, 4})) << "a soldier in a building must stand at its door";
  battle.applyReport(report::InTrench{3, battle.map().trenches()[0].id, 1});
  EXPECT_TRUE(unit(3).inTrench);
  for (const int gun : {6, 5}) {  // the report that the tractor has released unit 6 was lost
    battle.applyReport(report::Hooked{4, gun, 60});
    EXPECT_EQ(unit(gun).tow, unit(4).id);
  }
  battle.applyReport(report::Joined{7, field::TANK, Side::enemy, {2, 1}});
  battle.applyReport(report::Joined{7, field::TANK, Side::enemy, {2, 1}});
  EXPECT_EQ(battle.units().count(Side::enemy), 6);
  battle.applyReport(report::Died{7});
  // Too late, because the unit is dead.
  battle.applyReport(report::Joined{7, field::TANK, Side::enemy, {2, 1}});
  battle.step(field::FRAME);
  EXPECT_EQ(battle.units().count(Side::enemy), 5);

  // Invalid reports change nothing. Nor do reports about positions, paths and states of this player's units.
  auto before = battle.hash();
  for (const Report& nonsense : std::vector<Report>{
           report::Joined{8, 999, Side::enemy, {2, 1}}, report::Joined{8, field::TANK, Side::enemy, {99, 1}},
           report::SetOut{77, {{1, 1}}}, report::UnitPlace{6, {1e9f, -1e9f}, 0, 3},
           report::InBuilding{1, {99, 1}}, report::InTrench{1, {99, 1}, 7}, report::Aboard{1, 1},
           report::Landed{55}, report::Hooked{1, 1}, report::FiredAtCell{1, {2, 2}, 1},
           report::InBuilding{6, battle.map().buildings()[0].id}, report::Aboard{3, 6},
           report::InTrench{6, battle.map().trenches()[0].id, 0},
           report::UnitPlace{1, core::centre({3, 1}), full, 0, 5}, report::SetOut{1, {{2, 1}}},
           report::Dug{1, true}, report::Joined{9, field::TANK, Side::own, {2, 1}},
           report::Raid{field::TANK, Side::enemy, {2, 2}}, report::Patrol{-5}})
    battle.applyReport(nonsense);
  EXPECT_EQ(battle.hash(), before);
}

// One device carries out the orders, the other one only gets the reports.
TEST(Reporter, KeepsTheOtherDeviceUpToDate) {
  const auto device = [](bool isHost) {
    auto setup =
        field::setup({"..........", "..........", "..==......", "..........", ".....H....", ".........."});
    setup.rules = onlineRules();
    setup.rules.peer = [] { return Peer::heard; };
    setup.online.isHost = isHost;
    setup.leaders[std::size_t(Side::enemy)] = Origin::peer;
    for (auto [kind, cell] : {std::pair<int, Cell>{field::TANK, {1, 1}},
                              {field::RECRUIT, {2, 5}},
                              {field::RECRUIT, {3, 6}},
                              {field::TOW, {8, 1}},
                              {field::FLAK, {10, 3}},
                              {field::LAUNCHER, {10, 6}},
                              {field::MINER, {1, 6}}}) {
      const Side side = kind == field::MINER ? Side::enemy : Side::own;
      setup.army.push_back({.unitDictID = kind,
                            .cell = cell,
                            .side = isHost ? side : other(side),
                            .uniqueID = int(setup.army.size()) + 1});
    }
    return setup;
  };
  Battle here(device(true)), there(device(false));
  Reporter reporter(here), answers(there);
  auto id = [&](int number) { return here.units().byNumber(number)->id; };
  auto unit = [&](int number) -> const Unit& { return *there.units().byNumber(number); };
  here.give({.what = order::DigIn{{id(1)}, true}});
  here.give({.what = order::EnterBuilding{{id(2)}, here.map().buildings()[0].id}});
  here.give({.what = order::EnterTrench{{id(3)}, here.map().trenches()[0].id}});
  here.give({.what = order::Hook{id(4), id(5)}});
  for (int frame = 0; frame < 60 * 12; ++frame) {
    here.step(field::FRAME);
    there.step(field::FRAME);
    for (const Report& report : reporter.step()) there.applyReport(report);
    // The other device reports only its own unit, and the damage that it has counted.
    for (const Report& answer : answers.step())
      if (const auto* stands = std::get_if<report::UnitPlace>(&answer))
        EXPECT_EQ(stands->number, 7);
      else
        EXPECT_TRUE(std::holds_alternative<report::HitPoints>(answer)) << answer.index();
  }
  EXPECT_TRUE(unit(1).dug);
  EXPECT_TRUE(unit(2).building);
  EXPECT_TRUE(unit(3).inTrench);
  EXPECT_EQ(unit(4).load, unit(5).id);
  EXPECT_LT(unit(7).hp, unit(7).type->hp) << "unit 7 must lose hit points on the device of its own player";
}

// Older versions of the game drop the path of a tank that leaves its hole. So the path is reported again.
TEST(Reporter, RepeatsThePathOfATankThatLeavesItsHole) {
  auto setup = field::zonesSetup(true, 1, {field::TANK});
  setup.rules.peer = [] { return Peer::heard; };
  Battle battle(setup);
  Reporter reporter(battle);
  const Unit& tank = *battle.units().of(Side::own).front();
  const std::vector<UnitId> all{tank.id};
  std::string told;
  for (const bool dug : {true, false}) {
    battle.give({Side::own, Origin::bot, order::DigIn{all, dug}});
    if (!dug) battle.give({Side::own, Origin::bot, order::Move{all, {9, 9}}});
    for (int frame = 0; frame < 60 * 11; ++frame) {
      battle.step(field::FRAME);
      for (const Report& report : reporter.step()) {
        if (const auto* state = std::get_if<report::Dug>(&report)) told += state->in ? "in " : "out ";
        if (std::holds_alternative<report::SetOut>(report)) told += "way ";
      }
    }
  }
  EXPECT_NE(told.find("out way"), std::string::npos) << told;
}

// Over good and bad connections, both devices end with the same winner, the same zones and the same dead
// units.
TEST(Reporter, BringsBothDevicesToTheSameEnd) {
  for (int seed = 1; seed <= 12; ++seed) {
    const field::Line line{seed * 25.0, seed % 4 ? 10 : 0, seed % 2 == 0};
    field::Pair pair(std::uint64_t(seed), line, {1, 1, 9, 9, 2, 10, 33, 13});
    while (!pair.over() && pair.time() < 40 * 60000) pair.step();
    EXPECT_TRUE(pair.over()) << "seed " << seed;
    EXPECT_EQ(pair.difference(), "") << "seed " << seed;
  }
}

// Forged reports must not do more than the army could do from its place.
TEST(ReportValidator, RefusesImpossibleReports) {
  for (const bool isHost : {true, false}) {
    auto setup = field::zonesSetup(isHost, 1, std::vector<int>(12, field::TANK));
    setup.rules.peer = [] { return Peer::heard; };
    Battle battle(setup);
    const auto run = [&](double seconds) {
      for (int frame = 0; frame < seconds * 60; ++frame) battle.step(field::FRAME);
    };
    run(1);
    const int ours = battle.units().count(Side::own), theirs = battle.units().count(Side::enemy);
    std::vector<int> all;
    core::MapPoint home{};
    for (const Unit& unit : battle.units())
      if (unit.side == Side::own) all.push_back(unit.number), home = unit.at;
    const Unit* tank = battle.units().of(Side::enemy).front();
    const core::MapPoint camp = tank->at;
    battle.applyReport(report::UnitPlace{tank->number, home, 50, 0, 1});
    EXPECT_LT(screenDistance(tank->at, camp), 100) << "a tank can't jump across the map";
    for (const int number : all) {
      battle.applyReport(report::HitPoints{number, 1});
      battle.applyReport(report::Died{number});
      battle.applyReport(report::Died{number, true});
    }
    battle.applyReport(report::Raid{field::BOMBER, Side::enemy, core::cellAt(home), 20});
    EXPECT_TRUE(battle.air().planes().empty()) << "the opponent has no planes, so none may appear";
    for (int i = 0; i < 1000; ++i)
      battle.applyReport(report::Joined{200'001 + i, field::TANK, Side::enemy, {20, 20}});
    EXPECT_EQ(battle.units().count(Side::enemy), theirs)
        << "the opponent must not get units before a zone gives them";
    std::array<Side, 5> zones;
    zones.fill(Side::enemy);
    battle.applyReport(report::Score{zones, 60, isHost ? EndReason::winTime : EndReason::failTime, all});
    battle.applyReport(report::Score{zones, 60, EndReason::loseArmy, all});
    run(1);
    EXPECT_FALSE(battle.over());
    EXPECT_EQ(battle.units().count(Side::own), ours);
    for (const Unit& unit : battle.units()) EXPECT_TRUE(unit.side != Side::own || unit.hp == unit.type->hp);
  }
}

// The opponent's new soldiers come from zones or out of transport planes. The opponent's planes come from zones
// or from their army. None of these units may be refused.
TEST(ReportValidator, AcceptsUnitsFromZones) {
  constexpr int PLANE = field::TRANSPORT;
  auto setup =
      field::zonesSetup(true, 1, {field::TANK, PLANE, PLANE, PLANE, PLANE, PLANE, PLANE, PLANE, PLANE});
  setup.rules.peer = [] { return Peer::heard; };
  Battle battle(setup);
  field::run(battle, 70);
  battle.applyReport(
      report::Raid{.kind = PLANE, .side = Side::enemy, .target = {20, 20}, .count = 3, .seed = 3});
  const Cell camp = battle.zones().zone(3).centre;
  int joined = 0;
  const int before = battle.units().count(Side::enemy);
  for (const auto& [kind, count] : {std::pair{field::RECRUIT, 5}, {field::TANK, 3}})
    for (int i = 0; i < count; ++i)
      battle.applyReport(report::Joined{200'001 + joined++, kind, Side::enemy, camp});
  EXPECT_EQ(battle.units().count(Side::enemy), before + joined);
  field::run(battle, 60);
  battle.applyReport(
      report::Raid{.kind = field::BOMBER, .side = Side::enemy, .target = camp, .count = 3, .seed = 1});
  battle.applyReport(report::Raid{.kind = PLANE, .side = Side::enemy, .target = camp, .count = 5, .seed = 2});
  EXPECT_EQ(battle.air().planes().size(), 8u);
}

// Units that come from one zone must not count as units of another zone that is far away.
TEST(ReportValidator, CountsTheUnitsOfEachZone) {
  auto setup = field::zonesSetup(true, 1, {field::TANK, field::TANK});
  setup.rules.peer = [] { return Peer::heard; };
  setup.army[3].cell = {8, 38};
  Battle battle(setup);
  field::run(battle, 53);
  int joined = 0;
  for (const int zone : {3, 5})
    for (int i = 0; i < 3; ++i)
      battle.applyReport(
          report::Joined{200'001 + joined++, field::TANK, Side::enemy, battle.zones().zone(zone).centre});
  EXPECT_EQ(battle.units().count(Side::enemy), 2 + joined);
}

// On a sea map, the opponent gets ships from zones, and soldiers may jump from planes. If a ship is destroyed,
// the soldiers aboard die.
TEST(ReportValidator, AcceptsAShipFromAZone) {
  constexpr int RIFLEMAN = 31;
  auto setup = field::zonesSetup(true, 1, {field::TANK});
  setup.rules.peer = [] { return Peer::heard; };
  auto catalogue = std::make_shared<Catalogue>(*setup.catalogue);
  catalogue->add(std::make_shared<UnitType>(field::unitType(RIFLEMAN, 21, 480, 10, 35, {})));
  setup.catalogue = catalogue;
  setup.online.isOnWater = true;
  setup.online.prizes.fill({RIFLEMAN});
  Battle battle(setup);
  field::run(battle, 5);
  const Cell camp = battle.zones().zone(3).centre;
  for (int number = 200'001; number <= 200'006; ++number)
    battle.applyReport(
        report::Joined{number, number < 200'006 ? RIFLEMAN : int(field::SHIP), Side::enemy, camp});
  ASSERT_TRUE(battle.units().byNumber(200'006));
  battle.applyReport(report::Aboard{200'001, 200'006});
  const std::size_t before = battle.events().size();
  battle.applyReport(report::Died{200'006});
  std::vector<int> fallen;
  for (const Event& event : battle.events().subspan(before))
    if (const auto* death = std::get_if<event::UnitDied>(&event))
      fallen.push_back(battle.units().find(death->unit)->number);
  EXPECT_EQ(fallen, (std::vector{200'006, 200'001}));
}

// A hit from behind does 1.5 times the gun's damage. The validator accepts this damage from a single tank.
TEST(ReportValidator, AcceptsTheDamageOfASingleTank) {
  auto setup = field::zonesSetup(true, 1, {field::TANK});
  setup.rules.peer = [] { return Peer::heard; };
  setup.army[0].unitDictID = field::TOW;
  setup.army[1].cell = setup.army[0].cell + Cell{-4, 0};  // behind the tractor, which faces along x
  Battle battle(setup);
  const Unit& hit = *battle.units().byNumber(1);
  const Gun& gun = battle.units().byNumber(2)->type->gun;
  for (float hp = hit.hp; hp > 0;) {
    hp -= 1.5f * gun.damage;
    field::run(battle, gun.delayMs / 1000);
    battle.applyReport(report::HitPoints{1, hp});
    EXPECT_NEAR(hit.hp, std::max(hp, 0.f), 1);
  }
  EXPECT_FALSE(hit.alive());
}

// The host ends the battle, but only in a way that is possible.
TEST(ScoreValidator, RefusesImpossibleEnds) {
  const std::array<Side, 5> all{Side::enemy, Side::enemy, Side::enemy, Side::enemy, Side::enemy};
  for (const bool arePartners : {false, true})
    for (const EndReason reason : {EndReason::failPrimary, EndReason::failArmy, EndReason::retreat,
                                   EndReason::failZones, EndReason::failTime, EndReason::loseArmy,
                                   EndReason::draw, EndReason::surrendered, EndReason::failDisconnect}) {
      auto setup = field::zonesSetup(false, 1, std::vector<int>(24, field::TANK));
      setup.rules.peer = [] { return Peer::heard; };
      setup.online.arePartners = arePartners;
      if (arePartners) setup.rules.winCondition = BattleRules::WinCondition::hunt;
      Battle battle(setup);
      battle.applyReport(report::Score{all, 0});
      for (int frame = 0; frame < 60 * 50; ++frame) battle.step(field::FRAME);
      battle.applyReport(report::Score{all, 60, reason});
      for (int frame = 0; frame < 60 * 50; ++frame) battle.step(field::FRAME);
      EXPECT_FALSE(battle.over()) << nameOf(reason) << (arePartners ? " of partners" : "");
    }
}

// A flag that moves just before a draw restarts the time to a draw on the guest's device. The guest must accept
// the host's draw nevertheless.
TEST(ScoreValidator, AcceptsADrawAfterALateCapture) {
  auto setup = field::zonesSetup(false, 1, {field::TANK});
  setup.rules.peer = [] { return Peer::heard; };
  Battle battle(setup);
  report::Score score{.zones = {Side::none, Side::none, Side::own}};  // the guest's tank stands in zone 3
  for (int second = 0; second < 239; ++second) {
    field::run(battle, 1);
    battle.applyReport(score);
  }
  score.zones[0] = Side::own;
  battle.applyReport(score);
  field::run(battle, 0.3);
  score.end = EndReason::draw;
  battle.applyReport(score);
  EXPECT_EQ(battle.referee().outcome().reason, EndReason::draw);
}

// The enemy takes the fourth zone while the connection is interrupted, and holds four zones for a minute. The
// guest must accept this defeat.
TEST(ScoreValidator, CountsZonesThatAreHeldDuringASilence) {
  auto setup = field::zonesSetup(false, 1, {field::TANK});
  Peer peer = Peer::heard;
  setup.rules.peer = [&peer] { return peer; };
  Battle battle(setup);
  report::Score score{.zones = {Side::enemy, Side::enemy, Side::own, Side::enemy, Side::enemy}};
  battle.applyReport(report::Score{});
  for (int second = 1; second <= 60; ++second) {
    peer = second > 5 && second < 25 ? Peer::silent : Peer::heard;
    field::run(battle, 1);
    score.heldFor = second;
    if (second >= 25) battle.applyReport(score);
  }
  score.end = EndReason::failTime;
  battle.applyReport(score);
  EXPECT_EQ(battle.referee().outcome().reason, EndReason::failTime);
}

TEST(Referee, ContinuesTheHuntWhenAPartnerIsBeaten) {
  auto setup = field::zonesSetup(true, 1, {field::TANK});
  setup.rules.peer = [] { return Peer::heard; };
  setup.rules.winCondition = BattleRules::WinCondition::hunt;
  setup.online.arePartners = true;
  Battle battle(setup);
  battle.step(field::FRAME);
  battle.applyReport(report::Beaten{});
  EXPECT_EQ(battle.referee().pending(), EndReason::none);
}

// The host's report that the tank is dead ends the hunt only if a unit was near enough to hit the tank.
TEST(ScoreValidator, AcceptsTheDeathOfTheHuntedTankOnlyUnderFire) {
  for (const bool isNear : {true, false}) {
    auto setup = field::zonesSetup(false, 1, std::vector<int>(6, field::TANK));
    setup.rules.peer = [] { return Peer::heard; };
    setup.rules.winCondition = BattleRules::WinCondition::hunt;
    setup.online.arePartners = true;
    for (PlacedUnit& unit : setup.army) {
      if (unit.side == Side::enemy) unit.origin = Origin::peer;
      unit.side = Side::own;
    }
    const Cell at = isNear ? Cell{12, 8} : Cell{1, 34};
    setup.army.push_back({field::SLOW_TANK, 0, at, Side::enemy, false, 13, Origin::peer});
    Battle battle(setup);
    for (int second = 0; second < 20 && !battle.over(); ++second) {
      for (int frame = 0; frame < 60; ++frame) battle.step(field::FRAME);
      battle.applyReport(report::Died{13});
      battle.applyReport(report::Score{.end = EndReason::winArmy, .dead = {13}});
    }
    EXPECT_EQ(battle.over(), isNear);
  }
}

// One plane over the army doesn't make it plausible that all units are dead.
TEST(ScoreValidator, RefusesTheLossOfAHealthyArmy) {
  std::vector<int> kinds(15, field::TANK);
  kinds.push_back(field::BOMBER);
  auto setup = field::zonesSetup(false, 1, kinds);
  setup.rules.peer = [] { return Peer::heard; };
  Battle battle(setup);
  battle.applyReport(report::Raid{.kind = field::BOMBER,
                                  .side = Side::enemy,
                                  .target = battle.units().of(Side::own)[7]->cell,
                                  .seed = 1});
  for (int second = 0; second < 20; ++second) {
    battle.applyReport(report::Score{.end = EndReason::loseArmy});
    field::run(battle, 1);
  }
  EXPECT_FALSE(battle.over());
}

TEST(ReportValidator, LimitsTheNumberOfMines) {
  auto setup = field::zonesSetup(true, 1, {field::MINER});
  setup.rules.peer = [] { return Peer::heard; };
  Battle battle(setup);
  field::run(battle, 5);
  const core::MapPoint at = battle.units().of(Side::enemy).front()->at;
  for (int told = 0; told < 10; ++told) {
    for (int mine = 0; mine < 10; ++mine)
      battle.applyReport(report::MineLaid{Side::enemy, {at.x + 4 * float(mine), at.y}, 2000});
    EXPECT_TRUE(told || battle.mines().all().size() < 5);
    field::run(battle, 5);
  }
  EXPECT_EQ(battle.mines().all().size(), 10u)
      << "all ten mines must be accepted in the end, because they may have been laid during a silence";
}

// The gadgets of each partner work only for their own army.
TEST(Units, UseTheGadgetsOfTheirOwnPlayer) {
  auto setup = field::zonesSetup(true, 1, {field::RECRUIT});
  setup.rules.peer = [] { return Peer::heard; };
  setup.rules.winCondition = BattleRules::WinCondition::hunt;
  setup.online.arePartners = true;
  setup.army[1].side = Side::own, setup.army[1].origin = Origin::peer;
  setup.generals[std::size_t(Side::none)].gadgets = {GADGET_HALF_DAMAGE};
  Battle battle(setup);
  for (const int number : {1, 2}) {
    Unit& unit = *BattleInternals::of(battle).units.byNumber(number);
    applyDamage(BattleInternals::of(battle), unit, {.damage = 10});
    EXPECT_EQ(unit.type->hp - unit.hp, number == 1 ? 10 : 5);
  }
}

// While the partners are connected, damage by their own side counts only on the device of the player whose unit
// was hit. Damage by the enemy counts on both devices.
TEST(Blasts, CountTheDamageBetweenPartnersOnce) {
  Peer line = Peer::heard;
  auto setup = field::zonesSetup(true, 1, {field::TANK});
  setup.rules.peer = [&] { return line; };
  setup.rules.winCondition = BattleRules::WinCondition::hunt;
  setup.online.arePartners = true;
  setup.army[1].side = Side::own, setup.army[1].origin = Origin::peer;
  Battle battle(setup);
  World& world = BattleInternals::of(battle);
  const struct {
    int number;
    Side by;
    Peer line;
    bool hurts;
  } cases[] = {{1, Side::own, Peer::heard, true},
               {2, Side::own, Peer::heard, false},
               {2, Side::enemy, Peer::heard, true},
               {2, Side::own, Peer::silent, true}};
  for (const auto& one : cases) {
    line = one.line;
    Unit& unit = *world.units.byNumber(one.number);
    const float before = unit.hp;
    unit.paralysedMs = 0;
    world.blasts.blast(
        {.at = unit.cell, .damage = 500, .attack = Attack::charge, .by = unit.id, .side = one.by});
    EXPECT_EQ(unit.hp < before, one.hurts) << "case " << &one - cases;
    EXPECT_GT(unit.paralysedMs, 0) << "case " << &one - cases;  // the charge stops it in any case
  }
}

TEST(Blasts, ByTheOpponentStopUnitsWithoutDamage) {
  auto setup = field::zonesSetup(true, 1, {field::TANK});
  setup.rules.peer = [] { return Peer::heard; };
  Battle battle(setup);
  World& world = BattleInternals::of(battle);
  Unit& tank = *world.units.byNumber(1);
  const float before = tank.hp;
  world.blasts.blast({.at = tank.cell, .damage = 500, .attack = Attack::charge, .side = Side::enemy});
  EXPECT_EQ(tank.hp, before);
  EXPECT_GT(tank.paralysedMs, 0);

  // The opponent's device counts the damage. Here, the unit only turns to the shooter, so that it sees the
  // shooter.
  tank.paralysedMs = 0;
  tank.viewChanged = false;
  const Unit& thrower = *world.units.byNumber(2);
  world.blasts.blast({.at = tank.cell, .damage = 500, .by = thrower.id, .side = Side::enemy});
  EXPECT_EQ(tank.hp, before);
  EXPECT_EQ(tank.turnTo, tank.facingTo(thrower.at));
}

// Salvos need their reload time, however often they are reported. A house falls only if
// a unit could have hit it.
TEST(ReportValidator, LimitsSalvosAndDestroyedHouses) {
  for (const int kind : {field::TANK, field::LAUNCHER}) {
    auto rows = field::openField(60, 60);
    rows[1][1] = 'H';
    auto setup = field::setup(rows);
    setup.rules = onlineRules();
    setup.rules.peer = [] { return Peer::heard; };
    setup.leaders[std::size_t(Side::enemy)] = Origin::peer;
    setup.army = {{field::TANK, 1, {4, 4}, Side::own, false, 1}, {kind, 1, {57, 57}, Side::enemy, false, 2}};
    Battle battle(setup);
    int salvos = 0;
    for (int frame = 0; frame < 60 * 10; ++frame) {
      battle.step(field::FRAME);
      for (int i = 0; i < 10; ++i) battle.applyReport(report::FiredAtCell{2, {6, 6}, 7});
      for (const Event& event : battle.events()) salvos += std::holds_alternative<event::FiredAtCell>(event);
    }
    const Building& house = battle.map().buildings()[0];
    battle.applyReport(report::BuildingLost{house.id});
    EXPECT_EQ(house.isDestroyed, kind == field::LAUNCHER)
        << "only the rocket launcher can hit a house at this distance";
    EXPECT_EQ(salvos > 0, kind == field::LAUNCHER);
    EXPECT_LT(salvos, 15);
  }
}

// After ten seconds without reports, a unit may be 20 cells from its last reported place. A bomber may hit
// units that are ten cells from its target, but not 15 cells.
TEST(ReportValidator, AcceptsRealDistances) {
  auto setup = field::zonesSetup(true, 1, {field::TANK, field::BOMBER, field::BOMBER});
  setup.rules.peer = [] { return Peer::heard; };
  Battle battle(setup);
  field::run(battle, 10);
  const Unit &hit = *battle.units().of(Side::own).front(), &far = *battle.units().of(Side::enemy).front();
  const core::MapPoint there{far.at.x - 640, far.at.y};
  battle.applyReport(report::UnitPlace{far.number, there, far.hp, 0, 1});
  EXPECT_LT(screenDistance(far.at, there), 1);
  for (const int away : {15, 10}) {
    battle.applyReport(report::Raid{.kind = field::BOMBER,
                                    .side = Side::enemy,
                                    .target = hit.cell + Cell{away, 0},
                                    .seed = 5u + unsigned(away)});
    battle.applyReport(report::HitPoints{hit.number, hit.type->hp / 2});
    EXPECT_EQ(hit.hp < hit.type->hp, away == 10);
  }
}

// Forged reports can't kill more than four times as fast as real fire, even from an army close to the enemy.
TEST(ReportValidator, LimitsTheNumberOfKills) {
  auto setup = field::zonesSetup(true, 1, std::vector<int>(12, field::TANK));
  setup.rules.peer = [] { return Peer::heard; };
  for (auto& unit : setup.army)  // side by side
    if (unit.side == Side::enemy) unit.cell = setup.army[std::size_t(unit.uniqueID - 13)].cell + Cell{1, 1};
  Battle fought(setup), told(setup);
  while (fought.units().count(Side::enemy) > 6) fought.step(field::FRAME);
  while (told.units().count(Side::own) > 6) {
    told.step(field::FRAME);
    for (int number = 1; number <= 12; ++number) told.applyReport(report::Died{number});
  }
  EXPECT_GT(told.time(), fought.time() / 4);
}

// An opponent who withholds the reports that end the battle can't stop the player from winning.
TEST(Referee, EndsAWonBattleWithoutTheOpponentsHelp) {
  for (const bool isHost : {true, false})
    for (const bool tellsScore : {true, false}) {
      SCOPED_TRACE(isHost);
      SCOPED_TRACE(tellsScore);
      auto setup = field::zonesSetup(isHost, 1, {field::TANK, field::TANK});
      setup.rules.peer = [] { return Peer::heard; };
      Battle battle(setup);
      // The opponent reports its own losses.
      for (const Unit& unit : battle.units())
        if (unit.side == Side::enemy) battle.applyReport(report::Died{unit.number});
      for (int frame = 0; frame < 60 * 90 && !battle.over(); ++frame) {
        battle.step(field::FRAME);
        if (tellsScore && frame % 60 == 0) battle.applyReport(report::Score{});
      }
      EXPECT_TRUE(battle.over() && battle.referee().outcome().won);
    }
}
