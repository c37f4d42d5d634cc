// A projectile on its way to a cell. It lands even if its shooter is gone. A view can compute its place at
// any time: from + (to - from) * part(), raised by arcHeight(munition, distance on the screen, part()).
#pragma once
#include <vector>

#include "battle/ids.h"
#include "battle/munitions.h"
#include "core/geometry.h"

namespace battle {
struct World;

struct Projectile {
  Munition munition = Munition::none;
  core::MapPoint from, to;
  core::Cell cell;   // where it bursts
  float waitMs = 0;  // still in the barrel or hand
  float flownMs = 0, flightMs = 1;
  float damage = 0;
  UnitId by;
  Side side = Side::none;  // who fired it
  float part() const { return flownMs < flightMs ? flownMs / flightMs : 1; }
};

class Projectiles {
 public:
  explicit Projectiles(World& world) : world(world) {}
  void launch(Projectile);  // the munition sets its times; event::Shot is sent when it leaves
  void step(float ms);
  const std::vector<Projectile>& all() const { return flying; }

 private:
  void leave(Projectile&);
  World& world;
  std::vector<Projectile> flying;
};

}
