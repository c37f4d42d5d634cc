#include <gtest/gtest.h>
#include <map>

#include "battle/map.h"
#include "battle/peer/report.h"
#include "battle/peer/reporter.h"
#include "field.h"

using namespace battle;
using core::Cell;

TEST(Peer, reportsPutUnitsWhereTheOtherDeviceHasThem) {
  auto setup = field::setup({"......", "......", "..==..", "......", ".....H"});
  setup.rules = onlineRules();
  setup.army = {
      {field::TANK, 1, {1, 1}, Side::own, false, 1},      {field::RECRUIT, 1, {2, 4}, Side::enemy, false, 2},
      {field::RECRUIT, 1, {3, 5}, Side::enemy, false, 3}, {field::TOW, 1, {5, 1}, Side::enemy, false, 4},
      {field::FLAK, 1, {6, 2}, Side::enemy, false, 5},    {field::TANK, 1, {6, 4}, Side::enemy, false, 6}};
  Battle battle(setup);
  auto& units = const_cast<Units&>(battle.units());
  auto unit = [&](int number) -> const Unit& { return *units.byNumber(number); };
  float full = unit(6).hp;

  battle.accept(report::HitPoints{6, full / 2});
  battle.accept(report::HitPoints{6, full});
  EXPECT_EQ(unit(6).hp, full / 2);  // nobody is healed by a late report
  battle.accept(report::Stands{6, core::centre({5, 4}), full, 0, 5});
  EXPECT_EQ(unit(6).cell, (Cell{5, 4}));
  EXPECT_EQ(unit(6).hull.facing(), 5);
  battle.accept(report::Dug{6, true});
  EXPECT_TRUE(unit(6).dug);
  battle.accept(report::InBuilding{2, battle.map().buildings()[0].id});
  EXPECT_EQ(battle.map().buildings()[0].garrison.size(), 1u);
  battle.accept(report::InTrench{3, battle.map().trenches()[0].id, 1});
  EXPECT_TRUE(unit(3).inTrench);
  battle.accept(report::Hooked{4, 5, 60});
  EXPECT_EQ(unit(5).tow, unit(4).id);
  battle.accept(report::Joined{7, field::TANK, Side::enemy, {2, 1}});
  battle.accept(report::Joined{7, field::TANK, Side::enemy, {2, 1}});
  EXPECT_EQ(battle.units().count(Side::enemy), 6);
  battle.accept(report::Died{7});
  battle.step(field::FRAME);
  EXPECT_EQ(battle.units().count(Side::enemy), 5);

  // What makes no sense changes nothing.
  auto before = battle.hash();
  for (const Report& nonsense : std::vector<Report>{
           report::Joined{8, 999, Side::enemy, {2, 1}}, report::Joined{8, field::TANK, Side::enemy, {99, 1}},
           report::SetOut{77, {{1, 1}}}, report::Stands{6, {1e9f, -1e9f}, 0, 3},
           report::InBuilding{1, {99, 1}}, report::InTrench{1, {99, 1}, 7}, report::Aboard{1, 1},
           report::Landed{55}, report::Hooked{1, 1}, report::FiredAtCell{1, {2, 2}, 1},
           report::Raid{field::TANK, Side::enemy, {2, 2}}, report::Patrol{-5}})
    battle.accept(nonsense);
  EXPECT_EQ(battle.hash(), before);
}

// One device carries out orders, the other only hears of what comes of them.
TEST(Peer, whatOneDeviceReportsHappensOnTheOther) {
  auto setup =
      field::setup({"..........", "..........", "..==......", "..........", ".....H....", ".........."});
  setup.rules = onlineRules();
  for (auto [kind, cell] : {std::pair<int, Cell>{field::TANK, {1, 1}},
                            {field::RECRUIT, {2, 5}},
                            {field::RECRUIT, {3, 6}},
                            {field::TOW, {8, 1}},
                            {field::FLAK, {10, 3}},
                            {field::LAUNCHER, {10, 6}}})
    setup.army.push_back({kind, 1, cell, Side::own, false, int(setup.army.size()) + 1});
  setup.army.push_back({field::MINER, 1, {1, 6}, Side::enemy, false, 7});
  Battle here(setup), there(setup);
  Reporter reporter(here);
  auto id = [&](int number) { return const_cast<Units&>(here.units()).byNumber(number)->id; };
  auto unit = [&](int number) -> const Unit& { return *const_cast<Units&>(there.units()).byNumber(number); };
  here.give({.what = order::DigIn{{id(1)}, true}});
  here.give({.what = order::EnterBuilding{{id(2)}, here.map().buildings()[0].id}});
  here.give({.what = order::EnterTrench{{id(3)}, here.map().trenches()[0].id}});
  here.give({.what = order::Hook{id(4), id(5)}});
  std::map<std::size_t, int> told;
  for (int frame = 0; frame < 60 * 12; ++frame) {
    here.step(field::FRAME);
    for (const Report& report : reporter.step()) {
      ++told[report.index()];
      there.accept(report);
    }
  }
  EXPECT_TRUE(unit(1).dug);
  EXPECT_TRUE(unit(2).building);
  EXPECT_TRUE(unit(3).inTrench);
  EXPECT_EQ(unit(4).load, unit(5).id);
  EXPECT_LT(unit(7).hp, unit(7).type->hp) << "it was shot at here";
  EXPECT_EQ(told[Report(report::Dug{}).index()], 1) << "told once";
}
