#pragma once
#include <optional>
#include <variant>
#include <vector>

#include "battle/battle.h"
#include "battle/unit.h"

namespace battlefield {

// What lies under a finger, the uppermost thing first. At most one of them is set; nothing set: open ground.
struct PickedTarget {
  battle::UnitId unit;  // seen, and not one that the map should answer for (friendly units of a level)
  battle::BuildingId building;
  battle::TrenchId trench;
  std::optional<core::Cell> dock;  // a pin over a landing place of ships
  core::Cell cell;                 // always: the cell under the finger, maybe off the map
};

// What the next tap is for.
struct Aim {
  enum Kind { none, barrage, airStrike, tow } kind = none;
  int group = 0;  // airStrike: the wing that waits for its target
};

// The answer to a tap. Rules only: nothing is drawn, nothing is ordered yet.
struct TapAnswer {
  enum class Mark { none, move, attack, deny, partner } mark = Mark::none;
  std::optional<decltype(battle::Order::what)> order;
  std::optional<std::vector<battle::UnitId>> select;  // the new selection
  bool wholeGroup = false;                            // and everybody else of its group
  bool stopSelected = false;                          // the old selection drops what it does
  bool showDocks = false;
  bool keepAim = true;  // false: the aim is done
};

TapAnswer answerTap(const battle::Battle&, const std::vector<battle::UnitId>& selected, const Aim&,
                    const PickedTarget&);

}
