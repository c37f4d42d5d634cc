// Projectiles in flight. They land even if their shooters are gone.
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
  float waitMs = 0;  // until it starts to fly
  float flownMs = 0, flightMs = 1;
  float damage = 0;
  UnitId by;
  Side side = Side::none;
};

class Projectiles {
 public:
  explicit Projectiles(World& world) : world(world) {}
  void launch(Projectile);  // event::Shot is sent when the projectile starts to fly, which may be later
  void step(double ms);
  const std::vector<Projectile>& all() const { return flying; }

 private:
  void startFlight(Projectile&);
  World& world;
  std::vector<Projectile> flying;
};

}
