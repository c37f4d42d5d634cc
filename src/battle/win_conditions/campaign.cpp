/*
 * Decides when a mission is won or lost, and what the player gets for it. Deaths, moves and
 * passing seconds can lead to judge(), which asks about the main goal and answers none while the
 * battle should go on; after the time limit, judgeAfterTime() decides instead. Only secondaryDone
 * is remembered between calls; the rest is counted afresh from the units and the referee's tally.
 * At the end, settle() adds the objectives reached and the surviving army to the outcome.
 */
#include "battle/win_conditions/campaign.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "battle/map.h"
#include "battle/referee.h"
#include "battle/script.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {

namespace {
using Kind = core::GoalKind;
constexpr double SHORTEST = 10;  // seconds; time limits up to this never end a mission
constexpr int RALLY = 10;        // seconds between two calls of Script::sendFriendsToAttack()
}

// Both references point into world.setup. `mission` must stay declared before `primary` in the
// class, because members are initialized in that order.
CampaignWinCondition::CampaignWinCondition(World& world)
    : world(world), mission(world.setup.mission), primary(mission.primary) {}

int CampaignWinCondition::living(int kind) const {
  int count = 0;
  for (const Unit* unit : std::as_const(world.units).of(Side::enemy))
    count += unit->alive() && unit->type->id == kind;
  return count;
}

int CampaignWinCondition::lossesBy(const Goal& goal) const {
  const Tally& tally = world.referee.tally();
  if (goal.kind == Kind::fewSupportLosses)
    return goal.unitKind ? countOf(tally.supportLosses, goal.unitKind) : tally.supportLossCount;
  return goal.unitKind ? countOf(tally.losses, goal.unitKind) : tally.armyLosses;
}

EndReason CampaignWinCondition::secondPassed() {
  if (mission.timeLimit > SHORTEST && world.referee.clock() > mission.timeLimit) return judgeAfterTime();
  // died() and moved() miss some changes. For example, an enemy may leave the zone, or appear inside it.
  const EndReason end = primary.zone ? judge() : EndReason::none;
  // Only missions without a time limit pass this test: timeLeft() is empty for them, whereas with
  // 0 seconds left it still holds a value. A clock of 30.4 gives 30 % 10 = 0 and calls the
  // friends, 31.4 doesn't.
  if (end == EndReason::none && !timeLeft() && int(world.referee.clock()) % RALLY == 0)
    world.script.sendFriendsToAttack();
  return end;
}

EndReason CampaignWinCondition::died(const Unit&) {
  // Checked before the goal, so the mission is lost with the last own unit even if the same death
  // fulfils the goal.
  if (!world.units.count(Side::own)) return EndReason::failArmy;
  // An emptied zone counts from the next second on.
  return primary.kind == Kind::reachEmptyZone ? EndReason::none : judge();
}

EndReason CampaignWinCondition::moved(const Unit& unit) {
  const int zone = world.map.zoneOf(unit.cell);
  if (!zone) return EndReason::none;
  const Goal& second = mission.secondary;
  if (zone == second.zone && (second.kind == Kind::reachZone || second.kind == Kind::reachEmptyZone))
    secondaryDone = secondaryDone || met(second);
  // Defenders may leave a zone for a moment, so a cleared one counts only at a death or after a second.
  return zone == primary.zone && primary.kind != Kind::clearZone ? judge() : EndReason::none;
}

// Whether the main goal is reached, or can't be reached any more.
EndReason CampaignWinCondition::judge() const {
  using enum EndReason;
  switch (primary.kind) {
    case Kind::holdZone:
      // Holding the zone never wins here; judgeAfterTime() grants that victory when the time is
      // up.
      return met(primary) ? none : failPrimary;
    case Kind::fewLosses:
    case Kind::fewSupportLosses: {
      const int lost = lossesBy(primary);
      // With a number of 3, the third loss fails the mission. With 0, the first one does, and
      // testing `lost` keeps the mission from failing before that.
      return lost && lost >= primary.number ? failPrimary : none;
    }
    case Kind::kills:
      return none;  // see judgeAfterTime()
    default:
      return met(primary) ? winPrimary : none;
  }
}

EndReason CampaignWinCondition::judgeAfterTime() const {
  using enum EndReason;
  switch (primary.kind) {
    case Kind::holdZone:
    case Kind::fewLosses:
    case Kind::fewSupportLosses:
      // judge() reports when one of these goals is broken, so lasting until the time limit is the
      // victory.
      return winPrimary;
    case Kind::kills:
      return met(primary) ? winPrimary : failPrimary;
    default:
      return failTimeout;
  }
}

bool CampaignWinCondition::met(const Goal& goal) const {
  switch (goal.kind) {
    case Kind::clearZone:
      return !world.units.inZone(goal.zone, Side::enemy);
    case Kind::destroyKind:
      return !living(goal.unitKind);
    case Kind::holdZone:
      return world.units.inZone(goal.zone, Side::enemy, goal.unitKind) <= goal.number;
    case Kind::fewLosses:
      return lossesBy(goal) <= goal.number;
    case Kind::fewSupportLosses:
      return !lossesBy(goal) || lossesBy(goal) < goal.number;
    case Kind::destroyAll:
      // Needs a survivor: if both sides are wiped out, the goal isn't reached.
      return world.units.count(Side::own) && !world.units.count(Side::enemy);
    case Kind::reachZone:
      return world.units.inZone(goal.zone, Side::own, goal.unitKind);
    case Kind::reachEmptyZone:
      return world.units.inZone(goal.zone, Side::own, goal.unitKind) &&
             !world.units.inZone(goal.zone, Side::enemy);
    case Kind::kills:
      return countOf(world.referee.tally().kills, goal.unitKind) >= goal.number;
    case Kind::none:
      return false;
  }
  return false;
}

std::optional<double> CampaignWinCondition::timeLeft() const {
  if (mission.timeLimit <= SHORTEST) return {};
  return std::max(0.0, mission.timeLimit - world.referee.clock());
}

std::optional<LostPlace> CampaignWinCondition::lostPlace() const {
  if (primary.kind != Kind::holdZone) return {};
  const auto places = world.map.level().middlesOf(primary.zone);
  const auto away = [](core::Cell a, core::Cell b) { return std::hypot(a.x - b.x, a.y - b.y); };
  for (const Unit* unit : std::as_const(world.units).of(Side::enemy)) {
    // Without the test for empty places, min_element() would return the end of the range, which
    // can't be dereferenced.
    if (!unit->alive() || world.map.zoneOf(unit->cell) != primary.zone || places.empty()) continue;
    return LostPlace{
        *std::ranges::min_element(places, {}, [&](core::Cell place) { return away(place, unit->cell); }),
        middleOf(places), unit->type->id};
  }
  return {};
}

void CampaignWinCondition::settle(Outcome& outcome) const {
  if (outcome.reason == EndReason::failPrimary) outcome.lostPlace = lostPlace();
  if (outcome.won) {
    const Tally& tally = outcome.tally;
    using enum core::Objective;
    if (outcome.reason == EndReason::winPrimary) outcome.reached.insert(victory);
    // The flag covers a zone that was reached earlier and has been left since; met() covers goals
    // that are true only now, at the end.
    if (secondaryDone || met(mission.secondary)) outcome.reached.insert(secondary);
    if (outcome.battleTime < mission.fastVictoryTime) outcome.reached.insert(fastVictory);
    // Strictly fewer: 4 lost and 5 destroyed count, 0 and 0 don't.
    if (tally.armyLosses < tally.killCount) outcome.reached.insert(fewerLosses);
    if (tally.armyLosses == 0) outcome.reached.insert(noLosses);
    std::ranges::set_difference(outcome.reached, mission.reachedBefore,
                                std::inserter(outcome.newlyReached, outcome.newlyReached.end()));
  }
  // Objectives count with a lent army, too, so this return comes after them.
  if (world.setup.isArmyLent) return;  // the game lent this army to the player
  outcome.survivors = world.referee.scorer().unitsLeft();
  outcome.survivors.merge(world.referee.scorer().planes());
}

}
