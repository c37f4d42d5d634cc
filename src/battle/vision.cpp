/*
 * Works out which cells the sides see and marks them with 1 in a grid per side. refresh() only
 * notes that something has changed; step() waits for the period to pass and then calls rebuild(),
 * which resets the fogged grids and marks them anew from units, garrisoned houses and scout
 * planes. A unit's cells come from visibleCells() and are stored in the unit, so they are computed
 * again only if its viewChanged is set. Listeners learn of the result through FogChanged.
 */
#include "battle/vision.h"

#include <cmath>
#include <utility>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {

namespace {
constexpr double SIGHT_BEHIND = 0.3, SIGHT_ASIDE = 0.4;
constexpr double LYING_SIGHT = 0.75;  // how far a soldier sees who lies down, as a share
constexpr int SCOUT_SIGHT = 8;        // of a plane: cells to each side
constexpr int FIRING_GUN = 3;  // a long-range gun that fires reveals the cells around it, up to this distance

// Steps to the next cell along and across the line of sight. If this line is diagonal, these steps reach only
// half of the cells, like the white squares of a chessboard. `filler`: the step from there to a black square.
struct Facing {
  core::Cell ahead, across, filler;
};
constexpr Facing FACING[8] = {{{1, 0}, {0, -1}, {0, 0}},  {{1, 1}, {1, -1}, {1, 0}},
                              {{0, 1}, {1, 0}, {0, 0}},   {{-1, 1}, {1, 1}, {0, 1}},
                              {{-1, 0}, {0, 1}, {0, 0}},  {{-1, -1}, {-1, 1}, {-1, 0}},
                              {{0, -1}, {-1, 0}, {0, 0}}, {{1, -1}, {-1, -1}, {0, -1}}};

void addSquare(core::Grid<std::uint8_t>& field, core::Cell around, int reach) {
  for (int y = std::max(1, around.y - reach); y <= std::min(field.height(), around.y + reach); ++y)
    for (int x = std::max(1, around.x - reach); x <= std::min(field.width(), around.x + reach); ++x)
      field[{x, y}] = 1;
}
}

std::vector<core::Cell> visibleCells(const Viewpoint& look, const BattleRules::Sight& sight,
                                     const core::Grid<std::uint8_t>& limit) {
  std::vector<core::Cell> seen;
  const int facing = look.facing >= 1 && look.facing <= 8 ? look.facing : 1;
  const auto& [ahead, across, filler] = FACING[facing - 1];
  const bool diagonal = facing % 2 == 0;
  auto divide = !diagonal ? BattleRules::Diagonal{1, 1} : facing % 4 == 2 ? sight.upOrDown : sight.sideways;
  const double less = look.isLying ? LYING_SIGHT : 1;
  // With a vision of 10, a straight facing and a standing soldier, this gives 10 cells ahead, 3
  // behind and 4 to each side; lying down, 8, 3 and 3.
  const int front = int(std::ceil(look.vision / divide.along * less));
  const int back = int(std::ceil(look.vision * SIGHT_BEHIND / divide.along * less));
  const int side = int(std::ceil(look.vision * SIGHT_ASIDE / divide.across * less));
  // Step 0 belongs to both directions, hence the + 2. Its cells can appear twice in the result, so
  // callers may mark the cells but not count them.
  seen.reserve(std::size_t((2 * side + 1) * (front + back + 2) * (diagonal ? 2 : 1)));
  for (const int forward : {1, -1})
    for (int row = 0; row <= 2 * side; ++row)
      for (int step = 0; step <= (forward > 0 ? front : back); ++step) {
        const core::Cell cell{look.from.x + across.x * (row - side) + ahead.x * step * forward,
                              look.from.y + across.y * (row - side) + ahead.y * step * forward};
        // Cells off the map are skipped without ending the row, because a diagonal row can start
        // outside and enter the map further on.
        if (limit.holds(cell)) {
          // The limit is compared with the distance in steps, not with a height: a cell with limit
          // 3 is seen from up to 3 steps away, and at step 4 it ends the row.
          if (limit[cell] < step) break;  // high ground hides the rest of this row
          seen.push_back(cell);
        }
        if (diagonal && row != 2 * side && step != front && limit.holds(cell + filler))
          seen.push_back(cell + filler);
      }
  return seen;
}

Vision::Vision(World& world) : world(world) {
  for (auto& field : fields) field = core::Grid<std::uint8_t>(world.map.width(), world.map.height());
  if (!world.rules.fog) fields[int(Side::own)].fill(1);
}

bool Vision::shows(Side viewer, const Unit& unit) const {
  return unit.side == viewer || sees(viewer, unit.cell) || unit.seenMs > 0 || unit.gunSeenMs > 0;
}

void Vision::refresh(Unit& unit) {
  unit.viewChanged = true;
  refresh();
}

void Vision::step(double ms) {
  const double period = world.rules.fog ? world.rules.visionPeriodMs : world.rules.visionPeriodWithoutFogMs;
  // The timer goes on growing while nothing is wanted, so a request after a quiet time is served
  // at the next step, while one soon after a rebuild has to wait.
  if (timer >= period && (wanted || !world.rules.fog)) {
    wanted = false;
    timer = 0;
    rebuild();
  } else {
    timer += ms;
  }
}

void Vision::rebuild() {
  ++passes;
  auto &own = fields[int(Side::own)], &enemy = fields[int(Side::enemy)];
  const auto& rules = world.rules;
  if (rules.fog) own.fill(0);
  enemy.fill(!rules.enemyFog);

  for (Unit& unit : world.units) {
    const bool mine = unit.side == Side::own;
    // This comes before the flag is reset below, so a passenger keeps its flag, and its cells are
    // computed once it has left the carrier.
    if (unit.carriedBy) continue;
    if (mine && rules.firingGunsSeenByEnemy && unit.gunSeenMs > 0) addSquare(enemy, unit.cell, FIRING_GUN);
    if (!mine && rules.fog && rules.firingGunsSeenByPlayer && unit.gunSeenMs > 0)
      addSquare(own, unit.cell, FIRING_GUN);
    const bool isNew = std::exchange(unit.viewChanged, false);
    if (mine && (!rules.fog || unit.building)) continue;
    if (isNew) {
      // Halves the 16 facings of the hull: 1 and 2 become 1, 15 and 16 become 8.
      unit.view =
          visibleCells({unit.cell, (unit.hull.facing() + 1) / 2, unit.type->vision, mine && unit.lying},
                       mine ? rules.ownSight : rules.enemySight, world.map.level().sightLimit);
    }
    auto& field = mine ? own : enemy;
    for (auto cell : unit.view) field[cell] = 1;
  }

  if (rules.fog) {
    for (const auto& house : world.map.buildings()) {
      if (house.garrison.empty()) continue;
      auto first = world.units.alive(house.garrison.front());
      if (!first || first->side != Side::own) continue;
      float best = 0;
      for (auto id : house.garrison)
        if (auto unit = world.units.alive(id)) best = std::max(best, unit->type->vision);
      // Without a fixed reach, the soldier with the best vision counts for the whole house,
      // rounded down: a vision of 7 and a houseSight of 0.5 give 3 cells.
      const int reach = house.level->isTower    ? rules.towerSightCells
                        : rules.houseSightCells ? rules.houseSightCells
                                                : int(best * rules.houseSight);
      for (auto cell : house.level->base) addSquare(own, cell, reach);
    }
    for (const auto& plane : world.air.planes())
      if (plane.scout && plane.side == Side::own) addSquare(own, core::cellAt(plane.at), SCOUT_SIGHT);
    world.tell(event::FogChanged{Side::own});
  }
  world.tell(event::FogChanged{Side::enemy});
}

}
