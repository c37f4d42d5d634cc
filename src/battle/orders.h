// All orders that can be given in a battle, by the player and by bots. An order skips units that can't carry
// it out: dead ones, those of the other side, those that can't be commanded, and those that are digging in or
// laying mines.
// clang-format off
#pragma once
#include <variant>
#include <vector>

#include "battle/ids.h"
#include "core/geometry.h"

namespace battle {

namespace order {
struct Move { std::vector<UnitId> units; core::Cell to; };                 // a group keeps its shape around the cell; deployed guns only turn to it
struct AttackUnit { std::vector<UnitId> units; UnitId target; };           // goes as near as necessary
struct AttackBuilding { std::vector<UnitId> units; BuildingId target; };   // attacks the first unit of the garrison; nothing if there is none
struct AttackCell { std::vector<UnitId> units; core::Cell target; };       // long-range guns and launchers fire there until the next order
// For the developers' staging editor: fires `rounds` shots at a unit of any side, at any distance. Without a
// target or with rounds -1, the earlier value stays.
struct Stage { std::vector<UnitId> units; UnitId target; int rounds = -1; };
struct CeaseFire { std::vector<UnitId> units; };
struct EnterBuilding { std::vector<UnitId> units; BuildingId building; };  // infantry; as many enter as there is room
struct LeaveBuilding { std::vector<UnitId> units; };
struct EnterTrench { std::vector<UnitId> units; TrenchId trench; };
struct Board { std::vector<UnitId> units; UnitId ship; };                  // the ship must be docked
struct Dock { std::vector<UnitId> ships; core::Cell dock; };               // the ship docks and lands all its soldiers
struct Disembark { std::vector<UnitId> carriers; };                        // a carrier releases its soldiers and leaves the battle
struct Crouch { std::vector<UnitId> units; bool down; };
struct DigIn { std::vector<UnitId> units; bool dug; };                     // getting in or out of the hole takes 10 s
struct Deploy { std::vector<UnitId> units; bool ready; };                  // guns: ready to fire, or hitched up for moving
struct SpreadOut { std::vector<UnitId> units; int formation; };            // 1 wide cross, 2 tight cross, 3 wedge; only for the first five units
struct Hook { UnitId tow, gun; };                                          // the tractor `tow` fetches the gun
struct Unhook { std::vector<UnitId> tows; };
struct LayMine { std::vector<UnitId> units; };                             // where it stands; takes 3 s
struct AirSupport { int group; core::Cell target; };                       // one of AirSupport::wings(); target: see Wing::needsTarget()
struct CallUnits { int zone, group; };                                     // the units that are ready in this zone join the group
struct Surrender {};
struct Reinforce {};                                                       // see Battle::mayReinforce()
struct Stop { std::vector<UnitId> units; };
}

struct Order {
  Side side = Side::own;
  Origin origin = Origin::local;
  std::variant<order::Move, order::AttackUnit, order::AttackBuilding, order::AttackCell, order::Stage, order::CeaseFire,
               order::EnterBuilding, order::LeaveBuilding, order::EnterTrench, order::Board, order::Dock, order::Disembark,
               order::Crouch, order::DigIn, order::Deploy, order::SpreadOut, order::Hook, order::Unhook, order::LayMine,
               order::AirSupport, order::CallUnits, order::Surrender, order::Reinforce, order::Stop>
      what;
};
// clang-format on

}
