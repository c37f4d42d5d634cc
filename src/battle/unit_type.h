// A kind of unit in a battle: its strength, weapons and abilities.
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "battle/munitions.h"
#include "battle/raid_plan.h"
#include "core/geometry.h"
#include "core/kinds.h"
#include "store/dictionary.h"

namespace store::dict {
struct Unit;
}

namespace battle {
struct General;

using core::Family;

struct Gun {
  Munition munition = Munition::none;
  float damage = 0;
  float range = 0;    // measured by fireDistance(); for guns that fire at cells, by screenDistance()
  float delayMs = 0;  // between two shots
  explicit operator bool() const { return munition != Munition::none; }
};

// The Catalogue holds the types as the dictionary defines them. Units::type() adds the effects of the
// general's skills and gadgets. A unit's present speed or armour can still differ: see Unit::speed() and
// Unit::armour().
struct UnitType {
  int id = 0;                       // row of the dictionary table `units`
  int rowType = 0;                  // `type` in that row: two digits, of which the first is the family
  int country = 0;                  // edition 1 to 3 (core/edition.h)
  std::string pic;                  // part of the names of its pictures
  Family family = Family::vehicle;  // anti-aircraft guns and ships count as vehicles

  float hp = 100;
  float armour = 0;
  float speed = 0;     // screen units a second; 0: it cannot move
  float turnRate = 0;  // facings a second
  float turretRate = 0;
  float vision = 0;          // cells
  float towingDistance = 0;  // a tractor can hook this gun within this ground distance
  float trenchScale = 1;     // scale of the trench picture below a vehicle that is dug in

  enum class Mount : std::uint8_t { none, hull, turret } mount = Mount::none;
  Gun gun;                         // main gun; soldiers: anti-tank weapon, mortar or charge
  Gun lightGun;                    // machine gun; soldiers: rifle, machine gun or flamethrower
  bool secondTurret = false;       // with the same gun
  bool gunOnlyAtVehicles = false;  // fires the gun only at vehicles, and the light gun only at others

  bool antiAir = false;
  bool longRange = false;       // fires barrages at cells
  bool selfPropelled = false;   // a long-range gun on tracks
  bool rocketLauncher = false;  // fires salvos at cells
  bool mortar = false;
  bool hasHeavyWeapon = false;  // machine gunners and mortar crews: can't lie down or be ordered into houses
  bool keepsFacing = false;     // doesn't look around while it is idle
  // Enemy units notice a ranger only just after it has fired, or while it is in a house.
  bool ranger = false;
  bool flamethrower = false;
  bool canTow = false, towable = false;
  bool minelayer = false;
  bool digsIn = false;
  bool ship = false, transportShip = false;
  bool locomotive = false, armedWagon = false;
  float commandFactor = 1;  // factor for the damage that friendly vehicles nearby do; 1: not a commander
  float healingRate = 0;    // hit points a second
  Family patients = Family::vehicle;
  float influenceRange = 0;  // ground distance up to which the unit commands or heals
  std::vector<int> carries;  // unit ids that a carrier releases or a transport plane drops
  RaidPlan raid;             // of a plane
  bool fighter = false;
  float flightTimeFactor = 1;  // less than 1 if the general makes planes faster

  // For each facing, the corners of the hull as offsets from the centre, in map units. Fences under the corners
  // break.
  std::array<std::vector<core::MapPoint>, 16> outline;

  // Artillery that fires without deploying.
  bool motorised() const { return rocketLauncher || selfPropelled; }
  bool deployable() const { return artillery() && !motorised(); }
  bool vehicle() const { return family == Family::vehicle; }
  bool infantry() const { return family == Family::infantry; }
  bool artillery() const { return family == Family::artillery; }
  bool entersHouses() const { return infantry() && !hasHeavyWeapon && !flamethrower; }
  bool burnsUp() const { return flamethrower && infantry(); }  // the fuel explodes; no body is left
  bool firesAtCells() const { return longRange || rocketLauncher; }
  float reach() const { return gun ? gun.range : lightGun.range; }
  float longestReach() const { return std::max(gun ? gun.range : 0, lightGun ? lightGun.range : 0); }
  // The longest reach of the weapons that it fires at this target.
  float reachTo(const UnitType& target) const {
    return !gunOnlyAtVehicles ? longestReach() : target.vehicle() ? gun.range : lightGun.range;
  }
};

UnitType fromDictionary(const store::dict::Unit&);
// Without special abilities such as towing, healing and laying mines.
UnitType withoutAbilities(UnitType);
UnitType withSkillsOf(const General&, UnitType);

}
