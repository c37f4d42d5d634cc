// Events of the battle, for views, statistics and the other device. The simulation writes them into a list
// during a step and never waits for an answer; the view reads the list after each step. Lasting states
// (lying, burning, digging, aboard) are read from the unit itself.
// clang-format off
#pragma once
#include <string>
#include <variant>
#include <vector>

#include "battle/ids.h"
#include "battle/munitions.h"
#include "core/geometry.h"

namespace battle {

namespace event {
struct UnitJoined { UnitId unit; };
struct Searched { UnitId unit; core::Cell from, to; };                     // a path search for this unit; SetOut follows if it succeeds
struct NoWay { UnitId unit; core::Cell to; };                              // no path leads to its destination
struct SetOut { UnitId unit; };                                            // a path was found: see unit.way
struct UnitMoved { UnitId unit; core::Cell from, to; };                    // changed its cell
struct UnitLeft { UnitId unit; };                                          // left the battle alive: no wreck, no body
struct UnitDied { UnitId unit, by; };                                      // leaves remains unless hidden
struct UnitHit { UnitId unit; float damage; };                             // 0: the armour holds
struct UnitHealed { UnitId unit; };

// A shot leaves the barrel. flightMs 0: it hits at once. Otherwise a Projectile flies and ends in a Burst;
// draw it from Battle::projectiles() or from this event. Shots of planes have no unit.
// barrel 1: the second turret. Shots out of a house start at `building`'s window.
struct Shot { UnitId by; PlaneId plane; Munition munition; core::MapPoint from, to; float flightMs = 0; int barrel = 0; BuildingId building; };
struct FiredAtCell { UnitId by; core::Cell cell; std::uint64_t seed; };     // salvo or barrage; the other device repeats it with this seed
struct Sparks { UnitId on; bool house; };                                  // bullets that hit steel, or the wall around this unit
struct Burst { core::MapPoint at; float radius; Munition munition; };      // explosion on the ground

struct BuildingStage { BuildingId building; int stage; };
struct GarrisonChanged { BuildingId building; };
struct SpokenOfDead { int number; };                                       // the other device reports about a dead unit as if it were alive
// Planes were called. The other device repeats the call with this seed.
struct RaidCalled { Origin origin; int kind; Side side; core::Cell target; int count; std::vector<core::Cell> formation; int group, numbersAfter; std::uint64_t seed; };
struct PatrolCalled { Origin origin; int kind; Side side; std::uint64_t seed; };
struct PlaneComing { PlaneId plane; };                                     // called; the first enemy plane triggers the alarm
struct PlaneArrived { PlaneId plane; };                                    // can be seen from now on
struct PlaneHit { PlaneId plane; };                                        // a flak cloud near it
struct PlaneGone { PlaneId plane; Side side; int kind; core::MapPoint at; bool shotDown; Origin origin; };
struct MineLaid { MineId mine; };
struct FogChanged { Side side; };
struct OrderRefused { Side side; std::string reason; };                    // text key for the player
struct ScriptFired { int eventId; };
struct ZoneChanged { int zone; };
struct FlagRaised { int zone; Side side; };                                // has arrived at the top
struct ZoneReady { int zone; Side owner; };                                // its owner may call reinforcements
struct Ended {};                                                           // read the outcome from the referee
}
using Event = std::variant<event::UnitJoined, event::Searched, event::NoWay, event::SetOut, event::UnitMoved, event::UnitLeft, event::UnitDied,
                           event::UnitHit, event::UnitHealed, event::Shot, event::FiredAtCell, event::Sparks, event::Burst, event::BuildingStage,
                           event::GarrisonChanged, event::SpokenOfDead, event::RaidCalled, event::PatrolCalled, event::PlaneComing, event::PlaneArrived, event::PlaneHit, event::PlaneGone, event::MineLaid,
                           event::FogChanged, event::OrderRefused, event::ScriptFired, event::ZoneChanged, event::FlagRaised, event::ZoneReady,
                           event::Ended>;
// clang-format on

}
