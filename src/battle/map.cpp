/*
 * Holds the changing state of a battle's map, while the LevelMap behind it stays constant. The
 * constructor copies the marks and makes a Building or a Trench for each one in the level.
 * Searches read the marks directly or ask `regions` what is connected. Code that changes the marks
 * must call regions.forget() afterwards, as damage() and breakFence() do, or paths would follow
 * the old map.
 */
#include "battle/map.h"

#include <algorithm>

namespace battle {

BattleMap::BattleMap(std::shared_ptr<const LevelMap> level)
    : source(std::move(level)), marks(source->marks), regions(marks), houseAt(source->width, source->height) {
  houses.reserve(source->buildings.size());
  for (const auto& plan : source->buildings) {
    Building house;
    house.id = {std::uint32_t(houses.size()), 1};
    house.level = &plan;
    house.type = &plan.type;
    house.hp = plan.type.hp;
    // The house isn't in the list yet, so this is its own index plus one: the first house writes
    // 1, and 0 still means no building.
    for (auto cell : plan.base) houseAt[cell] = std::uint16_t(houses.size() + 1);
    houses.push_back(std::move(house));
  }
  for (const auto& cells : source->trenches) {
    Trench trench{{std::uint32_t(ditches.size()), 1}, {}};
    for (auto cell : cells) trench.cells.push_back({cell, {}});
    ditches.push_back(std::move(trench));
  }
  int fences = 0;
  for (const auto& object : source->objects) fences = std::max(fences, object.fence + 1);
  brokenFences.resize(std::size_t(fences));
}

std::optional<core::Cell> BattleMap::freeCell(core::Cell near, int minDepth,
                                              std::span<const core::Cell> except, Mover mover) const {
  constexpr int FARTHEST = 5;
  const auto find = [&](auto fits) -> std::optional<core::Cell> {
    // Each depth covers the whole square, not only its rim. With `minDepth` 2, the search begins
    // at near + (-2, -2) and reaches the inner cells in the same pass.
    for (int depth = minDepth; depth <= FARTHEST; ++depth)
      for (int x = -depth; x <= depth; ++x)
        for (int y = -depth; y <= depth; ++y)
          if (const core::Cell cell{near.x + x, near.y + y};
              fits(cell) && std::find(except.begin(), except.end(), cell) == except.end())
            return cell;
    return {};
  };
  const auto roomy = find([&](core::Cell cell) { return isRoomy(cell, mover); });
  return roomy ? roomy : find([&](core::Cell cell) { return passable(cell, mover); });
}

core::Grid<std::uint8_t> BattleMap::groundAround(core::Cell from, int steps, Mover mover) const {
  core::Grid<std::uint8_t> ground(width(), height());
  const auto isBridge = [&](core::Cell cell) {
    const int place = houseAt.at(cell);
    return place && houses[std::size_t(place - 1)].level->isBridge;
  };
  // The search spreads from `from` even if that cell is closed, so its open neighbours still
  // count.
  std::vector<core::Cell> rim, next{from};
  ground[from] = passable(from, mover);  // a closed start cell isn't part of the ground
  const bool isOnBridge = isBridge(from);
  // Around the end of a bridge, the ground doesn't reach across it. Around its middle, both banks belong to it.
  constexpr int MIDDLE = 2;
  int atBank = 0;  // `steps` when the nearer bank was reached
  const auto enter = [&](core::Cell at, core::Cell cell) {
    if (ground.at(cell, 1) || !passable(cell, mover) || (!isOnBridge && isBridge(cell))) return;
    if (isOnBridge && isBridge(at)) {
      // `steps` counts down. If the nearer bank is reached at 8, atBank is 8, and steps from
      // bridge cells go on at 7 and 6 but stop at 5, because 8 - 5 > 2. The farther bank belongs
      // to the ground only if it is reached by then.
      if (!atBank && !isBridge(cell)) atBank = steps;
      if (atBank - steps > MIDDLE) return;
    }
    ground[cell] = 1;
    next.push_back(cell);
  };
  for (; steps > 0 && !next.empty(); --steps) {
    rim.swap(next);
    next.clear();
    for (const core::Cell at : rim)
      for (const core::Cell side : {core::Cell{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) enter(at, at + side);
  }
  return ground;
}

// A destroyed building is still found here, because `houseAt` keeps its entries. Callers that care
// must check isDestroyed.
BuildingId BattleMap::buildingAt(core::Cell cell) const {
  const int place = houseAt.at(cell);
  return place ? houses[std::size_t(place - 1)].id : BuildingId{};
}

std::vector<core::Cell> BattleMap::landingsNear(core::Cell ship) const {
  constexpr int FARTHEST = 3;
  std::vector<core::Cell> shore;
  for (const core::Cell cell : source->landings)
    if (std::abs(cell.x - ship.x) <= FARTHEST && std::abs(cell.y - ship.y) <= FARTHEST) shore.push_back(cell);
  return shore;
}

std::vector<core::Cell> BattleMap::entrances(const Building& house) const {
  std::vector<core::Cell> ring;
  int right = house.type->width + 1, down = house.type->height + 1;
  for (int x = 0; x <= right; ++x)
    for (int y = 0; y <= down; ++y) {
      bool side = x == 0 || x == right, end = y == 0 || y == down;
      const core::Cell cell{house.level->corner.x + 1 - x, house.level->corner.y + 1 - y};
      // Corners are both side and end, and cells under the house are neither, so both drop out. A
      // house of 2 by 3 cells has up to 2 * (2 + 3) = 10 entrances.
      if (side != end && holds(cell) && !is(cell, FENCE)) ring.push_back(cell);
    }
  return ring;
}

// A soldier on the way into a house may cross its entrances even if they are CLOSED. So it is enough if the
// soldier can reach a cell beside the entrance.
std::vector<core::Cell> BattleMap::doors(const Building& house, core::Cell from) const {
  std::vector<core::Cell> doors = entrances(house);
  if (!joined(from, from, INFANTRY)) return doors;  // `from` is closed, so joined() would always be false
  std::erase_if(doors, [&](core::Cell door) {
    for (const core::Cell side : {core::Cell{0, 0}, {-1, 0}, {1, 0}, {0, -1}, {0, 1}})
      if (joined(from, door + side, INFANTRY)) return false;
    return true;
  });
  return doors;
}

// The hit points are divided into equal parts, one for each stage before the ruin.
bool BattleMap::damage(Building& house, float damage) {
  if (house.isDestroyed || house.type->stages < 2) return false;
  house.hp -= damage;
  // With 300 hit points and 4 stages, three stages stand and each part is 100. At 200 the house is
  // still at stage 1, at 150 it is at stage 2, and below 0 it reaches stage 4, the ruin.
  int standing = house.type->stages - 1, stage = 1;
  const float part = house.type->hp / float(standing);
  while (stage <= standing && house.hp < house.type->hp - float(stage) * part) ++stage;
  // The stage only grows. The hit points lost stay lost even when the result is false.
  if (stage <= house.stage) return false;
  house.stage = stage;
  house.isDestroyed = stage > standing;
  if (house.isDestroyed) {
    house.hp = 0;
    if (house.level->isBridge) {
      for (auto cell : house.level->base) marks[cell] |= CLOSED;
      regions.forget();
    }
  }
  return true;
}

TrenchCell* BattleMap::trenchCell(core::Cell cell) {
  if (!is(cell, TRENCH)) return nullptr;
  for (auto& trench : ditches)
    for (auto& place : trench.cells)
      if (place.cell == cell) return &place;
  return nullptr;
}

// This doesn't reserve the place: until the caller sets `holder`, the next call returns the same
// cell.
TrenchCell* BattleMap::freeTrenchCell(TrenchId id) {
  if (!id || id.index >= ditches.size()) return nullptr;
  auto& cells = ditches[id.index].cells;
  auto free = std::find_if(cells.begin(), cells.end(), [](const auto& place) { return !place.holder; });
  return free == cells.end() ? nullptr : &*free;
}

void BattleMap::breakFence(core::Cell cell) {
  if (!is(cell, FENCE)) return;
  marks[cell] &= std::uint8_t(~FENCE);
  regions.forget();
  // The marks don't hold the fence's number, so it is looked up among the level's objects by cell.
  for (const auto& object : source->objects)
    if (object.fence >= 0 && object.cell == cell) brokenFences[std::size_t(object.fence)] = true;
}

}
