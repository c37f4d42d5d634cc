#include <gtest/gtest.h>

#include "battle/path_finder.h"
#include "battle/random.h"
#include "tests/battle/field.h"

using namespace battle;
using core::Cell;

namespace {
Path find(PathFinder& finder, Cell from, Cell to, std::uint8_t mover = ANYONE, int expansions = 1500) {
  Search search{from, to, mover};
  search.expansions = expansions;
  return finder.find(search).value_or(Path{});
}
}

TEST(PathFinder, FindsTheExpectedPaths) {
  auto map = field::level({"......",  //
                           ".####.",  //
                           ".x.f..",  //
                           "......"});
  struct Case {
    Cell from, to;
    std::uint8_t mover;
    Path way;
  };
  for (const auto& [from, to, mover, way] :
       std::vector<Case>{{{1, 1}, {2, 1}, ANYONE, {{2, 1}}},
                         {{1, 4}, {2, 3}, ANYONE, {{2, 3}}},
                         {{1, 1}, {2, 2}, ANYONE, {}},                // a wall
                         {{1, 1}, {1, 1}, ANYONE, {}},                // already there
                         {{1, 2}, {2, 1}, ANYONE, {{1, 1}, {2, 1}}},  // no corner is cut
                         {{1, 3}, {3, 3}, ANYONE, {{2, 3}, {3, 3}}},
                         {{1, 3}, {3, 3}, VEHICLE, {{2, 4}, {3, 3}}},
                         {{3, 3}, {5, 3}, INFANTRY, {{4, 4}, {5, 3}}},
                         {{3, 3}, {5, 3}, VEHICLE, {{4, 3}, {5, 3}}},
                         {{1, 1}, {9, 9}, ANYONE, {}}}) {
    PathFinder finder(map->marks);
    EXPECT_EQ(find(finder, from, to, mover), way) << from.x << "," << from.y << " to " << to.x << "," << to.y;
  }
}

TEST(PathFinder, GivesUpAtItsLimit) {
  auto map = field::level(field::openField(60, 60));
  PathFinder finder(map->marks);
  EXPECT_TRUE(find(finder, {1, 1}, {60, 60}, ANYONE, 58).empty());
  EXPECT_EQ(find(finder, {1, 1}, {60, 60}, ANYONE, 59).size(), 59u);
}

TEST(PathFinder, ReusesKnownPathsUnlessTheyAreClosed) {
  auto map = field::level({".....", "..x..", "....."});
  PathFinder finder(map->marks);
  auto first = find(finder, {1, 2}, {5, 2});
  EXPECT_EQ(first, (Path{{2, 2}, {3, 2}, {4, 2}, {5, 2}}));
  // This path is the end of a known one, so there is no search.
  EXPECT_EQ(find(finder, {2, 2}, {5, 2}, ANYONE, 0), (Path{{3, 2}, {4, 2}, {5, 2}}));
  EXPECT_EQ(find(finder, {1, 1}, {5, 2}, ANYONE, 1).size(), 5u);  // reaches the known path at once
  // A tank can't use the known path, because one of its cells is closed to tanks.
  for (Cell step : find(finder, {1, 2}, {5, 2}, VEHICLE)) EXPECT_NE(step, (Cell{3, 2}));
}

// Paths through a field of random walls consist of single steps between open cells.
TEST(PathFinder, TakesSingleStepsBetweenOpenCells) {
  battle::Random random(7);
  auto rows = field::openField(40, 40);
  for (auto& row : rows)
    for (char& cell : row)
      if (random.percent(30)) cell = '#';
  auto map = field::level(rows);
  PathFinder finder(map->marks);
  int found = 0;
  for (int count = 0; count < 2000; ++count) {
    Cell from{random.whole(1, 40), random.whole(1, 40)}, to{random.whole(1, 40), random.whole(1, 40)},
        at = from;
    if (map->marks[from] & CLOSED) continue;
    for (Cell step : find(finder, from, to)) {
      EXPECT_LE(std::max(std::abs(step.x - at.x), std::abs(step.y - at.y)), 1);
      EXPECT_FALSE(map->marks[step] & CLOSED);
      Cell besides[] = {{at.x, step.y}, {step.x, at.y}};
      for (Cell beside : besides) EXPECT_FALSE(map->marks[beside] & CLOSED);
      at = step;
    }
    found += at == to;
  }
  EXPECT_GT(found, 500);
}
