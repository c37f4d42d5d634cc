// How the projectiles of each kind of ammunition fly.
#pragma once
#include <cstdint>

#include "battle/constants.h"
#include "core/unit_abilities.h"

namespace battle {

using core::Munition;

// Some soldiers take damage only from `smallArms`. A `charge` also stops vehicles for five seconds.
enum class Attack : std::uint8_t { other, smallArms, charge };

struct MunitionData {
  float speed;    // screen units a second; 0: hits at once, but a bomb falls for 1.2 s
  float arc;      // greatest height, as a share of the distance
  float delayMs;  // until the projectile starts to fly; for a mine that was set off, until it explodes
  float radius;   // of the blast; 0: BOMB_DAMAGE_RADIUS; barrage shells use BattleRules::barrageRadius
  Attack attack;  // of a projectile's blast
};

constexpr MunitionData munition(Munition kind) {
  switch (kind) {
    case Munition::aimedBullet:
      return {1000, 0, 0, 0, Attack::other};
    case Munition::grenade:
      return {600, 1 / 15.f, 30, 0, Attack::other};
    case Munition::mortarBomb:
      return {360, 1 / 5.f, 500, 0, Attack::smallArms};
    case Munition::charge:
      return {200, 0, 1000, 0, Attack::charge};
    case Munition::heavyRocket:
      return {600, 1 / 15.f, 0, 100, Attack::other};
    case Munition::salvoRocket:
      return {360, 1 / 5.f, 0, 0, Attack::other};
    case Munition::barrageShell:
      return {360, 1 / 5.f, 0, 0, Attack::other};
    case Munition::mine:
      return {0, 0, 1000, 300, Attack::other};
    default:
      return {0, 0, 0, 0, Attack::other};
  }
}

// Height of a projectile above the ground, in screen units, when it has flown `part` (0 to 1) of its
// distance. Views subtract it from y.
constexpr float arcHeight(Munition kind, float distance, float part) {
  return 4 * munition(kind).arc * distance * part * (1 - part);
}

}
