#include <gtest/gtest.h>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/peer/report.h"
#include "tests/battle/pair.h"

using namespace battle;
using core::Cell;

// Forged reports must not do more than the army could do from its place.
TEST(ReportValidator, RefusesImpossibleReports) {
  for (const bool isHost : {true, false}) {
    auto setup = field::zonesSetup(isHost, std::vector<int>(12, field::TANK));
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
  auto setup = field::zonesSetup(true, {field::TANK, PLANE, PLANE, PLANE, PLANE, PLANE, PLANE, PLANE, PLANE});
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
  auto setup = field::zonesSetup(true, {field::TANK, field::TANK});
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
  auto setup = field::zonesSetup(true, {field::TANK});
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
  auto setup = field::zonesSetup(true, {field::TANK});
  setup.army[0].kind = field::TRACTOR;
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

TEST(ReportValidator, LimitsTheNumberOfMines) {
  auto setup = field::zonesSetup(true, {field::MINER});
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

// Salvos need their reload time, however often they are reported. A house falls only if a unit could have hit
// it.
TEST(ReportValidator, LimitsSalvosAndDestroyedHouses) {
  for (const int kind : {field::TANK, field::LAUNCHER}) {
    auto rows = field::openField(60, 60);
    rows[1][1] = 'H';
    auto setup = field::onlineSetup(field::level(rows));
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
  auto setup = field::zonesSetup(true, {field::TANK, field::BOMBER, field::BOMBER});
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
  auto setup = field::zonesSetup(true, std::vector<int>(12, field::TANK));
  for (auto& unit : setup.army)  // side by side
    if (unit.side == Side::enemy) unit.cell = setup.army[std::size_t(unit.number - 13)].cell + Cell{1, 1};
  Battle fought(setup), told(setup);
  while (fought.units().count(Side::enemy) > 6) fought.step(field::FRAME);
  while (told.units().count(Side::own) > 6) {
    told.step(field::FRAME);
    for (int number = 1; number <= 12; ++number) told.applyReport(report::Died{number});
  }
  EXPECT_GT(told.time(), fought.time() / 4);
}
