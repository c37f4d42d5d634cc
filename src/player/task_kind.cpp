/*
 * Looks up by id how progress towards an objective is tallied and shown, in a constant array whose
 * rows live as long as the program, so callers may keep the returned reference.
 */
#include "player/task_kind.h"

#include <algorithm>
#include <array>

namespace player {

const TaskKind& taskKind(int id) {
  using Kind = TaskKind;
  using enum TaskKind::Tally;
  using enum TaskKind::Look;
  using enum store::Currency;
  // Values left out take the defaults of TaskKind: a row with just an id adds up the reported
  // values, shows progress and goal, and costs nothing.
  static constexpr auto KINDS = std::to_array<TaskKind>({
      {Kind::huntWins},
      {Kind::onlineWins},
      {Kind::clanWars, wars},
      {Kind::headquarters, maximum, goal, {}, "gui/building/hq-"},
      {Kind::airfield, maximum, goal, {}, "gui/building/airfield-"},
      {Kind::leadership, sum, goal},
      {Kind::mission, maximum, goalOnPicture},
      {Kind::coins, sum, goal, balance},
      {Kind::steel, sum, goal, store::Currency::steel},
      {Kind::soldiers, sum, goal, store::Currency::soldiers},
      {Kind::baseArmyWins},
      {Kind::winsInRow, last},
      {Kind::laboratory, maximum, goal},
      {Kind::tankFactory, maximum, goal},
      {Kind::artilleryFactory, maximum, goal},
      {Kind::warehouse, maximum, goal},
      {Kind::vehicles},
      {Kind::infantry},
      {Kind::artillery},
  });
  // Returned for ids without a row, so callers need no null check. Its id is 0, which no kind has,
  // since they start at 1.
  static constexpr TaskKind UNKNOWN;
  const auto found = std::ranges::find(KINDS, id, &TaskKind::id);
  return found == KINDS.end() ? UNKNOWN : *found;
}

}
