// Special abilities of units, such as towing a gun or laying mines. The dictionary holds the other properties
// of units.
#pragma once
#include <span>

namespace core {

struct UnitKind {
  bool fieldArtillery = false;
  bool longRangeArtillery = false;  // fires at cells, not at units
  bool katyusha = false;  // rocket launcher; also the M40, a long-range gun that needn't deploy to fire
  bool zenitka = false;   // anti-aircraft gun; battles count it as a vehicle
  bool disabledZenitka = false;  // an anti-aircraft gun that can't fire at planes
  bool flamethrower = false;
  bool machineGunner = false;  // can't be ordered into houses, and can't lie down
  bool mortar = false;         // can't be ordered into houses, and can't lie down, either
  bool miner = false;
  bool fighter = false;
  bool transportable = false;  // can be towed
  bool tow = false;
  bool unburied = false;  // can't dig in
  bool ranger = false;
  bool keepsFacing = false;        // unlike other idle soldiers, doesn't turn at random
  bool gunOnlyAtVehicles = false;  // fires the gun at vehicles only, and the machine gun at all others
  bool twoTowers = false;
  bool unbuildable = false;  // can't be produced in a factory
  float commands = 0;        // factor for the damage that friendly vehicles nearby do; 0: no effect
  float heals = 0;           // hit points a second that each friendly vehicle nearby gets back
  float healsTroops = 0;     // the same for soldiers
  struct {
    float x = 0, scale = 0;
  } waves;                           // wake behind a ship
  std::span<const int> apc;          // unit ids of the soldiers in this carrier
  std::span<const int> airTroopers;  // unit ids of what this transport plane drops

  bool artillery() const { return fieldArtillery || longRangeArtillery || katyusha; }
};

const UnitKind& unitKind(int unitId);  // an unknown id has no abilities

}
