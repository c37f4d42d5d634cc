// Directions in steps of 22.5 degrees, and the two distance measures of a battle.
#pragma once
#include <algorithm>
#include <cmath>

#include "battle/unit_type.h"
#include "core/geometry.h"

namespace battle {

// There are 16 facings, numbered from 1. Facing 1 looks along the map's x axis, facing 5 along its y axis.
// Soldiers use every second facing, trains every fourth.
constexpr int FACINGS = 16;
constexpr int wrapFacing(int facing) { return ((facing - 1) % FACINGS + FACINGS) % FACINGS + 1; }

// The facing that looks from one point to the other. Comparisons replace atan2(), because they are several
// times as fast and give the same result on every device, which online battles need.
inline int facingTo(core::MapPoint from, core::MapPoint to) {
  float x = to.x - from.x, y = to.y - from.y, across = std::abs(x), down = std::abs(y);
  // The numbers are the tangents of 11.25, 33.75, 56.25 and 78.75 degrees. `lean` is the angle to the x axis,
  // in steps of 22.5 degrees.
  int lean = (down > across * 0.19891237f) + (down > across * 0.66817864f) + (down > across * 1.49660576f) +
             (down > across * 5.02733949f);
  return wrapFacing(y >= 0 ? (x >= 0 ? 1 + lean : 9 - lean) : (x >= 0 ? 17 - lean : 9 + lean));
}
inline int soldierFacingTo(core::MapPoint from, core::MapPoint to) {
  float x = to.x - from.x, y = to.y - from.y, across = std::abs(x), down = std::abs(y);
  int lean = 2 * ((down > across * 0.41421356f) + (down > across * 2.41421356f));
  return wrapFacing(y >= 0 ? (x >= 0 ? 1 + lean : 9 - lean) : (x >= 0 ? 17 - lean : 9 + lean));
}

// The facing of a unit at the start, from its `rotation` in the level. A rotation of 45 degrees looks along
// the map's x axis, and so does 0; for trains, only 0 does. At other rotations, vehicles and guns get one
// facing less: at 90 degrees 2, not 3.
inline int startFacing(float rotation, Family family) {
  if (rotation == 0) return 1;
  rotation = std::fmod(rotation, 360.f);
  if (rotation < 0) rotation += 360;
  if (family == Family::train) return (int(std::lround(rotation / 90)) % 4) * 4 + 1;
  if (family == Family::infantry) return wrapFacing(std::max(1, int(std::lround(rotation / 45))) * 2 - 1);
  float heading = rotation - 45;
  return wrapFacing(std::max(1, int(std::lround((heading < 0 ? heading + 360 : heading) / 22.5f))));
}

// The direction of a hull or turret.
class Rotor {
 public:
  int facing() const { return int(at) + 1; }  // 1-16
  float heading() const { return float(int(at)) * 22.5f; }
  void set(int facing) { at = float(wrapFacing(facing) - 1); }

  void turnBy(int facings) { set(facing() + facings); }

  // How many facings it has to turn to look there, the shorter way: -8 to 8.
  int gapTo(int facing) const {
    int gap = wrapFacing(facing) - this->facing();
    return gap > 8 ? gap - FACINGS : gap < -8 ? gap + FACINGS : gap;
  }
  // Turns by at most `step` facings. True if no turn was needed.
  bool turn(int facing, float step) {
    int gap = gapTo(facing);
    if (gap == 0) {
      at = float(int(at));
      return true;
    }
    if (step >= float(std::abs(gap))) {
      set(facing);
      return false;
    }
    at += gap > 0 ? step : -step;
    if (at < 0) at += FACINGS;
    if (at >= FACINGS) at -= FACINGS;
    if (!(at >= 0 && at < FACINGS)) at = 0;
    return false;
  }

 private:
  float at = 0;  // 0 <= at < 16
};

// Distance as seen on the screen, where the map is turned and flattened. It counts for walking, crushing,
// mines and barrages.
inline float screenDistance(core::MapPoint a, core::MapPoint b) {
  float x = (a.x - b.x) - (a.y - b.y), y = ((a.x - b.x) + (a.y - b.y)) / 2;
  return std::sqrt(x * x + y * y);
}
// Distance on the map, times √2. It counts for healing, towing and direct fire (but see
// BattleRules::fireByScreenDistance).
inline float groundDistance(core::MapPoint a, core::MapPoint b) {
  float x = a.x - b.x, y = a.y - b.y;
  return std::sqrt(2 * (x * x + y * y));
}
constexpr float GROUND_PER_CELL = 45.25f;  // groundDistance() between two neighbouring cells, rounded
constexpr float GROUND_PER_SCREEN = 2;     // a groundDistance() is at most twice the screenDistance()

}
