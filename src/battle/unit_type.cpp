#include "battle/unit_type.h"

#include "battle/setup.h"
#include "core/constants.h"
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
  type.alert = kind.alert;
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
  type.country = 1;  // everybody leaves the same wrecks
  if (type.gun.munition != Munition::none)
    type.gun.munition = type.antiAir     ? Munition::flak
                        : type.longRange ? Munition::barrageShell
                                         : Munition::shell;
  if (type.machineGun.munition != Munition::none) type.machineGun.munition = Munition::bullets;
  return type;
}

UnitType under(const General& general, UnitType type) {
  const auto factorOf = [&](int skill) {
    float points = general.rates[std::size_t(skill - 1)];
    for (const auto& extra : general.extras) {
      if (extra.unitId == type.id && extra.skill == skill) points += extra.points;
    }
    return 1 + points * float(core::GENERAL_UPGRADE_RATE[std::size_t(skill - 1)]) / 100;
  };
  const auto raise = [&](int skill, auto&... figures) { ((figures *= factorOf(skill)), ...); };
  const auto hasten = [&](int skill, auto&... pauses) { ((pauses /= factorOf(skill)), ...); };
  if (type.infantry()) {
    raise(1, type.hp);
    raise(2, type.machineGun.damage, type.gun.damage);
    raise(3, type.vision);
    raise(4, type.speed);
    raise(5, type.machineGun.range, type.gun.range, type.influence);
    hasten(6, type.machineGun.delayMs, type.gun.delayMs);
  }
  if (type.vehicle() || (type.longRange && type.launcher)) {
    raise(7, type.hp);
    raise(8, type.gun.damage);
    raise(9, type.vision);
    raise(10, type.speed);
    raise(11, type.gun.range, type.influence);
    hasten(12, type.gun.delayMs);
  }
  if (type.artillery()) {
    raise(17, type.hp);
    raise(18, type.gun.damage);
    raise(19, type.vision);
    hasten(20, type.gun.delayMs);
  }
  return type;
}

}
