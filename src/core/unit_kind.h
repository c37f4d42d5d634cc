#pragma once
#include <span>

namespace core {

// What a kind of unit is able to do beyond its numbers. Written once as lists of ids, asked by id in constant
// time. The dictionary says how strong a unit is; this says which rules it follows.
struct UnitKind {
  bool fieldArtillery = false;      // guns that stay guns
  bool longRangeArtillery = false;  // fires at cells far away
  bool katyusha = false;            // rocket launcher. Unit 68 is long-range too, and fires as a launcher
  bool zenitka = false;             // shoots at planes; handled as a vehicle in all other ways
  bool disabledZenitka = false;     // looks like an anti-aircraft gun, is a plain vehicle
  bool flamethrower = false;
  bool machineGunner = false;
  bool mortar = false;  // behaves as a machine gunner too
  bool miner = false;
  bool fighter = false;
  bool transportable = false;  // may be towed
  bool tow = false;
  bool unburied = false;  // cannot dig in
  bool ranger = false;
  bool alert = false;              // keeps looking where it was told to
  bool gunOnlyAtVehicles = false;  // and the machine gun at all others
  bool twoTowers = false;
  bool unbuildable = false;  // no factory makes it
  float commands = 0;        // damage factor of vehicles near this commander; 0: no commander
  float heals = 0;           // hit points a second for vehicles
  float healsTroops = 0;     // for infantry
  struct {
    float x = 0, scale = 0;
  } waves;                           // bow wave of a ship; scale 0: no ship
  std::span<const int> apc;          // unit ids that this carrier holds
  std::span<const int> airTroopers;  // unit ids that this transport plane drops

  bool artillery() const { return fieldArtillery || longRangeArtillery || katyusha; }
};

const UnitKind& unitKind(int unitId);  // an unknown id has no abilities

}
