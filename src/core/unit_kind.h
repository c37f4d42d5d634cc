// Special abilities of units. The dictionary says how strong a unit is; this says which rules it follows.
#pragma once
#include <span>

namespace core {

struct UnitKind {
  bool fieldArtillery = false;
  bool longRangeArtillery = false;  // fires at distant cells
  bool katyusha = false;  // rocket launcher; also the M40, a long-range gun that needn't deploy to fire
  bool zenitka = false;   // fires at planes; otherwise battles treat it as a vehicle
  bool disabledZenitka = false;  // looks like an anti-aircraft gun but doesn't fire at planes
  bool flamethrower = false;
  bool machineGunner = false;  // can't enter houses, and doesn't lie down under fire
  bool mortar = false;         // has the limits of a machine gunner, too
  bool miner = false;
  bool fighter = false;
  bool transportable = false;  // can be towed
  bool tow = false;
  bool unburied = false;  // can't dig in
  bool ranger = false;
  bool keepsFacing = false;        // doesn't look around while it is idle
  bool gunOnlyAtVehicles = false;  // fires the gun at vehicles only, and the machine gun at all others
  bool twoTowers = false;
  bool unbuildable = false;  // can't be produced in a factory
  float commands = 0;        // vehicles near this unit do so many times the damage; 0: no effect
  float heals = 0;           // repairs vehicles: hit points a second
  float healsTroops = 0;     // heals infantry: hit points a second
  struct {
    float x = 0, scale = 0;
  } waves;                           // bow wave of a ship; scale 0: it isn't a ship
  std::span<const int> apc;          // unit ids of the soldiers in this carrier
  std::span<const int> airTroopers;  // unit ids of what this transport plane drops

  bool artillery() const { return fieldArtillery || longRangeArtillery || katyusha; }
};

const UnitKind& unitKind(int unitId);  // an unknown id has no abilities

}
