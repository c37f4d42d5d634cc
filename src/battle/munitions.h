// How the projectiles of each kind of ammunition fly.
#pragma once
#include <cstdint>

#include "battle/constants.h"
#include "core/unit_abilities.h"

namespace battle {

using core::Munition;

// Some soldiers take damage only from `antiPersonnel`. A `charge` also stops vehicles for five seconds.
enum class Attack : std::uint8_t { other, antiPersonnel, charge };

struct MunitionData {
  float speed = 0;    // screen units a second; 0: hits at once, but a bomb falls for 1.2 s
  float arc = 0;      // greatest height, as a share of the distance
  float delayMs = 0;  // until the projectile starts to fly; for a mine that was set off, until it explodes
  float radius = 0;   // of the blast; 0: BOMB_DAMAGE_RADIUS; barrage shells use BattleRules::barrageRadius
  Attack attack = Attack::other;  // of a projectile's blast
};

constexpr MunitionData munition(Munition kind) {
  switch (kind) {
    case Munition::aimedBullet:
      return {.speed = 1000};
    case Munition::grenade:
      return {.speed = 600, .arc = 1 / 15.f, .delayMs = 30};
    case Munition::mortarBomb:
      return {.speed = 360, .arc = 1 / 5.f, .delayMs = 500, .attack = Attack::antiPersonnel};
    case Munition::charge:
      return {.speed = 200, .delayMs = 1000, .attack = Attack::charge};
    case Munition::heavyRocket:
      return {.speed = 600, .arc = 1 / 15.f, .radius = 100};
    case Munition::salvoRocket:
    case Munition::barrageShell:
      return {.speed = 360, .arc = 1 / 5.f};
    case Munition::mine:
      return {.delayMs = 1000, .radius = 300};
    default:
      return {};
  }
}

// Height of a projectile above the ground, in screen units, when it has flown `part` (0 to 1) of its
// distance. Views subtract it from y.
constexpr float arcHeight(Munition kind, float distance, float part) {
  return 4 * munition(kind).arc * distance * part * (1 - part);
}

}
