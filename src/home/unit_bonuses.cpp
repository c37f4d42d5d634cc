#include "home/unit_bonuses.h"

#include <algorithm>
#include <cmath>

#include "battle/setup.h"
#include "battle/unit_type.h"
#include "core/format.h"
#include "player/generals.h"

namespace home {

store::dict::Unit underCurrentGeneral(const player::Player& player, store::dict::Unit unit) {
  battle::General general;
  std::ranges::copy(player.generals.currentSkillPoints(unit.id), general.skillPoints.begin());
  general.planeSkillPoints = general.skillPoints;
  const battle::UnitType type = battle::withSkillsOf(general, battle::fromDictionary(unit));
  unit.hp = type.hp;
  unit.speed = type.speed;
  unit.vision = type.vision;
  unit.fire_damage = type.gun.damage;
  unit.fire_distance = type.gun.range;
  unit.fire_delay = type.gun.delayMs;
  unit.machine_gun_damage = type.lightGun.damage;
  unit.machine_gun_distance = type.lightGun.range;
  unit.machine_gun_fire_delay = type.lightGun.delayMs;
  return unit;
}

std::string readable(double figure) {
  const double size = std::abs(figure), fine = size < 1 ? 100 : size < 10 ? 10 : 1;
  return core::decimal(std::round(figure * fine) / fine);
}

}
