// All orders that can be given in a battle, by the player and by bots. An order skips units that can't carry
// it out: dead ones, those of the other side, those that can't be commanded, and those that are digging in or
// laying mines.
#pragma once
#include <variant>
#include <vector>

#include "battle/ids.h"
#include "core/geometry.h"

namespace battle {

namespace order {
// A group keeps its shape around the cell. Deployed guns only turn to it.
struct Move {
  std::vector<UnitId> units;
  core::Cell to;
};
struct AttackUnit {  // goes as near as necessary
  std::vector<UnitId> units;
  UnitId target;
};
struct AttackBuilding {  // attacks the first unit of the garrison; nothing if there is none
  std::vector<UnitId> units;
  BuildingId target;
};
struct AttackCell {  // long-range guns and launchers fire there until the next order
  std::vector<UnitId> units;
  core::Cell target;
};
// For the developers' staging editor: fires `rounds` shots at a unit of any side, at any distance. Without a
// target or with rounds -1, the earlier value stays.
struct Stage {
  std::vector<UnitId> units;
  UnitId target;
  int rounds = -1;
};
struct CeaseFire {
  std::vector<UnitId> units;
};
struct EnterBuilding {  // infantry, but no machine gunners, mortars or flamethrowers
  std::vector<UnitId> units;
  BuildingId building;
};
struct LeaveBuilding {
  std::vector<UnitId> units;
};
struct EnterTrench {
  std::vector<UnitId> units;
  TrenchId trench;
};
struct Board {
  std::vector<UnitId> units;
  UnitId ship;  // must be docked
};
struct Dock {  // the ship docks and lands all its soldiers
  std::vector<UnitId> ships;
  core::Cell dock;
};
struct Disembark {  // a carrier releases its soldiers and leaves the battle
  std::vector<UnitId> carriers;
};
struct Crouch {
  std::vector<UnitId> units;
  bool down;
};
struct DigIn {  // getting in or out of the hole takes 10 s
  std::vector<UnitId> units;
  bool dug;
};
struct Deploy {
  std::vector<UnitId> units;
  bool ready;  // guns: ready to fire, or hitched up for moving
};
struct SpreadOut {  // only for the first five units
  std::vector<UnitId> units;
  int formation;  // 1 wide cross, 2 tight cross, 3 wedge
};
struct Hook {  // the tractor `tow` fetches the gun
  UnitId tow, gun;
};
struct Unhook {
  std::vector<UnitId> tows;
};
struct LayMine {  // each unit lays a mine where it stands; takes 3 s
  std::vector<UnitId> units;
};
struct AirSupport {
  int group;          // Wing::group of planes that can be called
  core::Cell target;  // see Wing::needsTarget()
};
struct CallUnits {  // the units that are ready in this zone join the group
  int zone, group;
};
struct Surrender {};
struct Reinforce {};  // see Battle::mayReinforce()
struct Stop {
  std::vector<UnitId> units;
};
}

struct Order {
  Side side = Side::own;
  Origin origin = Origin::local;
  std::variant<order::Move, order::AttackUnit, order::AttackBuilding, order::AttackCell, order::Stage,
               order::CeaseFire, order::EnterBuilding, order::LeaveBuilding, order::EnterTrench, order::Board,
               order::Dock, order::Disembark, order::Crouch, order::DigIn, order::Deploy, order::SpreadOut,
               order::Hook, order::Unhook, order::LayMine, order::AirSupport, order::CallUnits,
               order::Surrender, order::Reinforce, order::Stop>
      what;
};

}
