// Chooses the action buttons for the selected units.
#pragma once
#include <optional>
#include <vector>

#include "battle/unit.h"

namespace battlefield {

enum class Action : std::uint8_t {
  layMine,
  disembark,  // a carrier lets its soldiers out
  hook,       // a tractor waits for a tap on the gun that it shall tow
  unhook,
  packUp,       // guns: make them ready to be moved
  deploy,       // guns: make them ready to fire
  barrage,      // guns: the next tap on the map is the target
  stopBarrage,  // guns: also makes them ready to be moved
  leaveBuilding,
  lieDown,
  standUp,
  digIn,
  digOut,
  callPlanes,  // stays the last one, because it has several pictures
};

struct ActionButton {
  std::optional<Action> action;  // empty: the button that changes the formation
  int tier = 1;                  // 1: the lower place, 2: above it
  bool isIdle = false;           // grey: it only says why soldiers in a trench don't lie down
  bool operator==(const ActionButton&) const = default;
};

// Looks for these kinds of units in turn, and returns the buttons of the first kind that is selected:
// vehicles that lay mines, vehicles that carry soldiers, a tractor that is selected alone, guns in tow, other
// guns, infantry, other vehicles.
std::vector<ActionButton> chooseActions(const std::vector<const battle::Unit*>&);

}
