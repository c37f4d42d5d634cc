#include "battle/line_up.h"

#include "battle/facing.h"
#include "battle/path_finder.h"
#include "battle/regions.h"
#include "battle/setup.h"

namespace battle {

namespace {
constexpr int FARTHEST = 9;  // a unit is moved by at most this many cells
constexpr int YARD = 60;     // units avoid enclosed areas with fewer cells
constexpr float MAN_PLACE = core::TILE / 2;
constexpr float CREW_PLACE = 1.2f * core::TILE;  // radius of a gun with the crew around it

struct Middle {
  float x = 0, y = 0;
  int count = 0;
  void add(core::Cell cell) {
    x += core::centre(cell).x;
    y += core::centre(cell).y;
    ++count;
  }
  core::MapPoint at() const { return {x / float(count), y / float(count)}; }
};

// The radius of the circle that a unit covers, in map units.
float sizeOf(const UnitType& type) {
  float size = MAN_PLACE;
  if (!type.infantry())
    for (const core::MapPoint corner : type.outline[0]) size = std::max(size, std::hypot(corner.x, corner.y));
  if (type.deployable()) size = std::max(size, CREW_PLACE);
  return size;
}
}

int facingToEnemy(const LevelMap& level, core::Cell from) {
  if (level.start[1] && level.start[2]) {
    const auto away = [&](core::Cell cell) { return std::hypot(cell.x - from.x, cell.y - from.y); };
    const core::Cell one = *level.start[1], two = *level.start[2];
    return away(one) < away(two) ? facingTo(core::centre(one), core::centre(two))
                                 : facingTo(core::centre(two), core::centre(one));
  }
  Middle army, enemies;
  for (const core::Cell cell : level.spawn) army.add(cell);
  for (const LevelUnit& unit : level.units)
    if (unit.side == Side::enemy) enemies.add(unit.cell);
  for (const LevelBuilding& house : level.buildings)
    if (house.garrisonCount && house.garrisonSide == Side::enemy) enemies.add(house.cell);
  if (!army.count) army.add(from);
  if (!enemies.count) enemies.add({level.width / 2, level.height / 2});
  return facingTo(army.at(), enemies.at());
}

void lineUp(BattleSetup& setup) {
  const LevelMap& level = *setup.level;
  struct Place {
    core::MapPoint at;
    float size;
  };
  std::vector<Place> taken;
  const Regions regions(level.marks);
  for (PlacedUnit& unit : setup.army) {
    const UnitType* type = setup.catalogue->unit(unit.kind);
    if (!type || type->family == Family::aircraft || unit.cell == core::Cell{}) continue;
    const float size = sizeOf(*type);
    if (unit.facing) {  // a unit that already has a facing stays where it is
      taken.push_back({core::centre(unit.cell), size});
      continue;
    }
    unit.facing = facingToEnemy(level, unit.cell);
    // A unit in the spawn zone stays in it.
    const bool inZone = level.marks.at(unit.cell) & SPAWN;
    const auto isOpen = [&](core::Cell cell) {
      return level.marks.holds(cell) && !(level.marks[cell] & moverOf(*type)) &&
             (!inZone || level.marks[cell] & SPAWN);
    };
    const auto hasRoom = [&](core::Cell cell, float share) {
      const core::MapPoint at = core::centre(cell);
      return isOpen(cell) && std::none_of(taken.begin(), taken.end(), [&](const Place& other) {
               return std::hypot(other.at.x - at.x, other.at.y - at.y) < share * (other.size + size);
             });
    };
    // On online maps, one army has a facing from 1 to 8. Its search for places is turned by 180°, so that
    // neither army has an advantage.
    const bool isTurned = level.start[1] && level.start[2] && unit.facing >= 1 && unit.facing <= 8;
    std::optional<core::Cell> place;
    for (const int least : {YARD, 0})                         // small enclosed areas come last
      for (int tenths = 10; !place && tenths >= 0; --tenths)  // without enough room, units stand closer
        place = nearestCell(unit.cell, FARTHEST, isTurned, [&](core::Cell cell) {
          return regions.size(cell, moverOf(*type)) >= least && hasRoom(cell, float(tenths) / 10);
        });
    unit.cell = place.value_or(core::Cell{});  // {0, 0}: the unit doesn't take part in the battle
    if (!place) continue;
    taken.push_back({core::centre(unit.cell), size});
  }
}

}
