// The orders that players and bots can give in a battle. An order skips dead units, units aboard a ship, and
// units that are digging in or laying a mine.
#pragma once
#include <variant>
#include <vector>

#include "battle/ids.h"
#include "core/geometry.h"

namespace battle {

namespace order {
// Each unit keeps its place in the group, but a wide group moves closer together. Deployed guns don't move.
struct Move {
  std::vector<UnitId> units;
  core::Cell to;
};
struct AttackUnit {  // the units move closer if needed
  std::vector<UnitId> units;
  UnitId target;
};
struct AttackBuilding {  // attacks the first unit in the building; does nothing if the building is empty
  std::vector<UnitId> units;
  BuildingId target;
};
struct AttackCell {  // starts a Barrage (unit.h); only for long-range guns and launchers
  std::vector<UnitId> units;
  core::Cell target;
  UnitId enemy = {};  // at `target`, if any: the barrage follows it, and ends when it is dead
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
struct Disembark {  // the soldiers get out, and the empty carriers are removed from the battle
  std::vector<UnitId> carriers;
};
struct SetLying {
  std::vector<UnitId> units;
  bool isLying;
};
struct Dig {  // takes 10 s
  std::vector<UnitId> units;
  bool isDug;  // true: into a hole; false: out of it
};
struct SetDeployed {
  std::vector<UnitId> units;
  bool isDeployed;  // true: sets the guns up to fire; false: prepares them to move
};
struct SpreadOut {  // only for the first five units
  std::vector<UnitId> units;
  int formation;  // 1 wide cross, 2 tight cross, 3 wedge
};
struct Hook {  // the tractor drives to the gun and connects to it
  UnitId tractor, gun;
};
struct Unhook {
  std::vector<UnitId> units;  // tractors, or guns in tow
};
struct LayMine {  // each minelayer lays one mine beside itself; takes 3 s
  std::vector<UnitId> units;
};
struct AirSupport {
  int group;          // the `group` of the Wing to call
  core::Cell target;  // see RaidPlan::needsTarget()
};
struct CallUnits {  // the units or planes that are ready in this zone join the battle, with this group number
  int zone, group;
};
struct Surrender {};
struct Reinforce {};  // calls the reinforcements if Battle::mayReinforce()
struct Stop {
  std::vector<UnitId> units;
};
}

struct Order {
  using What =
      std::variant<order::Move, order::AttackUnit, order::AttackBuilding, order::AttackCell, order::CeaseFire,
                   order::EnterBuilding, order::LeaveBuilding, order::EnterTrench, order::Board, order::Dock,
                   order::Disembark, order::SetLying, order::Dig, order::SetDeployed, order::SpreadOut,
                   order::Hook, order::Unhook, order::LayMine, order::AirSupport, order::CallUnits,
                   order::Surrender, order::Reinforce, order::Stop>;
  Side side = Side::own;
  Controller controller = Controller::local;
  What what;
};

}
