#pragma once
#include <string>
#include <variant>
#include <vector>

#include "battle/ids.h"
#include "core/geometry.h"

namespace battle {

// What a battle tells those who show it, count it or send it to another device. The simulation writes events into a list
// during a step and never waits for an answer; the view reads the list after each step.
namespace event {
struct UnitJoined { UnitId unit; };
struct UnitMoved { UnitId unit; core::Cell from, to; };                    // changed its cell
struct UnitLeft { UnitId unit; };                                          // gone without dying
struct UnitDied { UnitId unit, by; };
struct UnitHit { UnitId unit; float damage; bool pierced; };
enum class Weapon : std::uint8_t { gun, second, machineGun, mortar, rocket, grenade, charge, flame, salvo, barrage, antiAir };
struct Shot { UnitId by; Weapon weapon; core::MapPoint from, to; float flightMs; };
struct Burst { core::MapPoint at; float radius; Weapon weapon; };
struct BuildingStage { BuildingId building; int stage; };
struct GarrisonChanged { BuildingId building; };
struct PlaneArrived { PlaneId plane; };
struct PlaneGone { PlaneId plane; bool shotDown; };
struct MineLaid { MineId mine; };
struct MineGone { MineId mine; bool exploded; };
struct FogChanged { Side side; };
struct OrderRefused { Side side; std::string reason; };                    // text key for the player
struct ScriptFired { int eventId; };
struct ZoneChanged { int zone; };
struct Ended {};                                                           // read the outcome from the referee
}
using Event = std::variant<event::UnitJoined, event::UnitMoved, event::UnitLeft, event::UnitDied, event::UnitHit, event::Shot,
                           event::Burst, event::BuildingStage, event::GarrisonChanged, event::PlaneArrived,
                           event::PlaneGone, event::MineLaid, event::MineGone, event::FogChanged, event::OrderRefused,
                           event::ScriptFired, event::ZoneChanged, event::Ended>;

}
