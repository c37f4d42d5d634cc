// What each kind of raid does over its target.
#pragma once
#include <cstdint>
#include <optional>

#include "core/unit_abilities.h"

namespace battle {

enum class PlaneTask : std::uint8_t {
  strike,  // flies once over the place it was sent to
  hunt,    // the same, but chooses its target itself
  patrol,  // scouts and fighters: crosses the map again and again
};

// What a plane does at the end of a leg, a straight part of its flight.
enum class PlaneAct : std::uint8_t { none, bomb, wingBombs, allBombs, parachute, strafe, strafeCentre };

// A plane flies in a straight line over its target. It does `act` over each cell from `from` to `to`, counted
// from the target (below 0: before it), but `centreAct` over the cell `centre`.
struct RaidPlan {
  PlaneTask task = PlaneTask::strike;
  int from = 0, to = 0;
  PlaneAct act = PlaneAct::bomb;
  std::optional<int> centre;
  PlaneAct centreAct = PlaneAct::none;

  bool needsTarget() const { return task == PlaneTask::strike; }
};

constexpr RaidPlan planOf(core::RaidKind kind) {
  using enum core::RaidKind;
  using Task = PlaneTask;
  using Act = PlaneAct;
  switch (kind) {
    case bomb:
      return {Task::strike, 0, 0, Act::bomb};
    case bombs:
      return {Task::strike, -3, 1, Act::bomb};
    case carpet:
      return {Task::strike, -7, 5, Act::wingBombs};
    case heavyCarpet:
      return {Task::strike, -5, 4, Act::wingBombs, 1, Act::allBombs};
    case strafe:
      return {Task::strike, -15, -5, Act::strafe, -10, Act::strafeCentre};
    case huntWithGuns:
      return {Task::hunt, -13, -7, Act::strafe, -10, Act::strafeCentre};
    case huntWithBombs:
      return {Task::hunt, -1, 1, Act::allBombs};
    case patrol:
      return {Task::patrol};
  }
  return {};
}

}
