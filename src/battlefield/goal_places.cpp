#include "battlefield/goal_places.h"

#include <algorithm>
#include <cmath>

#include "battle/map.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"

namespace battlefield {

using battle::Side, battle::Unit;
using core::GoalKind;

namespace {
constexpr std::size_t FEW = 5;  // while there are more, whoever goes on meets some of them
constexpr float TOGETHER = 6;   // cells; one sign is enough for them

float away(core::Cell a, core::Cell b) { return std::hypot(float(a.x - b.x), float(a.y - b.y)); }

struct Rest {
  std::vector<const Unit*> enemies;  // who have to fall
  std::vector<core::Cell> places;    // where they are
  bool isLast = false;               // the others have fallen
};

Rest rest(const battle::Battle& battle) {
  const battle::Goal& goal = battle.setup().mission.primary;
  const bool isKind = goal.kind == GoalKind::destroyKind;
  const bool isAnywhere = isKind || goal.kind == GoalKind::destroyAll;
  Rest rest;
  if (!isAnywhere && !goal.zone) return rest;
  for (const Unit* unit : battle.units().of(Side::enemy))
    if (unit->alive() && (isKind       ? unit->type->id == goal.unitId
                          : isAnywhere ? true
                                       : battle.map().zoneOf(unit->cell) == goal.zone))
      rest.enemies.push_back(unit);
  if (isAnywhere) {
    rest.isLast = rest.enemies.size() <= FEW;
    if (!rest.isLast) return rest;
    for (const Unit* unit : rest.enemies)
      if (std::ranges::none_of(rest.places,
                               [&](core::Cell place) { return away(place, unit->cell) <= TOGETHER; }))
        rest.places.push_back(unit->cell);
    return rest;
  }
  const auto middles = battle.map().level().middlesOf(goal.zone);
  for (const core::Cell middle : middles) {
    const auto isHere = [&](const Unit* unit) {
      return std::ranges::all_of(
          middles, [&](core::Cell other) { return away(unit->cell, middle) <= away(unit->cell, other); });
    };
    if (goal.kind == GoalKind::holdZone || std::ranges::any_of(rest.enemies, isHere))
      rest.places.push_back(middle);
  }
  rest.isLast = rest.places.size() < middles.size();
  return rest;
}
}

std::vector<core::MapPoint> goalPlaces(const battle::Battle& battle) {
  std::vector<core::MapPoint> points;
  for (const core::Cell place : rest(battle).places) points.push_back(core::centre(place));
  return points;
}

bool isSearching(const battle::Battle& battle) {
  const Rest rest = battlefield::rest(battle);
  return rest.isLast && !rest.enemies.empty() && std::ranges::none_of(rest.enemies, [&](const Unit* unit) {
           return battle.vision().shows(Side::own, *unit);
         });
}

}
