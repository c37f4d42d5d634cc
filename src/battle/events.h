// What has happened in a battle. The view, the statistics and the reports to the other device read these
// events after each step. Lasting states, such as lying or burning, are read from the unit itself.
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
struct Searched { UnitId unit; core::Cell from, to; };                     // a path was searched; SetOut follows if one was found
struct NoWay { UnitId unit; core::Cell to; };                              // no path leads to its destination
struct SetOut { UnitId unit; };                                            // a path was found: see unit.way
struct UnitMoved { UnitId unit; core::Cell from, to; };
struct UnitLeft { UnitId unit; };                                          // left the battle alive: no wreck, no body
struct UnitDied { UnitId unit, by; };                                      // a body or wreck stays, unless the unit was in a house or ship
struct UnitHit { UnitId unit; float damage; };                             // 0: the armour held
struct UnitHealed { UnitId unit; };

// A shot has left the barrel. flightMs 0: it hits at once; otherwise a Projectile flies and ends in a Burst.
// `plane` has fired the shot or, if `by` is set, is its target. barrel 1: the second turret. `building`: the
// house from whose window the unit fires.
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
struct PlaneComing { PlaneId plane; };                                     // was called, but can't be seen yet
struct PlaneArrived { PlaneId plane; };                                    // can be seen from now on
struct PlaneHit { PlaneId plane; };                                        // damaged, but not shot down
struct PlaneGone { PlaneId plane; Side side; int kind; core::MapPoint at; bool shotDown; Origin origin; };
struct MineLaid { MineId mine; };
struct FogChanged { Side side; };
struct OrderRefused { Side side; std::string reason; };
struct ScriptFired { int eventId; };
struct ZoneChanged { int zone; };
struct FlagRaised { int zone; Side side; };                                // its flag has reached the top
struct ZoneReady { int zone; Side owner; };                                // the owner may call the units that are ready
struct Ended {};                                                           // read the outcome from the referee
}
using Event = std::variant<event::UnitJoined, event::Searched, event::NoWay, event::SetOut, event::UnitMoved, event::UnitLeft, event::UnitDied,
                           event::UnitHit, event::UnitHealed, event::Shot, event::FiredAtCell, event::Sparks, event::Burst, event::BuildingStage,
                           event::GarrisonChanged, event::SpokenOfDead, event::RaidCalled, event::PatrolCalled, event::PlaneComing, event::PlaneArrived, event::PlaneHit, event::PlaneGone, event::MineLaid,
                           event::FogChanged, event::OrderRefused, event::ScriptFired, event::ZoneChanged, event::FlagRaised, event::ZoneReady,
                           event::Ended>;
// clang-format on

}
