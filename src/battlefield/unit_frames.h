#pragma once
#include <array>

#include "battle/unit.h"
#include "engine/drawable.h"

namespace battlefield {

// Where the moving pictures of soldiers and guns lie in a unit's sheet. Frames are named "walk-3-01"
// (direction 3, first step); a sheet may lack some.
struct Strip {
  int first = 0, count = 0;  // first 0: there is none
  explicit operator bool() const { return first > 0; }
};
struct Strips {
  enum Kind { crawl, die, idle, shot1, shot2, shot3, walk, reloading, transport, KINDS };
  std::array<std::array<Strip, 16>, KINDS> at;  // by direction, from 0
  explicit Strips(const engine::Sheet&);
  Strip find(Kind kind, int facing) const { return at[std::size_t(kind)][std::size_t(facing - 1)]; }
};

// The pictures that a unit shows now.
struct Frames {
  int body = 1;
  int turret = 0, secondTurret = 0;  // 0: none
};

// `ms` runs on and moves what is animated; for the dead it is the time since their death. `aimsAtPlane`
// raises the barrels of an anti-aircraft gun. `rests`: the battle is decided, whatever it was doing.
Frames framesOf(const battle::Unit&, const Strips&, double ms, bool aimsAtPlane = false, bool rests = false);

// A point around the middle of a unit in the direction of a facing, as the slanted picture has it.
engine::Vec onEllipse(int facing, float width, float height);

// The turn of a muzzle flash on the screen, for a facing of 16.
float flashAngle(int facing);

}
