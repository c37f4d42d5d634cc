// Peer-to-peer synchronisation of an online battle: the reports that the two devices send to each other. Some
// reports get lost.
#pragma once
#include <array>
#include <variant>
#include <vector>

#include "battle/ids.h"
#include "battle/outcome.h"
#include "core/geometry.h"

namespace battle {

// The state of the connection to the other device.
enum class Connection : std::uint8_t {
  none,       // no other device, or the connection to it is lost
  connected,  // see countsHit() (counts_hit.h)
  silent,     // no message for some seconds: this device also counts the damage to its own player's units
};

// Both devices simulate the whole battle. Each device decides about its own player's units. It doesn't send
// their orders, only the results: paths, positions, targets, and salvos with their seeds. In a battle for zones,
// each device counts the hits on the other player's units (counts_hit.h) and reports the new hit points. A report
// can only lower hit points, so a late report does no harm. The host decides who owns the zones and when the
// battle ends.
//
// A unit has the same `number` on both devices. Sides are written from the receiver's point of view: the
// sender's own units are `enemy`, or `own` if the two players are partners. Cells and map points are the same
// on both devices.
//
// Only the end of the battle is confirmed by the receiver. Lasting states, such as a unit in a house, are sent
// again and again. A repeated report changes nothing. report_limits.h says which reports are refused.
//
// Reporter (reporter.h) writes the reports, Battle::applyReport() reads them.
namespace report {
struct Joined {
  int number = 0, kind = 0;
  Side side = Side::enemy;
  core::Cell cell;
};
struct SetOut {
  int number = 0;
  std::vector<core::Cell> path;
  int facing = 0;  // 0: unchanged
  BuildingId into;
};
// Where a unit is. Sent every second, or every 3 s while position and hit points stay the same.
struct UnitPlace {
  int number = 0;
  core::MapPoint at;
  float hp = 0;
  int stepsLeft = 0;
  int facing = 0;
};
struct HitPoints {
  int number = 0;
  float hp = 0;
};
struct Died {
  int number = 0;
  bool leaves = false;  // the unit hasn't died, but has left the battle
};
struct InBuilding {
  int number = 0;
  BuildingId building;  // empty: the soldier is outside
};
struct BuildingLost {
  BuildingId building;
};
struct InTrench {
  int number = 0;
  TrenchId trench;  // empty: the soldier is in no trench
  int place = 0;    // counts from 0
};
struct Aboard {
  int number = 0, ship = 0;
};
struct Landed {
  int ship = 0;
};
struct Hooked {
  int tractor = 0, gun = 0;  // gun 0: the tractor pulls no gun
  float bar = 0;
};
struct Dug {
  int number = 0;
  bool in = false;
};
struct Lying {  // only by order: the device that counts the hits knows when a soldier takes cover
  int number = 0;
  bool down = false;
};
struct Aimed {  // only by order: by themselves, units nearly always choose the same target on both devices
  int number = 0, target = 0;
};
struct Deployed {
  int number = 0;
  bool ready = false;
};
struct Raised {  // whether a launcher's rails are raised
  int number = 0;
  bool up = false;
  int facing = 0;
};
struct FiredAtCell {
  int number = 0;
  core::Cell cell;
  std::uint64_t seed = 0;
  int facing = 0;
};
struct MineLaid {
  Side side = Side::enemy;
  core::MapPoint at;
  float damage = 0;
};
// Planes that fly once over their target. Paratroopers land on `landingCells` and join `group`. Each plane
// reserves six unit numbers for its paratroopers, beginning with `numbersAfter` + 1. Seeds are below 2^53, so
// that a JSON number can hold them.
struct Raid {
  int kind = 0;
  Side side = Side::enemy;
  core::Cell target;
  int count = 1;
  std::vector<core::Cell> landingCells;
  int group = 0;
  int numbersAfter = 0;
  std::uint64_t seed = 0;
};
struct Patrol {
  int kind = 0;
  Side side = Side::enemy;
  std::uint64_t seed = 0;
};
// The guest's army is gone, or the guest surrenders. Repeated until the host has ended the battle.
struct Beaten {
  bool surrenders = false;
};
// The host sends the owners of the five zones, and the seconds for which one side has held four of them. It
// sends them about once a second, and at once when a zone gets a new owner.
//
// `end` means that the host's battle has stopped. `dead` then contains the numbers of all dead units. The guest
// kills these units too, ends its battle, and answers with `end` and its own dead units. The host kills those
// and ends its battle. So both devices get the same winner, zones and dead units, even if reports were lost.
// Sides and `end` are written from the receiver's point of view.
struct Score {
  std::array<Side, 5> zones{};
  int heldFor = 0;
  EndReason end = EndReason::none;
  std::vector<int> dead;
};
}
using Report = std::variant<report::Joined, report::SetOut, report::UnitPlace, report::HitPoints,
                            report::Died, report::InBuilding, report::BuildingLost, report::InTrench,
                            report::Aboard, report::Landed, report::Hooked, report::Dug, report::Lying,
                            report::Aimed, report::Deployed, report::Raised, report::FiredAtCell,
                            report::MineLaid, report::Raid, report::Patrol, report::Beaten, report::Score>;

}
