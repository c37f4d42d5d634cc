/*
 * Turns a dictionary row into the UnitType that battles use, and derives changed copies of such a
 * type. fromDictionary copies the figures first, then sets the roles, and picks the munitions last
 * because they depend on the mount and the roles. withoutAbilities and withSkillsOf take a
 * finished type by value, so the caller's type stays as it was.
 */
#include "battle/unit_type.h"

#include "battle/setup.h"
#include "core/skills.h"
#include "core/unit_abilities.h"
#include "store/dict_units.h"

namespace battle {
namespace {

// Needs `mount`, `family` and the role flags to be set already. A munition named in the row wins
// over the roles. Otherwise the first matching role decides, so a type that is both long-range and
// a rocket launcher gets barrage shells.
Munition mainMunition(const UnitType& type, const store::dict::Unit& row) {
  if (type.mount == UnitType::Mount::none) return Munition::none;
  if (const Munition* named = core::find(core::MUNITIONS, row.munition)) return *named;
  return type.infantry()       ? type.mortar ? Munition::mortarBomb : Munition::charge
         : type.antiAir        ? Munition::flak
         : type.longRange      ? Munition::barrageShell
         : type.rocketLauncher ? Munition::salvoRocket
         : type.flamethrower   ? Munition::flame
                               : Munition::shell;
}

// The order matters: `family` depends on `antiAir` and `ship`, and `digsIn` depends on the
// resulting family. An anti-aircraft gun thus counts as a vehicle and can dig in, unless its row
// forbids it.
void giveRoles(UnitType& type, const store::dict::Unit& row) {
  using core::Role;
  const Family family = row.family();
  type.antiAir = row.is(Role::antiAir);
  type.longRange = row.is(Role::longRange);
  type.selfPropelled = row.is(Role::selfPropelled);
  type.rocketLauncher = row.is(Role::rocketLauncher);
  type.transportShip = family == Family::transportShip;
  type.ship = type.transportShip || family == Family::ship;
  type.family = type.antiAir || type.ship ? Family::vehicle : family;
  type.locomotive = row.type == core::LOCOMOTIVE;
  type.armedWagon = row.type == core::ARMED_WAGON;
  type.flamethrower = row.is(Role::flamethrower);
  type.mortar = row.is(Role::mortar);
  type.hasHeavyWeapon = type.mortar || row.is(Role::machineGunner);
  type.keepsFacing = row.is(Role::keepsFacing);
  type.ranger = row.is(Role::ranger);
  type.minelayer = row.is(Role::miner);
  type.canTow = row.is(Role::tow);
  type.towable = row.is(Role::towable);
  type.secondTurret = row.is(Role::twoTurrets);
  type.gunOnlyAtVehicles = row.is(Role::gunOnlyAtVehicles);
  type.digsIn = type.vehicle() && !type.ship && !row.is(Role::neverDigsIn);
  type.fighter = row.is(Role::fighter);
  type.patients = row.is(Role::medic) ? Family::infantry : Family::vehicle;
}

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
  type.towingDistance = row.towing_distance;
  type.trenchScale = row.trench_scale;
  // Mount has three values, 0 to 2. The clamp keeps the cast within them: 5 becomes a turret, -1
  // no mount.
  type.mount = UnitType::Mount(std::clamp(row.gun_type, 0, 2));
  // The munition stays empty here, since it can be chosen only after giveRoles().
  type.gun = {{}, row.fire_damage, row.fire_distance, row.fire_delay};
  if (row.machine_gun_type > 0) {
    type.lightGun = {{}, row.machine_gun_damage, row.machine_gun_distance, row.machine_gun_fire_delay};
  }
  // Stops at the shorter of the two lists. Facings that the row lacks keep an empty outline, and
  // surplus ones are ignored.
  for (std::size_t facing = 0; facing < std::min(row.body_dimension_points.size(), type.outline.size());
       ++facing) {
    for (const core::ScenePoint corner : row.body_dimension_points[facing])
      type.outline[facing].push_back(core::toMap(corner));
  }
  giveRoles(type, row);
  // The factor multiplies damage, so a row without a command value gets 1, which marks a type that
  // isn't a commander.
  type.commandFactor = row.commands > 0 ? row.commands : 1;
  type.healingRate = row.heals;
  type.influenceRange = row.fire_distance;
  type.carries = row.passengers;
  if (const core::RaidKind* raid = core::find(core::RAIDS, row.raid)) type.raid = planOf(*raid);
  type.gun.munition = mainMunition(type, row);
  // A light gun without damage keeps Munition::none. It then tests as false, and longestReach()
  // leaves out its range.
  if (type.lightGun.damage > 0)
    type.lightGun.munition = type.flamethrower ? Munition::flame : Munition::bullets;
  return type;
}

// Weapons keep their damage, range and delay; only their munitions become plain ones.
UnitType withoutAbilities(UnitType type) {
  // Must come before the flag is cleared in the next statement, or launchers would keep their old
  // family.
  if (type.rocketLauncher) type.family = Family::vehicle;
  type.rocketLauncher = type.selfPropelled = type.mortar = type.hasHeavyWeapon = false;
  type.flamethrower = type.ranger = false;
  type.canTow = type.towable = type.minelayer = type.digsIn = type.secondTurret = type.gunOnlyAtVehicles =
      false;
  type.commandFactor = 1;
  type.healingRate = 0;
  type.carries.clear();
  type.country = 1;  // soldiers of all countries look the same in towers
  // An unarmed type must stay unarmed, so only an existing munition is replaced. `antiAir` and
  // `longRange` haven't been cleared and still decide here.
  if (type.gun.munition != Munition::none)
    type.gun.munition = type.antiAir     ? Munition::flak
                        : type.longRange ? Munition::barrageShell
                                         : Munition::shell;
  if (type.lightGun.munition != Munition::none) type.lightGun.munition = Munition::bullets;
  return type;
}

// Skills that raise the same figure multiply. A self-propelled gun of the artillery family with
// 20% more hp from both an artillery and a vehicle skill ends up at 1.2 * 1.2 = 1.44 times its hp.
UnitType withSkillsOf(const General& general, UnitType type) {
  const bool isPlane = type.family == Family::aircraft;
  // Self-propelled guns get the skills for vehicles, too.
  const auto isFor = [&](Family family) {
    return family == type.family || (family == Family::vehicle && type.selfPropelled);
  };
  for (std::size_t i = 0; i < core::SKILLS.size(); ++i) {
    const core::Skill& skill = core::SKILLS[i];
    if (!isFor(skill.family)) continue;
    float points = general.skillPoints[i];
    // Extra points apply to one kind of unit and number the skills from 1, while `i` starts at 0.
    for (const auto& extra : general.extras)
      if (extra.unitKind == type.id && extra.skill == int(i) + 1) points += extra.points;
    // 5 points at a rate of 4 give a bonus of 0.2 and a factor of 1.2.
    const float bonus = points * float(skill.rate) / 100, factor = 1 + bonus;
    // Takes the changes meant for a vehicle's light gun and is then thrown away, so the cases
    // below need no check of their own.
    Gun none;
    // Skills don't change the machine guns of vehicles.
    Gun& light = type.infantry() ? type.lightGun : none;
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
        // A plane's speed skill shortens its flight time instead: a bonus of 0.2 gives 0.8. The
        // lower limit of 0.1 keeps the time above zero for bonuses of 0.9 and more.
        if (isPlane)
          type.flightTimeFactor = std::max(0.1f, 1 - bonus);
        else
          type.speed *= factor;
        break;
      case core::Skill::range:
        type.gun.range *= factor;
        light.range *= factor;
        // Commanders and healers reach farther, too, because their influence starts out as the
        // gun's range.
        type.influenceRange *= factor;
        break;
      case core::Skill::pause:
        // A better skill means a shorter pause, hence the division: 3000 ms at a factor of 1.2
        // become 2500 ms.
        type.gun.delayMs /= factor;
        light.delayMs /= factor;
        break;
      // Changes no figure of the type.
      case core::Skill::number:
        break;
    }
  }
  return type;
}

}
