#pragma once
#include <variant>
#include <vector>

#include "battle/ids.h"
#include "core/geometry.h"

namespace battle {
struct World;

// Both devices of an online battle run all of it, and each answers for what its own player's units do.
// This is what the other one reports about them. Units go by their number, which both devices share;
// a report about a unit that isn't here, or is dead, changes nothing.
// Hit points only fall by reports, so that a late one heals nobody.
//
// What this device has to report in turn is told by a Reporter.
// clang-format off
namespace report {
struct Joined { int number = 0, kind = 0; Side side = Side::enemy; core::Cell cell; int group = 0; bool computer = false; };
struct SetOut { int number = 0; std::vector<core::Cell> way; int facing = 0; BuildingId into; };  // facing 0: as it is
struct Stands { int number = 0; core::MapPoint at; float hp = 0; int stepsLeft = 0; int facing = 0; };  // once a second
struct HitPoints { int number = 0; float hp = 0; };
struct Died { int number = 0; bool leaves = false; };                     // leaves: by script, nobody's loss
struct InBuilding { int number = 0; BuildingId building; };               // empty: came out
struct BuildingLost { BuildingId building; };
struct InTrench { int number = 0; TrenchId trench; int place = 0; };      // empty: left it
struct Aboard { int number = 0, ship = 0; };
struct Landed { int ship = 0; };
struct Hooked { int tow = 0, gun = 0; float bar = 0; };                   // gun 0: let go
struct Dug { int number = 0; bool in = false; };
struct Deployed { int number = 0; bool ready = false; };
struct Raised { int number = 0; bool up = false; int facing = 0; };       // a launcher's rails
struct FiredAtCell { int number = 0; core::Cell cell; std::uint64_t seed = 0; int facing = 0; };
struct MineLaid { Side side = Side::enemy; core::MapPoint at; float damage = 0; };
struct Raid { int kind = 0; Side side = Side::enemy; core::Cell target; int count = 1; std::vector<core::Cell> formation; int firstNumber = 0; std::uint64_t seed = 0; };
struct Patrol { int kind = 0; Side side = Side::enemy; std::uint64_t seed = 0; };
}
using Report = std::variant<report::Joined, report::SetOut, report::Stands, report::HitPoints, report::Died, report::InBuilding,
                            report::BuildingLost, report::InTrench, report::Aboard, report::Landed, report::Hooked, report::Dug,
                            report::Deployed, report::Raised, report::FiredAtCell, report::MineLaid, report::Raid, report::Patrol>;
// clang-format on

void accept(World&, const Report&);

}
