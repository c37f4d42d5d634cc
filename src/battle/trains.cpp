/*
 * Builds a train as a chain of separate units and can send it off. placeTrain spawns the vehicles
 * from front to back and couples each to the one before it. sendTrain works out the heading,
 * places the train, then gives a duty and a path to the first vehicle alone; the cars behind need
 * neither, because follow() in towing.cpp pulls them along.
 */
#include "battle/trains.h"

#include "battle/map.h"
#include "battle/movement.h"
#include "battle/path_queue.h"
#include "battle/towing.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {
namespace {

// When a train is placed, the distance between two cars is this share of the coupling's length.
constexpr float STANDING_GAP = 0.75f;

// The position of the car behind the one at `ahead`. `distance` is measured on the screen.
core::MapPoint behind(core::MapPoint ahead, int heading, float distance) {
  const float map = distance / 1.118034f;  // along an axis, one map unit is 1.118 screen units long
  // Heading 1 points towards greater x, so the car behind gets the smaller x. Heading 2 does the
  // same for y; 3 and 4 are their opposites.
  switch (heading) {
    case 1:
      return {ahead.x - map, ahead.y};
    case 2:
      return {ahead.x, ahead.y - map};
    case 3:
      return {ahead.x + map, ahead.y};
    default:
      return {ahead.x, ahead.y + map};
  }
}

}

UnitId placeTrain(World& world, const Train& train, core::MapPoint at, int heading) {
  UnitId first;
  Unit* ahead = nullptr;
  heading = std::clamp(heading, 1, 4);
  for (const Train::Car& car : train.cars) {
    Unit& unit = world.units.spawn({.kind = car.kind,
                                    .side = car.side,
                                    .rotation = float(heading - 1) * 90,
                                    .controller = Controller::script,
                                    .tappable = false,
                                    .at = at});
    if (ahead) {
      const float coupling = ahead->type->towingDistance + unit.type->towingDistance;
      couple(*ahead, unit, coupling);
      unit.at = behind(ahead->at, heading, coupling * STANDING_GAP);
      const core::Cell cell = core::cellAt(unit.at);
      // A car beyond the map's edge keeps the cell from its spawning, though `at` lies outside.
      if (world.map.holds(cell)) unit.cell = cell;
      // The unit was spawned at the train's front and has moved since, so its grid square must be
      // set again.
      world.units.updateSquare(unit);
    } else {
      first = unit.id;
    }
    ahead = &unit;
  }
  return first;
}

UnitId sendTrain(World& world, const Train& train) {
  int x = train.to.x - train.from.x, y = train.to.y - train.from.y;
  // The longer axis decides, and x wins a tie. From (5, 9) to (5, 2), x is 0 and y is -7, which
  // gives heading 4.
  const int heading = std::abs(x) >= std::abs(y) ? (x >= 0 ? 1 : 3) : (y >= 0 ? 2 : 4);
  UnitId id = placeTrain(world, train, core::centre(train.from), heading);
  Unit* engine = world.units.find(id);
  // A train without cars has no engine to send.
  if (!engine) return id;
  engine->duty = std::make_unique<Duty>();
  engine->duty->eventId = train.eventId;
  engine->duty->kind = train.eventKind;
  engine->duty->exit = train.to;
  engine->duty->start = engine->cell;
  const Search search{engine->cell, train.to};
  if (auto cells = world.pathQueue.finder.find(search))
    startPath(world, *engine, {.cells = std::move(*cells)});
  return id;
}

}
