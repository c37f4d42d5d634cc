// The protocol between the two devices of an online battle: peer-to-peer state synchronisation over a lossy
// line.
#pragma once
#include <array>
#include <variant>
#include <vector>

#include "battle/ids.h"
#include "battle/outcome.h"
#include "core/geometry.h"

namespace battle {

// Both devices simulate the whole battle, and each is the authority for its own player's units. Orders aren't
// sent, only their results: paths, positions, and salvos with their seeds. In a duel, damage is counted by
// the device for which the hit unit is an enemy. It reports the new hit points. Reports can only lower them,
// so a late report does no harm. The host is the authority for the zones and the end of the battle.
//
// Units have the same number on both devices. Sides are written from the receiver's point of view: the
// sender's own units are `enemy`, or `own` if the two players are partners. Cells and map points are the same
// on both. Only the end of the battle is acknowledged. Lasting states are sent again and again, and a
// repeated report changes nothing. Reports that make no sense are dropped.
//
// Reporter (reporter.h) writes them, Battle::applyReport() reads them.
namespace report {
struct Joined {
  int number = 0, kind = 0;
  Side side = Side::enemy;
  core::Cell cell;
  int group = 0;
};
struct SetOut {
  int number = 0;
  std::vector<core::Cell> path;
  int facing = 0;  // 0: unchanged
  BuildingId into;
};
struct Stands {  // every second; standing units every 3 s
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
  bool leaves = false;  // no remains, and no loss
};
struct InBuilding {
  int number = 0;
  BuildingId building;  // empty: came out
};
struct BuildingLost {
  BuildingId building;
};
struct InTrench {
  int number = 0;
  TrenchId trench;  // empty: left it
  int place = 0;    // counts from 0
};
struct Aboard {
  int number = 0, ship = 0;
};
struct Landed {
  int ship = 0;
};
struct Hooked {
  int tow = 0, gun = 0;  // gun 0: the tractor has released its gun
  float bar = 0;
};
struct Dug {
  int number = 0;
  bool in = false;
};
struct Deployed {
  int number = 0;
  bool ready = false;
};
struct Raised {  // a launcher's rails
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
// Planes that fly once over their target. Paratroopers land on `formation`, join `group` and get the numbers
// after `numbersAfter`, six for each plane. Seeds are below 2^53, so that a JSON number can hold them.
struct Raid {
  int kind = 0;
  Side side = Side::enemy;
  core::Cell target;
  int count = 1;
  std::vector<core::Cell> formation;
  int group = 0;
  int numbersAfter = 0;
  std::uint64_t seed = 0;
};
struct Patrol {
  int kind = 0;
  Side side = Side::enemy;
  std::uint64_t seed = 0;
};
// The guest's army is gone, or the guest surrenders. Sent until the host has ended the battle.
struct Beaten {
  bool surrenders = false;
};
// From the host, at least once a second: the owners of the five zones, and the seconds for which one side has
// held four of them. With an `end` (from the receiver's point of view) the host's battle has stopped, and
// `dead` lists the numbers of all dead units. The guest adds them to its own, ends in the same way and
// answers with the same `end` and its dead; then the host ends, too. So both have the same winner, zones and
// dead, even if reports were lost.
struct Score {
  std::array<Side, 5> zones{};
  int heldFor = 0;
  EndReason end = EndReason::none;
  std::vector<int> dead;
};
}
using Report =
    std::variant<report::Joined, report::SetOut, report::Stands, report::HitPoints, report::Died,
                 report::InBuilding, report::BuildingLost, report::InTrench, report::Aboard, report::Landed,
                 report::Hooked, report::Dug, report::Deployed, report::Raised, report::FiredAtCell,
                 report::MineLaid, report::Raid, report::Patrol, report::Beaten, report::Score>;

}
