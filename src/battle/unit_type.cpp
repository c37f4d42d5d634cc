#include "battle/unit_type.h"

#include "battle/setup.h"
#include "core/skills.h"
#include "core/unit_kind.h"
#include "core/units.h"
#include "store/dict_units.h"

namespace battle {
namespace {

Munition mainMunition(const UnitType& type) {
  using namespace core::unit;
  const int id = type.id;
  if (type.infantry()) {
    return type.mortar                                          ? Munition::mortarBomb
           : id == ANTI_TANK_RIFLEMAN                           ? Munition::aimedBullet
           : id == PANZERFAUST_SOLDIER || id == BAZOOKA_SOLDIER ? Munition::grenade
                                                                : Munition::charge;
  }
  return type.antiAir        ? Munition::flak
         : type.longRange    ? Munition::barrageShell
         : type.launcher     ? Munition::salvoRocket
         : type.flamethrower ? Munition::flame
         : id == STURMTIGER  ? Munition::heavyRocket
         : id == PZ_2        ? Munition::autocannon
                             : Munition::shell;
}

}

void giveRoles(UnitType& type) {
  const core::UnitKind& kind = core::unitKind(type.id);
  const Family row = core::familyOf(type.rowType);
  type.longRange = kind.longRangeArtillery;
  type.launcher = kind.katyusha;
  type.antiAir = kind.zenitka;
  type.ship = row == Family::transportShip || row == Family::ship;
  type.transportShip = row == Family::transportShip;
  const bool plainVehicle =
      kind.zenitka || kind.disabledZenitka || type.ship || (row == Family::artillery && !kind.artillery());
  type.family = plainVehicle ? Family::vehicle : row;
  type.locomotive = type.rowType == core::LOCOMOTIVE;
  type.armedWagon = type.rowType == core::ARMED_WAGON;
  type.flamethrower = kind.flamethrower;
  type.mortar = kind.mortar;
  type.machineGunner = kind.machineGunner || kind.mortar;
  type.keepsFacing = kind.keepsFacing;
  type.ranger = kind.ranger;
  type.miner = kind.miner;
  type.tow = kind.tow;
  type.towable = kind.transportable;
  type.secondTurret = kind.twoTowers;
  type.gunOnlyAtVehicles = kind.gunOnlyAtVehicles;
  type.digsIn = type.vehicle() && !type.ship && !kind.unburied;
  type.commands = kind.commands > 0 ? kind.commands : 1;
  type.heals = std::max(kind.heals, kind.healsTroops);
  type.patients = kind.healsTroops > 0 ? Family::infantry : Family::vehicle;
  type.influence = type.gun.range;
  auto load = kind.apc.empty() ? kind.airTroopers : kind.apc;
  type.carries.assign(load.begin(), load.end());
  type.gun.munition = type.mount == UnitType::Mount::none ? Munition::none : mainMunition(type);
  type.machineGun.munition = type.machineGun.damage <= 0 ? Munition::none
                             : type.flamethrower         ? Munition::flame
                                                         : Munition::bullets;
}

UnitType fromDictionary(const store::dict::Unit& row) {
  UnitType type;
  type.id = row.id;
  type.rowType = row.type;
  type.country = row.country;
  type.pic = row.pic;
  type.hp = row.hp;
  type.armour = row.armor;
  type.speed = row.speed;
  type.turnRate = row.rotation_speed;
  type.turretRate = row.tower_rotation_speed / 10;
  type.vision = row.vision;
  type.hitch = row.towing_distance;
  type.trenchScale = row.trench_scale;
  type.mount = UnitType::Mount(std::clamp(row.gun_type, 0, 2));
  type.gun = {{}, row.fire_damage, row.fire_distance, row.fire_delay};
  if (row.machine_gun_type > 0) {
    type.machineGun = {{}, row.machine_gun_damage, row.machine_gun_distance, row.machine_gun_fire_delay};
  }
  for (std::size_t facing = 0; facing < std::min(row.body_dimension_points.size(), type.outline.size());
       ++facing) {
    for (const core::ScenePoint corner : row.body_dimension_points[facing])
      type.outline[facing].push_back(core::toMap(corner));
  }
  giveRoles(type);
  return type;
}

UnitType plain(UnitType type) {
  if (type.launcher && !type.longRange) type.family = Family::vehicle;
  type.launcher = type.mortar = type.machineGunner = type.flamethrower = type.ranger = false;
  type.tow = type.towable = type.miner = type.digsIn = type.secondTurret = type.gunOnlyAtVehicles = false;
  type.commands = 1;
  type.heals = 0;
  type.carries.clear();
  type.country = 1;  // soldiers of all countries look the same in towers
  if (type.gun.munition != Munition::none)
    type.gun.munition = type.antiAir     ? Munition::flak
                        : type.longRange ? Munition::barrageShell
                                         : Munition::shell;
  if (type.machineGun.munition != Munition::none) type.machineGun.munition = Munition::bullets;
  return type;
}

UnitType under(const General& general, UnitType type) {
  const auto obeys = [&](Family family) {
    if (family == Family::vehicle) return type.vehicle() || (type.longRange && type.launcher);
    return family == type.family && family != Family::aircraft;  // planes: see AirSupport::add()
  };
  for (std::size_t i = 0; i < core::SKILLS.size(); ++i) {
    const core::Skill& skill = core::SKILLS[i];
    if (!obeys(skill.family)) continue;
    float points = general.rates[i];
    for (const auto& extra : general.extras)
      if (extra.unitId == type.id && extra.skill == int(i) + 1) points += extra.points;
    const float factor = 1 + points * float(skill.rate) / 100;
    Gun none;
    // Skills don't change the machine guns of vehicles.
    Gun& light = type.infantry() ? type.machineGun : none;
    switch (skill.figure) {
      case core::Skill::hp:
        type.hp *= factor;
        break;
      case core::Skill::damage:
        type.gun.damage *= factor;
        light.damage *= factor;
        break;
      case core::Skill::vision:
        type.vision *= factor;
        break;
      case core::Skill::speed:
        type.speed *= factor;
        break;
      case core::Skill::range:
        type.gun.range *= factor;
        light.range *= factor;
        type.influence *= factor;
        break;
      case core::Skill::pause:
        type.gun.delayMs /= factor;
        light.delayMs /= factor;
        break;
      case core::Skill::number:
        break;
    }
  }
  return type;
}

}
