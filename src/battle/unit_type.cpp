#include "battle/unit_type.h"

#include "battle/setup.h"

namespace battle {
namespace {

template <class... Ids>
bool any(int id, Ids... ids) {
  return ((id == ids) || ...);
}

struct Load {
  int carrier;
  std::vector<int> men;
};
// Carriers let these out; transport planes drop them, in this order.
const std::vector<Load>& loads() {
  static const std::vector<Load> all{
      {134, {46, 59, 61, 128, 51}},
      {7, {31, 28, 29}},
      {41, {46, 51, 48}},
      {79, {164, 165, 168}},
      {136, {169, 167, 165, 165}},
      {137, {169, 169, 168, 167, 166}},
      {138, {169, 170, 168, 167, 166}},
      {139, {169, 168, 167}},
      {140, {169, 168, 167}},
      {141, {167, 168, 170}},
      {142, {171, 167, 169, 169, 168}},
      {143, {169, 167, 165}},
      {147, {165, 170, 164, 168, 167}},
      {66, {31, 29, 30, 28, 24}},
      {67, {46, 48, 51, 59, 61}},
      {160, {145, 145, 164, 168, 167}},
      {161, {169, 169, 170, 170, 171, 167}},
      {163, {101, 101, 101}},
  };
  return all;
}

Munition mainMunition(const UnitType& type) {
  int id = type.id;
  if (type.infantry()) {
    return type.mortar        ? Munition::mortarBomb
           : id == 28         ? Munition::aimedBullet
           : any(id, 59, 169) ? Munition::grenade
                              : Munition::charge;
  }
  return type.antiAir        ? Munition::flak
         : type.longRange    ? Munition::barrageShell
         : type.launcher     ? Munition::salvoRocket
         : type.flamethrower ? Munition::flame
         : id == 37          ? Munition::heavyRocket
         : id == 18          ? Munition::autocannon
                             : Munition::shell;
}

}

void giveRoles(UnitType& type) {
  int id = type.id, first = type.rowType / 10;
  bool fieldGun = any(id, 10, 14, 25, 39, 40, 77, 127, 148, 151, 153);
  type.longRange = any(id, 27, 32, 49, 68, 155, 156, 157);
  type.launcher = any(id, 33, 68, 72, 97, 154);
  type.antiAir = any(id, 13, 26, 50, 70, 110, 149, 150, 152);
  type.ship = first == 8 || first == 9;
  type.transportShip = first == 8;
  bool gun = first == 3 && !type.antiAir && id != 85 && (fieldGun || type.longRange || type.launcher);
  type.family = gun                                  ? Family::artillery
                : any(first, 2, 4, 6, 7) && id != 85 ? Family(first)
                                                     : Family::vehicle;
  type.armedWagon = type.rowType == 73;
  type.flamethrower = any(id, 78, 128, 133, 171);
  type.mortar = any(id, 30, 61, 170);
  type.machineGunner = id == 34 || type.mortar;
  type.ranger = id == 166;
  type.miner = any(id, 17, 47, 146);
  type.tow = id == 86;
  type.towable = any(id, 13, 26, 32, 49, 50, 85);
  type.secondTurret = id == 118;
  type.gunOnlyAtVehicles = any(id, 24, 48);
  type.digsIn = type.vehicle() && !type.ship && !any(id, 7, 11, 17, 33, 41, 43, 47, 70, 73, 79, 86);
  type.commands = id == 129 ? 1.5f : id == 132 ? 2.f : 1.f;
  type.heals = any(id, 131, 144) ? 1000.f : 0.f;
  type.patients = id == 144 ? Family::infantry : Family::vehicle;
  type.influence = type.gun.range;
  type.carries.clear();
  for (const Load& load : loads()) {
    if (load.carrier == id) type.carries = load.men;
  }
  type.gun.munition = type.mount == UnitType::Mount::none ? Munition::none : mainMunition(type);
  if (type.machineGun.damage > 0) {
    type.machineGun.munition = type.flamethrower ? Munition::flame : Munition::bullets;
  }
}

UnitType under(const General& general, UnitType type) {
  // Per cent by point, in the order of the skills.
  constexpr std::array<float, 20> RATE{5,   1, .1f, 1, .5f, 1, 3,  .5f, .1f, .5f,
                                       .3f, 1, 1,   1, 1,   1, 30, 1,   .3f, .3f};
  auto raise = [&](int skill, auto&... figures) {
    float factor = 1 + general.rates[skill - 1] * RATE[skill - 1] / 100;
    ((figures *= factor), ...);
  };
  if (type.infantry()) {
    raise(1, type.hp);
    raise(2, type.machineGun.damage, type.gun.damage);
    raise(3, type.vision);
    raise(4, type.speed);
    raise(5, type.machineGun.range, type.gun.range);
    raise(6, type.machineGun.delayMs, type.gun.delayMs);
  }
  if (type.vehicle() || (type.longRange && type.launcher)) {
    raise(7, type.hp);
    raise(8, type.gun.damage);
    raise(9, type.vision);
    raise(10, type.speed);
    raise(11, type.gun.range);
    raise(12, type.gun.delayMs);
  }
  if (type.artillery()) {
    raise(17, type.hp);
    raise(18, type.gun.damage);
    raise(19, type.vision);
    raise(20, type.gun.delayMs);
  }
  return type;
}

}
