#include <gtest/gtest.h>

#include "battle/map.h"
#include "battle/posture.h"
#include "battle/vision.h"
#include "battle/world.h"
#include "tests/battle/field.h"

using namespace battle;
using core::Cell;

TEST(Vision, CoversARectangleAhead) {
  core::Grid<std::uint8_t> flat(60, 60, 255);
  BattleRules rules;
  struct Case {
    bool own;
    int facing;
    double vision;
    bool crouching;
    int front, back, side;
  };
  for (const auto& [own, facing, vision, crouching, front, back, side] :
       std::vector<Case>{{true, 1, 10, false, 10, 3, 4},  //
                         {true, 2, 10, false, 8, 3, 3},
                         {true, 4, 7, false, 4, 2, 3},  // 7 * 0.4 / 1.4 is a little over 2, so `side` is 3
                         {false, 2, 10, false, 11, 4, 3},
                         {true, 1, 8, true, 6, 2, 3},
                         {true, 1, 0, false, 0, 0, 0}}) {
    auto seen =
        visibleCells({{30, 30}, facing, vision, crouching}, own ? rules.ownSight : rules.enemySight, flat);
    auto sees = [&](int ahead, int aside) {
      Cell step = facing == 1 ? Cell{1, 0} : facing == 2 ? Cell{1, 1} : Cell{-1, 1};
      Cell across{-step.y, step.x};
      Cell cell{30 + step.x * ahead + across.x * aside, 30 + step.y * ahead + across.y * aside};
      return std::find(seen.begin(), seen.end(), cell) != seen.end();
    };
    EXPECT_TRUE(sees(front, 0) && sees(-back, 0) && sees(0, side) && sees(0, -side))
        << facing << " " << vision;
    for (const Cell beside : {Cell{31, 30}, {29, 30}, {30, 31}, {30, 29}})  // no gaps, as in a chessboard
      EXPECT_EQ(std::ranges::count(seen, beside) > 0, vision > 0)
          << facing << " " << beside.x << "-" << beside.y;
    EXPECT_FALSE(sees(front + 1, 0) || sees(-back - 1, 0) || sees(0, side + 1) || sees(0, -side - 1))
        << facing << " " << vision;
  }
}

TEST(Vision, IsShorterForLyingSoldiers) {
  Battle battle(field::setup(field::openField(40, 40), {{field::RECRUIT, 1, {20, 20}}}));
  Unit& man = *battle::BattleInternals::of(battle).units.begin();
  const auto seen = [&] {
    field::run(battle, 2.5);
    return man.view.size();
  };
  const std::size_t standing = seen();
  // Units of the level file obey the script, not the player.
  battle.give({Side::own, Controller::script, order::SetLying{{man.id}, true}});
  EXPECT_LT(seen(), standing);
  battle.give({Side::own, Controller::script, order::SetLying{{man.id}, false}});
  EXPECT_EQ(seen(), standing);
  takeCover(man);
  man.viewChanged = true;  // as if the soldier had turned
  battle::BattleInternals::of(battle).vision.refresh();
  EXPECT_LT(seen(), standing);
  field::run(battle, 5);
  EXPECT_EQ(seen(), standing);
}

TEST(Vision, IsFullInATrenchAfterCrawling) {
  auto rows = field::openField(40, 40);
  rows[22].replace(17, 2, "==");
  auto setup = field::setup(rows);
  setup.rules.winCondition = BattleRules::WinCondition::none;
  setup.army = {{field::RECRUIT, 1, {18, 20}}, {field::RECRUIT, 1, {19, 20}}};
  Battle battle(std::move(setup));
  std::vector<UnitId> men;
  for (const Unit& man : battle.units()) men.push_back(man.id);
  battle.give({.what = order::SetLying{{men[0]}, true}});
  battle.give({.what = order::EnterTrench{men, battle.map().trenches()[0].id}});
  field::run(battle, 30);
  const Unit &crawled = *battle.units().find(men[0]), &walked = *battle.units().find(men[1]);
  ASSERT_TRUE(crawled.inTrench && walked.inTrench);
  EXPECT_EQ(crawled.view.size(), walked.view.size());
}

TEST(Vision, EndsAtHighGround) {
  core::Grid<std::uint8_t> hill(20, 20, 255);
  hill[{8, 10}] = 2;
  auto seen = visibleCells({{5, 10}, 1, 10, false}, {}, hill);
  auto sees = [&](Cell cell) { return std::find(seen.begin(), seen.end(), cell) != seen.end(); };
  EXPECT_TRUE(sees({7, 10}));
  EXPECT_FALSE(sees({8, 10}) || sees({9, 10}));
  EXPECT_TRUE(sees({9, 9}));
}
