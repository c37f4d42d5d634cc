#pragma once
#include <array>
#include <variant>
#include <vector>

#include "battle/ids.h"
#include "battle/outcome.h"
#include "core/geometry.h"

namespace battle {

// What two devices that fight one battle tell each other.
//
// Both run all of it, and each answers for what its own player's units do. Orders don't travel, only what
// comes of them: ways, places, salvos with their seeds. Harm is counted by the device that sees the hit unit
// as an enemy, which tells the new hit points; they only fall by reports, so that a late one heals nobody.
// Zones and the end are the host's word.
//
// Units go by their number, which both devices share. Sides are written as the receiver sees them, so the
// sender's own units are `enemy`, or `own` where the two are partners. Cells and map points mean the same on
// both. Nothing is acknowledged: whatever lasts is told again and again, and told twice changes nothing. A
// report that makes no sense where it arrives is dropped.
//
// Reporter (reporter.h) writes them, Battle::accept() reads them.
// clang-format off
namespace report {
struct Joined { int number = 0, kind = 0; Side side = Side::enemy; core::Cell cell; int group = 0; };
struct SetOut { int number = 0; std::vector<core::Cell> way; int facing = 0; BuildingId into; };  // facing 0: as it is
struct Stands { int number = 0; core::MapPoint at; float hp = 0; int stepsLeft = 0; int facing = 0; };  // once a second
struct HitPoints { int number = 0; float hp = 0; };
struct Died { int number = 0; bool leaves = false; };                     // leaves: without remains, nobody's loss
struct InBuilding { int number = 0; BuildingId building; };               // empty: came out
struct BuildingLost { BuildingId building; };
struct InTrench { int number = 0; TrenchId trench; int place = 0; };      // empty: left it; place counts from 0
struct Aboard { int number = 0, ship = 0; };
struct Landed { int ship = 0; };
struct Hooked { int tow = 0, gun = 0; float bar = 0; };                   // gun 0: let go
struct Dug { int number = 0; bool in = false; };
struct Deployed { int number = 0; bool ready = false; };
struct Raised { int number = 0; bool up = false; int facing = 0; };       // a launcher's rails
struct FiredAtCell { int number = 0; core::Cell cell; std::uint64_t seed = 0; int facing = 0; };
struct MineLaid { Side side = Side::enemy; core::MapPoint at; float damage = 0; };
// Planes that fly once over their target. Men who jump land on `formation`, join `group` and take the numbers that
// follow `numbersAfter`, six for each plane. Seeds are below 2^53, so a plain number in a message carries them.
struct Raid { int kind = 0; Side side = Side::enemy; core::Cell target; int count = 1; std::vector<core::Cell> formation; int group = 0; int numbersAfter = 0; std::uint64_t seed = 0; };
struct Patrol { int kind = 0; Side side = Side::enemy; std::uint64_t seed = 0; };
// The guest's army is gone, or he gives up. Told until the host has ended the battle.
struct Beaten { bool surrenders = false; };
// From the host, once a second: who owns the five zones, and for how many seconds one side has held four of them.
// With an `end` (as the receiver has to end it) his battle stands still, and `dead` holds the numbers of all the
// dead. The guest adds them to his own, ends alike and answers with the same `end` and his dead; then the host
// ends, too. So both have the same winner, the same zones and the same dead, whatever was lost on the way.
struct Score { std::array<Side, 5> zones{}; int heldFor = 0; EndReason end = EndReason::none; std::vector<int> dead; };
}
using Report = std::variant<report::Joined, report::SetOut, report::Stands, report::HitPoints, report::Died, report::InBuilding,
                            report::BuildingLost, report::InTrench, report::Aboard, report::Landed, report::Hooked, report::Dug,
                            report::Deployed, report::Raised, report::FiredAtCell, report::MineLaid, report::Raid, report::Patrol,
                            report::Beaten, report::Score>;
// clang-format on

}
