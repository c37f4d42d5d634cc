/*
 * Tests the geometry of the base: its cells and fence, the places where buildings fit, and the
 * roads between them. The helpers assemble a grid or a road network from the real starting roads,
 * and the tests compare routes, road pieces and the effects of removal with known results. Each
 * test makes its own grid or network.
 */
#include <gtest/gtest.h>

#include "home/roads.h"

using namespace home;

namespace {

struct Placed {
  BaseCell top;
  int w, h;
};

// Marks the fence, the roads and then the buildings on a new grid. Road cells also carry the info
// of the piece that the network chose for them, so the network must be complete before this call.
BaseGrid ground(const RoadNet& net, const std::vector<Placed>& buildings, int size = 1) {
  BaseGrid grid(size);
  for (BaseCell cell : fence(size)) grid.mark(cell, 1, 1, Use::fence);
  for (BaseCell cell : net.cells()) grid.mark(cell, 1, 1, Use::road, net.piece(cell).info());
  for (const Placed& b : buildings) grid.mark(b.top, b.w, b.h, Use::building, 1);
  return grid;
}

RoadNet netOf(int edition) {
  std::vector<Road> roads = fixedRoads();
  for (const Road& road : firstRoads(edition)) roads.push_back(road);
  return RoadNet(roads);
}

}

TEST(Lattice, FindsNeighboursAndCentres) {
  EXPECT_EQ(neighbour({2, 5}, Way::upLeft), (BaseCell{1, 4}));
  EXPECT_EQ(neighbour({1, 5}, Way::downRight), (BaseCell{2, 6}));
  // Columns are shifted against each other by half a cell, so the row of a neighbour depends on
  // whether the column is odd or even. One cell of each sort is therefore tested.
  for (BaseCell cell : {BaseCell{7, 7}, BaseCell{8, 7}})
    for (Way way : WAYS) {
      const BaseCell next = neighbour(cell, way);
      // 3 minus a way is the opposite way. This holds only while opposite values of Way add up to
      // 3.
      EXPECT_EQ(neighbour(next, Way(3 - int(way))), cell);
      EXPECT_EQ(std::abs(centre(next).x - centre(cell).x), 32);
      EXPECT_EQ(std::abs(centre(next).y - centre(cell).y), 16);
    }
  EXPECT_EQ(centre({39, 3}).x, 1376);
  EXPECT_EQ(centre({39, 3}).y, 102);
  EXPECT_EQ(parseCell("19-5"), (BaseCell{19, 5}));
  for (const char* bad : {"", "19", "19-", "-5x", "a-b", "1-2-3"}) EXPECT_FALSE(parseCell(bad)) << bad;
}

TEST(Lattice, GrowsItsFenceWithTheBase) {
  // Index 0 is a filler, so that a size can be used directly as the index: size 3 expects 151
  // cells.
  const int sections[] = {0, 109, 129, 151, 171};
  for (int size = 1; size <= 4; ++size) EXPECT_EQ(int(fence(size).size()), sections[size]);
}

TEST(BaseGrid, ExtendsAndFindsFreePlaces) {
  BaseGrid grid(1);
  for (int columns : {38, 49, 60, 70, 80}) {
    EXPECT_EQ(grid.columns(), columns);
    grid.extend();
  }
  grid = BaseGrid(2);
  // Size 2 has 49 columns, yet column 40 has no cell in row 3: the base doesn't fill the rectangle
  // of its grid.
  EXPECT_TRUE(grid.at({39, 3}).exists);
  EXPECT_FALSE(grid.at({40, 3}).exists);

  EXPECT_TRUE(grid.fits({20, 10}, 4, 4));
  EXPECT_FALSE(grid.fits({10, 1}, 1, 1))
      << "a place at the edge has no room for the free cells around a building";
  grid.mark({20, 10}, 1, 1, Use::road);
  EXPECT_TRUE(grid.fits(neighbour({20, 10}, Way::downLeft), 1, 1)) << "a building may stand beside a road";
  EXPECT_FALSE(grid.fits({20, 10}, 1, 1)) << "a building must not stand on a road";
  for (const Use taken : {Use::building, Use::fence}) {
    grid.mark({20, 10}, 1, 1, taken);
    EXPECT_FALSE(grid.fits(neighbour({20, 10}, Way::downLeft), 1, 1))
        << "a building must not stand beside the fence or another building";
  }
  // The fence from the last round still occupies the cell, and the cells beside it are barred too.
  // A limit of 1 thus finds nothing, while 2 reaches a free place.
  EXPECT_FALSE(grid.nearestFit({20, 10}, 1, 1, 1));
  EXPECT_TRUE(grid.nearestFit({20, 10}, 1, 1, 2));
  grid.free({20, 10}, 1, 1);
  EXPECT_TRUE(grid.fits({20, 10}, 1, 1));
}

TEST(RoadNet, FindsTheFirstRoadsOfEachEdition) {
  for (int edition : {1, 2, 3}) {
    // The edition is the index, so the entry for 0 stays empty. The buildings must stand on the
    // grid because routes have to lead around them.
    const std::vector<std::vector<Placed>> buildings = {
        {},
        {{{19, 5}, 4, 9}, {{30, 3}, 6, 5}, {{27, 11}, 6, 9}, {{16, 14}, 5, 12}, {{12, 10}, 3, 4}},
        {{{14, 4}, 4, 7}, {{30, 3}, 6, 5}, {{27, 11}, 6, 9}, {{16, 14}, 5, 12}, {{23, 7}, 5, 5}},
        {{{11, 8}, 8, 5}, {{30, 3}, 6, 5}, {{27, 11}, 6, 9}, {{16, 4}, 5, 12}, {{25, 17}, 5, 5}}};
    for (const Road& expected : firstRoads(edition)) {
      const BaseGrid grid = ground(RoadNet(fixedRoads()), buildings[edition]);
      const std::optional<Route> route = findRoute(grid, expected.start);
      ASSERT_TRUE(route) << edition << " road " << expected.id;
      // Only the lengths are compared, so a different route with the same number of cells passes
      // as well.
      EXPECT_EQ(route->cells.size(), expected.cells.size()) << edition << " road " << expected.id;
    }
  }
}

TEST(RoadNet, ChoosesPiecesThatJoin) {
  const RoadNet net = netOf(1);
  EXPECT_EQ(net.piece({15, 12}), (RoadPiece{4, 0}));
  EXPECT_EQ(net.piece({16, 12}), (RoadPiece{3, 107}));
  EXPECT_EQ(net.piece({19, 9}), (RoadPiece{5, 101}));
  EXPECT_EQ(net.piece({1, 1}), RoadPiece{});
}

TEST(RoadNet, UpdatesJunctionsWhenRoadsAreRemoved) {
  // A straight road going down-right. One road joins it from below, another one from above.
  const BaseCell a{10, 6}, b = neighbour(a, Way::downRight), c = neighbour(b, Way::downRight);
  // The start and finish of a road aren't among its own cells. `below` ends on b, which belongs to
  // `main`, and `above` has no cells at all, as its start already touches b. `destroy` takes the
  // second number of a road, here 1 to 3, not its id.
  const Road main{11, 1, neighbour(a, Way::upLeft), neighbour(c, Way::downRight), {a, b, c}};
  const Road below{
      12, 2, neighbour(neighbour(b, Way::downLeft), Way::downLeft), b, {neighbour(b, Way::downLeft)}};
  const Road above{13, 3, neighbour(b, Way::upRight), b, {}};
  EXPECT_EQ(RoadNet({main}).piece(b).kind, 6);
  EXPECT_EQ(RoadNet({main, below}).piece(b).kind, 14);
  EXPECT_EQ(RoadNet({main, below, above}).piece(b).kind, 11);

  RoadNet net({main, below, above});
  EXPECT_EQ(net.destroy(3).freed.size(), 0u);
  EXPECT_EQ(net.piece(b).kind, 14);

  const RoadNet::Change change = net.destroy(1);  // b and c now belong to the road `below`
  // `below` used to end on b and reach the finish of `main` through it. It therefore takes over b
  // and c together with that finish, and only a, which no other road needs, becomes free.
  EXPECT_EQ(change.freed, std::vector<BaseCell>{a});
  ASSERT_EQ(change.changed.size(), 1u);
  EXPECT_EQ(change.changed[0].finish, main.finish);
  EXPECT_EQ(change.changed[0].cells, (std::vector<BaseCell>{neighbour(b, Way::downLeft), b, c}));
  EXPECT_EQ(net.piece(b).kind, 3) << "the junction must become a plain bend";
  EXPECT_TRUE(net.destroy(1).removed.empty());
}
