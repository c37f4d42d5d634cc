// Chooses the frames of a sprite sheet that show what a unit is doing.
#pragma once
#include <array>

#include "battle/unit.h"
#include "engine/drawable.h"

namespace battlefield {

// The frames of one movement in one direction. They are named like "walk-3-01" (direction 3, first frame); a
// sheet may lack some movements.
struct Strip {
  int first = 0, count = 0;  // `first` 0: the sheet has no such frames
  explicit operator bool() const { return first > 0; }
};
struct Strips {
  enum Kind { crawl, die, idle, shot1, shot2, shot3, walk, reloading, transport, KINDS };
  std::array<std::array<Strip, 16>, KINDS> at;  // direction 1 has index 0
  explicit Strips(const engine::Sheet&);
  Strip find(Kind kind, int facing) const { return at[std::size_t(kind)][std::size_t(facing - 1)]; }
};

struct Frames {
  int body = 1;
  int turret = 0, secondTurret = 0;  // 0: none
};

// Where the barrel of a gun points. Guns that roll by themselves or stand packed point backwards.
int barrelOf(const battle::Unit&);

// `ms` is a running clock for animations; for the dead it is the time since their death. `aimsAtPlane` raises
// the barrels of anti-aircraft guns. `rests`: the battle is over, so the unit stands still.
// `barrel`: the facing of a gun's barrel; 0: see barrelOf().
Frames framesOf(const battle::Unit&, const Strips&, double ms, bool aimsAtPlane = false, bool rests = false,
                int barrel = 0);

// The offset from the middle of an ellipse to its edge, in the direction of `facing`. For a circle on the
// ground, `radiusY` is half of `radiusX`.
engine::Vec onEllipse(int facing, float radiusX, float radiusY);

// The rotation of a muzzle flash, in degrees.
float flashAngle(int facing);

}
