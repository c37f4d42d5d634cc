#include "beginner.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "battle/level.h"
#include "battle/map.h"
#include "battle/setup.h"
#include "battle/units.h"

void march(battle::Battle& battle, const std::vector<core::Cell>& goals) {
  std::map<int, std::vector<battle::UnitId>> groups;
  for (const auto* unit : battle.units().of(battle::Side::own)) groups[unit->group].push_back(unit->id);
  std::size_t next = 0;
  for (const auto& [group, units] : groups)
    battle.give(
        {battle::Side::own, battle::Origin::local, battle::order::Move{units, goals[next++ % goals.size()]}});
}

core::Cell spot(const battle::Battle& battle) {
  const auto& start = battle.map().level().spawn;
  if (start.empty()) return {};
  const auto nearest = [](const std::vector<core::Cell>& places, core::Cell from) {
    return *std::min_element(places.begin(), places.end(), [&](core::Cell a, core::Cell b) {
      return std::hypot(a.x - from.x, a.y - from.y) < std::hypot(b.x - from.x, b.y - from.y);
    });
  };
  const core::Cell from = start[start.size() / 2];
  const battle::Goal& goal = battle.setup().mission.primary;
  std::vector<core::Cell> rest = battle.map().level().cellsOf(goal.zone), part;
  if (rest.empty()) {
    for (const auto* unit : battle.units().of(battle::Side::enemy))
      if (unit->alive() && (goal.type != 2 || unit->type->id == goal.unitId)) part.push_back(unit->cell);
    return part.empty() ? from : nearest(part, from);
  }
  part = {nearest(rest, from)};
  core::Cell sum;
  for (std::size_t at = 0; at < part.size(); ++at) {
    const core::Cell cell = part[at];
    sum = sum + cell;
    std::erase_if(rest, [&](core::Cell near) {
      const bool touches = near != cell && std::abs(near.x - cell.x) <= 1 && std::abs(near.y - cell.y) <= 1;
      if (touches) part.push_back(near);
      return touches || near == cell;
    });
  }
  return nearest(part, {sum.x / int(part.size()), sum.y / int(part.size())});
}
