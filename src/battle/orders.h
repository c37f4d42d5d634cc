#pragma once
#include <variant>
#include <vector>

#include "battle/ids.h"
#include "core/geometry.h"

namespace battle {

// Everything that somebody can ask of a battle. A finger, a bot, the mission script and the other player of an online
// battle all speak through these values; nothing else moves a unit.
namespace order {
struct Move { std::vector<UnitId> units; core::Cell to; };
struct AttackUnit { std::vector<UnitId> units; UnitId target; };
struct AttackBuilding { std::vector<UnitId> units; BuildingId target; };
struct AttackCell { std::vector<UnitId> units; core::Cell target; };       // barrages, salvos, thrown charges
struct EnterBuilding { std::vector<UnitId> units; BuildingId building; };
struct LeaveBuilding { BuildingId building; };
struct EnterTrench { std::vector<UnitId> units; TrenchId trench; };
struct Board { std::vector<UnitId> units; UnitId carrier; };
struct Disembark { std::vector<UnitId> carriers; };
struct Crouch { std::vector<UnitId> units; bool down; };
struct DigIn { std::vector<UnitId> units; bool dug; };
struct Hook { UnitId tow, gun; };
struct Unhook { std::vector<UnitId> tows; };
struct LayMines { std::vector<UnitId> units; core::Cell to; };
struct AirSupport { int planeType; core::Cell target; };                   // bombers, transports, attack planes, scouts
struct Reinforce { int slot; };                                            // one of the offered reinforcement kinds
struct Stop { std::vector<UnitId> units; };
}

struct Order {
  Side side = Side::own;
  Origin origin = Origin::local;
  std::variant<order::Move, order::AttackUnit, order::AttackBuilding, order::AttackCell, order::EnterBuilding,
               order::LeaveBuilding, order::EnterTrench, order::Board, order::Disembark, order::Crouch, order::DigIn,
               order::Hook, order::Unhook, order::LayMines, order::AirSupport, order::Reinforce, order::Stop>
      what;
};

}
