#include "battle/projectiles.h"

#include "battle/barrage.h"
#include "battle/blast.h"
#include "battle/facing.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {
namespace {
constexpr float BOMB_MS = 1200;  // from the plane to the ground
}

void Projectiles::launch(Projectile shot) {
  const MunitionData data = munition(shot.munition);
  shot.waitMs += data.delayMs;
  shot.flightMs =
      data.speed > 0 ? std::max(1.f, screenDistance(shot.from, shot.to) / data.speed * 1000) : BOMB_MS;
  if (shot.waitMs <= 0) startFlight(shot);
  flying.push_back(shot);
}

void Projectiles::startFlight(Projectile& shot) {
  const Unit* by = world.units.find(shot.by);
  world.tell(event::Shot{.by = shot.by,
                         .munition = shot.munition,
                         .from = shot.from,
                         .to = shot.to,
                         .flightMs = shot.flightMs,
                         .building = by ? by->building : BuildingId{}});
}

void Projectiles::step(double ms) {
  // A burst may set off mines or kill units, but it never launches a projectile. So references into the list
  // stay valid.
  std::size_t kept = 0;
  for (std::size_t i = 0; i < flying.size(); ++i) {
    Projectile& shot = flying[i];
    if (shot.waitMs > 0) {
      shot.waitMs -= float(ms);
      // A charge that hasn't left the hand is lost with the soldier.
      if (shot.munition == Munition::charge && !world.units.alive(shot.by)) continue;
      if (shot.waitMs <= 0) startFlight(shot);
    } else {
      shot.flownMs += float(ms);
    }
    if (shot.flownMs < shot.flightMs) {
      flying[kept++] = shot;
      continue;
    }
    const MunitionData data = munition(shot.munition);
    Blast blast{.at = shot.cell,
                .damage = shot.damage,
                .munition = shot.munition,
                .attack = data.attack,
                .by = shot.by,
                .side = shot.side};
    if (data.radius > 0) blast.radius = data.radius;
    if (shot.munition == Munition::barrageShell) blast.radius = world.rules.barrageRadius;
    world.blasts.blast(blast);
    if (shot.munition == Munition::barrageShell && world.rules.hasCounterBatteryFire)
      fireBackAt(world, shot.by);
  }
  flying.resize(kept);
}

}
