#include <gtest/gtest.h>

#include "battle/map.h"
#include "battle/peer/report.h"
#include "tests/battle/pair.h"

using namespace battle;
using core::Cell;

TEST(Battle, AppliesReportsAboutTheOpponentsUnits) {
  auto setup = field::onlineSetup(field::level({"......", "......", "..==..", "......", ".....H"}));
  setup.army = {
      {field::TANK, 1, {1, 1}, Side::own, false, 1},      {field::RECRUIT, 1, {2, 4}, Side::enemy, false, 2},
      {field::RECRUIT, 1, {3, 5}, Side::enemy, false, 3}, {field::TRACTOR, 1, {5, 1}, Side::enemy, false, 4},
      {field::FLAK, 1, {6, 2}, Side::enemy, false, 5},    {field::TANK, 1, {6, 4}, Side::enemy, false, 6}};
  Battle battle(setup);
  auto unit = [&](int number) -> const Unit& { return *battle.units().byNumber(number); };
  float full = unit(6).hp;

  battle.applyReport(report::HitPoints{6, full / 2});
  const std::vector<Event>& told = BattleInternals::of(battle).events;
  ASSERT_FALSE(told.empty());
  EXPECT_TRUE(std::holds_alternative<event::UnitHit>(told.back())) << "the player must see the hit";
  battle.applyReport(report::HitPoints{6, full});
  battle.applyReport(report::UnitPlace{6, core::centre({5, 4}), full, 0, 5});
  EXPECT_EQ(unit(6).hp, full / 2);  // late reports don't raise the hit points
  EXPECT_EQ(unit(6).cell, (Cell{5, 4}));
  EXPECT_EQ(unit(6).hull.facing(), 5);
  battle.applyReport(report::Dug{6, true});
  EXPECT_TRUE(unit(6).dug);
  battle.applyReport(report::SetOut{6, {{4, 4}}});
  EXPECT_FALSE(unit(6).isUnderWay());
  battle.applyReport(report::Dug{6, false});
  EXPECT_TRUE(unit(6).isUnderWay()) << "the tank must follow the path that it got while it was dug in";
  battle.applyReport(report::InBuilding{2, battle.map().buildings()[0].id});
  EXPECT_EQ(battle.map().buildings()[0].garrison.size(), 1u);
  EXPECT_NE(unit(2).cell, (Cell{2, 4})) << "a soldier in a building must stand at its door";
  battle.applyReport(report::InTrench{3, battle.map().trenches()[0].id, 1});
  EXPECT_TRUE(unit(3).inTrench);
  for (const int gun : {6, 5}) {  // the report that the tractor has released unit 6 was lost
    battle.applyReport(report::Hooked{4, gun, 60});
    EXPECT_EQ(unit(gun).pulledBy, unit(4).id);
  }
  EXPECT_FALSE(unit(6).pulledBy);
  battle.applyReport(report::Joined{7, field::TANK, Side::enemy, {2, 1}});
  battle.applyReport(report::Joined{7, field::TANK, Side::enemy, {2, 1}});
  EXPECT_EQ(battle.units().count(Side::enemy), 6);
  battle.applyReport(report::Died{7});
  // Too late, because the unit is dead, although its wreck is gone.
  BattleInternals::of(battle).units.clear(unit(7).id);
  battle.applyReport(report::Joined{7, field::TANK, Side::enemy, {2, 1}});
  battle.step();
  EXPECT_EQ(battle.units().count(Side::enemy), 5);

  battle.applyReport(report::Joined{9, field::HOWITZER, Side::enemy, {1, 5}});
  battle.applyReport(report::FiredAtCell{9, {6, 5}, 1});
  EXPECT_EQ(unit(9).action, Action::shooting) << "the player must see the gun reload";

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
           report::Dug{1, true}, report::Joined{10, field::TANK, Side::own, {2, 1}},
           report::Raid{field::TANK, Side::enemy, {2, 2}}, report::Patrol{-5}})
    battle.applyReport(nonsense);
  EXPECT_EQ(battle.hash(), before);
}

TEST(Battle, KnowsWhenTheOpponentsZonesGiveUnits) {
  Battle battle(field::zonesSetup(true, {field::TANK}));
  const int camp = battle.zones().camp(Side::enemy);
  field::run(battle, 65);
  EXPECT_FALSE(battle.zones().secondsToUnit(camp)) << "the units are ready";
  battle.applyReport(report::Joined{1001, field::TANK, Side::enemy, battle.zones().zone(camp).centre});
  EXPECT_EQ(battle.zones().secondsToUnit(camp), 60);
}
