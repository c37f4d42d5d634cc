/*
 * Looks at the player's units every five seconds and adds what it finds to running totals, which
 * line() prints. Vehicles are compared as outlines by sample points, soldiers by the distance
 * between their places. The totals add up over all looks, so one vehicle that stands still through
 * ten looks counts ten times.
 */
#include "overlaps.h"

#include <algorithm>
#include <cstdio>
#include <vector>

#include "battle/units.h"

namespace {
constexpr double LOOK_MS = 5000;
constexpr float SPOT = core::TILE / 3.f;  // two soldiers who are nearer to each other look like one

using Outline = std::vector<core::MapPoint>;

// Eight points around the hull. Points 0, 2, 4 and 6 are its corners.
Outline outlineOf(const battle::Unit& unit) {
  // facing() counts from 1, the outlines from 0. They are relative to the unit, so its place is
  // added.
  Outline outline = unit.type->outline[std::size_t(unit.hull.facing() - 1)];
  for (core::MapPoint& corner : outline) corner = {unit.at.x + corner.x, unit.at.y + corner.y};
  return outline;
}

// The sign of the cross product tells on which side of an edge the point lies. Inside a convex
// outline it is the same for all edges, whichever way round they run. A point on an edge gives 0
// and counts as inside.
bool holds(const Outline& outline, core::MapPoint at) {
  bool left = false, right = false;
  for (std::size_t i = 0; i < outline.size(); ++i) {
    const core::MapPoint a = outline[i], b = outline[(i + 1) % outline.size()];
    const float side = (b.x - a.x) * (at.y - a.y) - (b.y - a.y) * (at.x - a.x);
    left |= side > 0;
    right |= side < 0;
  }
  return !(left && right);
}

// The part of a hull that overlaps others, from 0 to 1.
float covered(const Outline& hull, const std::vector<Outline>& others) {
  // Tests the middles of 50 equal fields. More than a quarter thus means at least 13 points, as 13
  // / 50 is 0.26.
  constexpr int LONG = 10, WIDE = 5;
  int points = 0;
  for (int x = 0; x < LONG; ++x)
    for (int y = 0; y < WIDE; ++y) {
      const float along = (float(x) + 0.5f) / LONG, across = (float(y) + 0.5f) / WIDE;
      const core::MapPoint front = hull[0], side = hull[2], back = hull[6];
      const core::MapPoint at = front + (side - front) * across + (back - front) * along;
      points += std::any_of(others.begin(), others.end(),
                            [&](const Outline& other) { return &other != &hull && holds(other, at); });
    }
  return float(points) / (LONG * WIDE);
}
}

void Overlaps::step(const battle::Battle& battle) {
  if (battle.time() < next) return;
  next = battle.time() + LOOK_MS;
  std::vector<Outline> hulls;
  std::vector<core::MapPoint> places;
  for (const auto* unit : battle.units().of(battle::Side::own)) {
    if (!unit->alive() || unit->isInside() || unit->pulledBy) continue;
    const battle::UnitType& type = *unit->type;
    if (type.infantry())
      places.push_back(unit->at);
    else if ((type.vehicle() || type.motorised()) && !type.ship && type.outline[0].size() == 8)
      hulls.push_back(outlineOf(*unit));
  }
  for (const Outline& hull : hulls) {
    // The hull must come from this very list: covered() leaves it out by its address, and a copy
    // would overlap itself fully.
    const float part = covered(hull, hulls);
    ++vehicles;
    overlapQuarter += part > 0.25f;
    overlapHalf += part > 0.5f;
  }
  for (const core::MapPoint& man : places) {
    ++soldiers;
    // Both soldiers of a pair are counted, so two men on one spot add 2.
    sharedPlaces += std::any_of(places.begin(), places.end(), [&](const core::MapPoint& other) {
      return &other != &man && std::max(std::abs(other.x - man.x), std::abs(other.y - man.y)) < SPOT;
    });
  }
}

std::string Overlaps::line() const {
  char text[200];
  std::snprintf(text, sizeof text, "vehicles %d quarter %d half %d men %d shared %d", vehicles,
                overlapQuarter, overlapHalf, soldiers, sharedPlaces);
  return text;
}
