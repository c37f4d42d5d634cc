/*
 * Computes the roads of the base: the fixed ones, those of a new base, the path from a new
 * building to the nearest road, and the picture for each road cell. findRoute() works on the grid
 * alone, while RoadNet works on its list of roads and never looks at the grid. The roads form a
 * tree-like net, as a building's road ends on a cell of another road. destroy() and piece() both
 * find such joins by comparing `finish` with the cells of a road.
 */
#include "home/roads.h"

#include <algorithm>

#include "core/edition.h"

namespace home {

namespace {

// The first cell is `at` itself, so the result has exactly `length` cells.
std::vector<BaseCell> slope(BaseCell at, int length) {
  std::vector<BaseCell> cells;
  for (int i = 0; i < length; ++i, at = neighbour(at, Way::downRight)) cells.push_back(at);
  return cells;
}

// The picture that joins these two directions.
int pieceOfArms(std::optional<Way> a, std::optional<Way> b) {
  // A cell with only one known direction, or with both on the same side, gets the single patch.
  if (!a || !b || a == b) return 8;
  const auto arms = [&](Way x, Way y) { return (*a == x && *b == y) || (*a == y && *b == x); };
  if (arms(Way::upRight, Way::downRight)) return 1;
  if (arms(Way::upLeft, Way::downLeft)) return 2;
  if (arms(Way::downLeft, Way::downRight)) return 3;
  if (arms(Way::upLeft, Way::upRight)) return 4;
  if (arms(Way::downLeft, Way::upRight)) return 5;
  // The pair that remains is upLeft with downRight.
  return 6;
}

// Named by the one side without a road, since the other three are joined.
int junctionWithout(Way missing) {
  switch (missing) {
    case Way::upLeft:
      return 13;
    case Way::upRight:
      return 14;
    case Way::downLeft:
      return 15;
    case Way::downRight:
      break;
  }
  return 16;
}

// The additional picture where a building's road joins a fixed road. `branch`: the last cell of the
// building's road. `joined`: the cell of the fixed road beside it.
int connector(const Road& fixed, BaseCell joined, BaseCell branch) {
  // Roads 1 and 2 have one connector each for every join. On roads 3 and 6 the picture depends on
  // the joined cell and on the side from which the branch comes. Roads 4 and 5 have none, so 0 is
  // returned and RoadPiece::info() falls back to the kind.
  switch (fixed.id) {
    case 1:
      return 101;
    case 2:
      return 102;
    case 3:
      if (joined == BaseCell{20, 11}) return 103;
      if (joined == BaseCell{23, 12}) return branch.row == 12 ? 104 : 105;
      return 106;
    case 6:
      if (joined == BaseCell{17, 12}) return branch.row == 12 ? 107 : 108;
      return branch.column < joined.column ? 109 : 110;
  }
  return 0;
}

}

// The ids must stay within 1 to 6, because Road::fixed() and connector() rely on them. Unlike a
// building's road, each of these lists its start among its cells.
const std::vector<Road>& fixedRoads() {
  static const std::vector<Road> roads = {
      {1, 0, {1, 1}, {}, slope({1, 1}, 19)},      {2, 0, {1, 2}, {}, slope({1, 2}, 18)},
      {3, 0, {20, 11}, {}, slope({20, 11}, 4)},   {4, 0, {19, 11}, {}, {{19, 11}, {18, 12}}},
      {5, 0, {22, 13}, {}, {{22, 13}, {21, 13}}}, {6, 0, {17, 12}, {}, slope({17, 12}, 22)},
  };
  return roads;
}

// The ids go on from 7, after the fixed roads. The last list serves every edition without a case
// of its own.
std::vector<Road> firstRoads(int edition) {
  const Road toOilRig{8, 3, {25, 15}, BaseCell{24, 16}, {}};
  const Road toBarracks{9, 4, {23, 17}, BaseCell{25, 16}, {{24, 17}}};
  switch (edition) {
    case core::SOVIETS:
      return {{7, 1, {20, 9}, BaseCell{18, 10}, {{19, 9}}},
              toOilRig,
              toBarracks,
              {10, 5, {14, 12}, BaseCell{17, 12}, {{15, 12}, {16, 12}}}};
    case core::GERMANS:
      return {toOilRig, toBarracks, {10, 5, {24, 11}, BaseCell{23, 12}, {{25, 11}, {24, 12}}}};
  }
  return {{7, 1, {12, 12}, BaseCell{17, 10}, {{13, 12}, {14, 12}, {15, 11}, {16, 11}}},
          toOilRig,
          {9,
           4,
           {23, 7},
           BaseCell{23, 12},
           {{24, 7},
            {25, 7},
            {26, 8},
            {27, 8},
            {28, 9},
            {29, 9},
            {28, 10},
            {27, 10},
            {26, 11},
            {25, 11},
            {24, 12}}},
          {10, 5, {26, 21}, BaseCell{31, 19}, {{27, 21}, {28, 21}, {29, 20}, {30, 20}}}};
}

std::optional<Route> findRoute(const BaseGrid& grid, BaseCell entrance) {
  if (!grid.at(entrance).exists) return {};
  // -1 marks a cell that the search hasn't reached. Other labels are the number of steps from the
  // entrance.
  std::vector<int> labels(std::size_t(grid.columns()) * BaseGrid::ROWS, -1);
  const auto label = [&](BaseCell at) -> int& {
    // Columns and rows count from 1, the vector from 0.
    return labels[(at.column - 1) * BaseGrid::ROWS + at.row - 1];
  };

  label(entrance) = 0;
  std::vector<BaseCell> queue{entrance};
  for (std::size_t next = 0; next < queue.size(); ++next) {
    const BaseCell from = queue[next];
    for (Way way : WAYS) {
      const BaseCell to = neighbour(from, way);
      const GroundCell& ground = grid.at(to);
      const bool road = ground.use == Use::road;
      // `exists` must be tested before label(), which would index outside the vector for a cell
      // beyond the grid.
      if (!ground.exists || (ground.use != Use::none && !road) || label(to) >= 0) continue;
      label(to) = label(from) + 1;
      queue.push_back(to);
      // Cells are reached in order of distance, so the first road found is the nearest. The search
      // ends there and never continues along a road.
      if (!road) continue;

      // Walks back along labels that fall by 1 and stops at label 1, so neither the entrance nor
      // the road cell is in `cells`. If the road has label 3, the cells with labels 2 and 1 are
      // collected, then reversed. If the road touches the entrance, `cells` stays empty.
      Route route{{}, to};
      for (BaseCell at = to; label(at) > 1;) {
        for (Way back : WAYS) {
          const BaseCell before = neighbour(at, back);
          if (grid.at(before).exists && label(before) == label(at) - 1) {
            at = before;
            break;
          }
        }
        route.cells.push_back(at);
      }
      std::reverse(route.cells.begin(), route.cells.end());
      return route;
    }
  }
  return {};
}

RoadNet::RoadNet(std::vector<Road> roads) : list(std::move(roads)) {}

const Road* RoadNet::ofBuilding(int building) const {
  const auto found = std::ranges::find(list, building, &Road::building);
  // All fixed roads have building 0, so 0 must not find one of them.
  return found == list.end() || building == 0 ? nullptr : &*found;
}

const Road* RoadNet::at(BaseCell cell) const {
  for (const Road& road : list)
    if (std::ranges::find(road.cells, cell) != road.cells.end()) return &road;
  return nullptr;
}

RoadNet::Change RoadNet::destroy(int building) {
  const Road* found = ofBuilding(building);
  if (!found) return {};
  // A copy, because erase_if() destroys the element that `found` points to.
  const Road old = *found;
  Change change{.removed = {old.id}};
  std::erase_if(list, [&](const Road& road) { return road.id == old.id; });

  // Goes from the building towards the finish, so the join nearest to the building decides. If the
  // old road has cells A, B and C and another road ends at B, only A is freed. The other road gets
  // B, C and the old finish. Roads that end at C remain valid, as C is still a road.
  for (std::size_t i = 0; i < old.cells.size(); ++i) {
    // If another building's road ends at this cell, that road takes over the rest of the old road.
    const auto heir =
        std::ranges::find_if(list, [&](const Road& road) { return road.finish == old.cells[i]; });
    if (heir != list.end()) {
      heir->cells.insert(heir->cells.end(), old.cells.begin() + i, old.cells.end());
      heir->finish = old.finish;
      change.changed.push_back(*heir);
      break;
    }
    change.freed.push_back(old.cells[i]);
  }
  return change;
}

RoadPiece RoadNet::piece(BaseCell cell) const {
  const Road* root = at(cell);
  if (!root || root->fixed()) return {};

  // The neighbours of the first and last cell aren't in `cells`: they are `start` and `finish`.
  const std::size_t place = std::ranges::find(root->cells, cell) - root->cells.begin();
  const BaseCell before = place == 0 ? root->start : root->cells[place - 1];
  const bool last = place + 1 == root->cells.size();
  const std::optional<BaseCell> after = last ? root->finish : root->cells[place + 1];
  const std::optional<Way> in = wayTo(cell, before), out = after ? wayTo(cell, *after) : std::nullopt;
  RoadPiece piece{pieceOfArms(in, out)};

  std::optional<Way> side;
  int joining = 0;
  // Looks for roads that end on this cell. `side` is the direction to the last cell of such a
  // road, or to its start if it has no cells between.
  for (const Road& road : list) {
    if (road.finish != cell) continue;
    ++joining;
    side = wayTo(cell, road.cells.empty() ? road.start : road.cells.back());
  }
  if (joining >= 2) piece.kind = 11;
  // Three sides are taken, so the loop finds the fourth. With a road from upLeft to downRight and
  // a branch from downLeft, upRight is missing, and kind 6 becomes 14.
  if (joining == 1 && piece.kind != 8 && side && side != in && side != out)
    for (Way way : WAYS)
      if (way != in && way != out && way != side) piece.kind = junctionWithout(way);

  // Only the last cell of a road can need a connector. In the first Soviet base, road 10 ends with
  // {16, 12} beside {17, 12} of fixed road 6, which gives 107.
  if (last && root->finish) {
    const Road* met = at(*root->finish);
    if (met && met->fixed()) piece.connector = connector(*met, *root->finish, cell);
  }
  return piece;
}

std::vector<BaseCell> RoadNet::cells() const {
  std::vector<BaseCell> all;
  for (const Road& road : list) all.insert(all.end(), road.cells.begin(), road.cells.end());
  return all;
}

}
