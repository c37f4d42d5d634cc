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
  const core::Cell from = start[start.size() / 2];
  const battle::Goal& goal = battle.setup().mission.primary;
  std::vector<core::Cell> places = battle.map().level().middlesOf(goal.zone);
  if (places.empty())
    for (const auto* unit : battle.units().of(battle::Side::enemy))
      if (unit->alive() && (goal.kind != core::GoalKind::destroyKind || unit->type->id == goal.unitId))
        places.push_back(unit->cell);
  if (places.empty()) return from;
  return *std::min_element(places.begin(), places.end(), [&](core::Cell a, core::Cell b) {
    return std::hypot(a.x - from.x, a.y - from.y) < std::hypot(b.x - from.x, b.y - from.y);
  });
}
