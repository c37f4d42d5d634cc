#pragma once
#include <optional>
#include <vector>

#include "battle/unit.h"

namespace battlefield {

// What the selected units can do beside moving and attacking.
enum class Action : std::uint8_t {
  mine,
  desant,  // a carrier lets its men out
  hook,    // a tow waits for a gun to fetch
  unhook,
  transport,  // guns: hitched up
  shot,       // guns: ready to fire
  longshot,   // the next tap on the map is a target
  cancel,     // of a barrage
  leave,      // a house
  lie,
  stand,
  bury,
  move,  // out of the hole
  airstrike,
  scout_plane,
};

// A button of the panel in the lower left corner. Tier 1 is the lower place, tier 2 the one above.
struct ActionButton {
  std::optional<Action> action;  // none: the button that spreads the group out
  int tier = 1;
  bool isIdle = false;  // only keeps its place
  bool operator==(const ActionButton&) const = default;
};

// The buttons for a selection; the first family that has something to offer decides.
std::vector<ActionButton> chooseActions(const std::vector<const battle::Unit*>&);

}
