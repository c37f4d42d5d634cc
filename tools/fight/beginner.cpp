/*
 * Gives orders to the player's own side in a battle, as simulated people would. TaughtPlayer::step
 * works in rounds: it picks its places at the first look, then lets each group attack what it sees
 * or walk to the front place. Once a unit has arrived and no group sees an enemy, the list turns
 * and march sends the groups on. The places stay in the object between calls, so one object serves
 * one battle.
 */
#include "beginner.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "battle/map.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"

namespace {
constexpr double LOOK_MS = 4000;
constexpr int NEAR = 5, SIGHT = 16;  // cells
}

// Groups take goals in ascending order of group number: with two goals, the third group gets the
// first goal again. `goals` must not be empty, because its size is the divisor.
void march(battle::Battle& battle, const std::vector<core::Cell>& goals) {
  std::map<int, std::vector<battle::UnitId>> groups;
  for (const auto* unit : battle.units().of(battle::Side::own)) groups[unit->group].push_back(unit->id);
  std::size_t next = 0;
  for (const auto& [group, units] : groups)
    battle.give({battle::Side::own, battle::Controller::local,
                 battle::order::Move{units, goals[next++ % goals.size()]}});
}

// Without start cells the result is a default cell; without a zone or matching enemy it is the
// start itself.
core::Cell hurriedTap(const battle::Battle& battle) {
  const auto& start = battle.map().level().spawn;
  if (start.empty()) return {};
  const core::Cell from = start[start.size() / 2];
  const battle::Goal& goal = battle.setup().mission.primary;
  std::vector<core::Cell> places = battle.map().level().middlesOf(goal.zone);
  if (places.empty())
    for (const auto* unit : battle.units().of(battle::Side::enemy))
      if (unit->alive() && (goal.kind != core::GoalKind::destroyKind || unit->type->id == goal.unitKind))
        places.push_back(unit->cell);
  if (places.empty()) return from;
  return *std::min_element(places.begin(), places.end(), [&](core::Cell a, core::Cell b) {
    return std::hypot(a.x - from.x, a.y - from.y) < std::hypot(b.x - from.x, b.y - from.y);
  });
}

void TaughtPlayer::step(battle::Battle& battle) {
  if (battle.time() < next) return;
  next = battle.time() + LOOK_MS;
  const auto& level = battle.map().level();
  if (places.empty()) {
    places = level.middlesOf(battle.setup().mission.primary.zone);
    const auto& cells = level.cellsOf(battle.setup().mission.primary.zone);
    const core::Cell shown = cells.empty() ? hurriedTap(battle) : cells[cells.size() / 2];
    std::sort(places.begin(), places.end(),
              [&](auto a, auto b) { return core::cellDistance(a, shown) < core::cellDistance(b, shown); });
    if (places.empty()) places = {shown};
  }
  const auto own = battle.units().of(battle::Side::own);
  // One living unit that stands still less than 5 cells away is enough; the others may still be on
  // their way.
  const bool isThere = std::any_of(own.begin(), own.end(), [&](const auto* unit) {
    return unit->alive() && !unit->path && core::cellDistance(unit->cell, places.front()) < NEAR;
  });
  std::map<int, std::vector<const battle::Unit*>> groups;
  for (const auto* unit : own)
    if (unit->alive() && !unit->isLedByComputer()) groups[unit->group].push_back(unit);
  bool isQuiet = true;
  for (const auto& [group, units] : groups) {
    std::vector<battle::UnitId> ids;
    for (const auto* unit : units) ids.push_back(unit->id);
    const auto give = [&](auto order) {
      battle.give({battle::Side::own, battle::Controller::local, std::move(order)});
    };
    // Distances count from the group's first living unit. The limit begins at 16 cells and shrinks
    // to the distance of the nearest enemy found so far.
    const battle::Unit* met = nullptr;
    for (const auto* enemy : battle.units().of(battle::Side::enemy))
      if (enemy->alive() && battle.vision().shows(battle::Side::own, *enemy) &&
          core::cellDistance(enemy->cell, units.front()->cell) <
              (met ? core::cellDistance(met->cell, units.front()->cell) : SIGHT))
        met = enemy;
    if (met) {
      isQuiet = false;
      // One unit with a living target is enough to leave the group's orders alone. The group still
      // counts as fighting, which delays the next place.
      if (std::any_of(units.begin(), units.end(),
                      [&](const auto* unit) { return battle.units().alive(unit->target) != nullptr; }))
        continue;
      if (met->building)
        give(battle::order::AttackBuilding{ids, met->building});
      else
        give(battle::order::AttackUnit{ids, met->id});
    } else if (std::none_of(units.begin(), units.end(), [](const auto* unit) { return bool(unit->path); }))
      give(battle::order::Move{ids, places.front()});
  }
  if (!isThere || !isQuiet) return;
  // A, B, C becomes B, C, A. A single place stays in front.
  std::rotate(places.begin(), places.begin() + 1, places.end());
  march(battle, {places.front()});
}
