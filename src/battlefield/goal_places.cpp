#include "battlefield/goal_places.h"

#include <algorithm>
#include <cmath>

#include "battle/air_support.h"
#include "battle/facing.h"
#include "battle/map.h"
#include "battle/referee.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"

namespace battlefield {

using battle::Side, battle::Unit;
using core::GoalKind;

namespace {
// The greatest number of enemies that goalPlaces() and isSearching() treat as few.
constexpr std::size_t FEW = 5;
constexpr float TOGETHER = 6;    // cells; enemies this close to an arrow get no second arrow
constexpr float NEAR_GOAL = 10;  // cells; GoalPlace::isNear means that a unit is this close to the middle

float away(core::Cell a, core::Cell b) { return std::hypot(float(a.x - b.x), float(a.y - b.y)); }

struct Remaining {
  std::vector<const Unit*> enemies;  // enemies that have to fall
  std::vector<core::Cell> places;    // where to point the arrows
  bool mayHide = false;              // perhaps the player has to search for the enemies
};

// A house hides the soldiers inside.
bool isSeen(const battle::Battle& battle, const Unit& enemy) {
  return !enemy.isInside() && battle.vision().shows(Side::own, enemy);
}

bool isAnySeen(const battle::Battle& battle, const std::vector<const Unit*>& enemies) {
  return std::ranges::any_of(enemies, [&](const Unit* unit) { return isSeen(battle, *unit); });
}

void addGroups(std::vector<core::Cell>& places, const std::vector<const Unit*>& enemies) {
  for (const Unit* unit : enemies)
    if (std::ranges::none_of(places, [&](core::Cell place) { return away(place, unit->cell) <= TOGETHER; }))
      places.push_back(unit->cell);
}

const Unit* nearest(const battle::Battle& battle, const std::vector<const Unit*>& enemies) {
  const auto distance = [&](const Unit* enemy) {
    float least = 1e9f;
    for (const Unit* unit : battle.units().of(Side::own))
      if (unit->alive()) least = std::min(least, away(unit->cell, enemy->cell));
    return least;
  };
  return *std::ranges::min_element(enemies, {}, distance);
}

std::vector<GoalPlace> placesOf(const battle::Battle& battle) {
  const int zone = battle.setup().mission.primary.zone;
  std::vector<GoalPlace> places;
  if (!zone) return places;
  for (const core::Cell middle : battle.map().level().middlesOf(zone)) places.push_back({middle, {}});
  for (const Unit& unit : battle.units()) {
    if (!unit.alive() || places.empty()) continue;
    GoalPlace& here = *std::ranges::min_element(
        places, {}, [&](const GoalPlace& place) { return away(place.middle, unit.cell); });
    if (unit.side == Side::own && away(here.middle, unit.cell) <= NEAR_GOAL) here.isNear = true;
    if (battle.map().zoneOf(unit.cell) != zone) continue;
    if (unit.side == Side::enemy) here.enemies.push_back(&unit);
    if (unit.side == Side::own) here.isReached = true;
  }
  return places;
}

Remaining remainingOf(const battle::Battle& battle) {
  const battle::Goal& goal = battle.setup().mission.primary;
  const bool isKind = goal.kind == GoalKind::destroyKind;
  Remaining rest;
  if (isKind || goal.kind == GoalKind::destroyAll) {
    for (const Unit* unit : battle.units().of(Side::enemy))
      if (unit->alive() && (!isKind || unit->type->id == goal.unitKind)) rest.enemies.push_back(unit);
    rest.mayHide = true;
    if (rest.enemies.size() <= FEW)
      addGroups(rest.places, rest.enemies);
    else if (!isAnySeen(battle, rest.enemies))
      rest.places.push_back(nearest(battle, rest.enemies)->cell);
    return rest;
  }
  const auto places = placesOf(battle);
  for (const GoalPlace& place : places) {
    rest.enemies.insert(rest.enemies.end(), place.enemies.begin(), place.enemies.end());
    if (goal.kind == GoalKind::holdZone || (!place.enemies.empty() && !place.isReached))
      rest.places.push_back(place.middle);
    else
      addGroups(rest.places, place.enemies);
    const bool isNearlyTaken = place.enemies.empty() || (place.isReached && place.enemies.size() <= FEW);
    rest.mayHide = rest.mayHide || (goal.kind != GoalKind::holdZone && isNearlyTaken);
  }
  // When no enemy is left in the zone, a unit of the player still has to enter it.
  if (goal.kind == GoalKind::reachEmptyZone && rest.enemies.empty())
    for (const GoalPlace& place : places) rest.places.push_back(place.middle);
  return rest;
}
}

std::vector<GoalPlace> placesToTake(const battle::Battle& battle) {
  const GoalKind kind = battle.setup().mission.primary.kind;
  if (kind != GoalKind::clearZone && kind != GoalKind::reachEmptyZone) return {};
  return placesOf(battle);
}

namespace {
constexpr float BESIDE = 3;      // cells; an enemy this close to the middle of a place has reached it
constexpr float GATHERING = 14;  // cells; attackers gather within this distance of a place

// Seconds until the unit reaches the place; NEVER if it isn't on its way there.
float arrivalOf(const Unit& unit, core::Cell place) {
  constexpr float NEVER = 1e9f;
  if (!unit.path || unit.path->done() || unit.speed() <= 0) return NEVER;
  if (away(unit.path->cells.back(), place) > GATHERING) return NEVER;
  float length = 0;
  core::MapPoint from = unit.at;
  const auto go = [&](core::Cell cell) {
    length += battle::screenDistance(from, core::centre(cell));
    from = core::centre(cell);
    return away(cell, place) <= BESIDE;
  };
  if (std::ranges::none_of(std::span(unit.path->cells).subspan(unit.path->next), go)) go(place);
  return length / unit.speed();
}

// Whether this enemy waits near the place to attack it, or arrives soon.
bool threatens(const Unit& unit, core::Cell place) {
  constexpr float SOON = 20;  // seconds; early enough for the player to send help
  const bool waits = unit.duty && !unit.path && away(unit.cell, place) <= GATHERING;
  return waits || arrivalOf(unit, place) <= SOON;
}
// How much a unit counts as a guard or as an attacker.
int weight(const Unit& unit) { return unit.type->infantry() ? 1 : 3; }
bool isOnItsLastWay(const Unit& unit, core::Cell place) {
  return unit.path && !unit.path->cells.empty() && away(unit.path->cells.back(), place) <= BESIDE;
}
}

std::vector<Danger> placesInDanger(const battle::Battle& battle) {
  constexpr float GUARDED = 5;  // the player's units guard a place from at most this many cells away
  // The player loses as soon as one or two enemies are in the place. So the guards must have this many times the
  // weight() of the enemies that are about to enter.
  constexpr int SAFE = 2;
  const battle::Goal& goal = battle.setup().mission.primary;
  std::vector<Danger> places;
  if (goal.kind != GoalKind::holdZone) return places;
  const auto middles = battle.map().level().middlesOf(goal.zone);
  for (const core::Cell middle : middles) {
    int guards = 0, there = 0, coming = 0, gathering = 0;
    for (const Unit* unit : battle.units().of(Side::own))
      if (unit->alive() && away(unit->cell, middle) <= GUARDED) guards += weight(*unit);
    for (const Unit* unit : battle.units().of(Side::enemy)) {
      if (!unit->alive()) continue;
      there += away(unit->cell, middle) <= BESIDE;
      if (threatens(*unit, middle)) (isOnItsLastWay(*unit, middle) ? coming : gathering) += weight(*unit);
    }
    const bool isNow = there || SAFE * coming > guards;
    if (isNow || coming + gathering > guards)
      places.push_back({middle, isNow, sideOf(middle, battle::middleOf(middles))});
  }
  return places;
}

std::string_view sideOf(core::Cell place, core::Cell middle) {
  if (place == middle) return "";
  const core::ScenePoint way = core::toScene(core::centre(place - middle));
  if (std::abs(way.x) > std::abs(way.y)) return way.x > 0 ? "_east" : "_west";
  return way.y > 0 ? "_south" : "_north";
}

static std::vector<const Unit*> secondaryEnemies(const battle::Battle& battle) {
  const battle::Goal& goal = battle.setup().mission.secondary;
  if (goal.kind != GoalKind::destroyKind && goal.kind != GoalKind::clearZone) return {};
  std::vector<const Unit*> enemies;
  for (const Unit* unit : battle.units().of(Side::enemy))
    if (unit->alive() && (goal.kind == GoalKind::destroyKind ? unit->type->id == goal.unitKind
                                                             : battle.map().zoneOf(unit->cell) == goal.zone))
      enemies.push_back(unit);
  return enemies;
}

// In some missions with a place to hold, the enemies of the secondary objective never attack. So the player has
// to leave the place to beat them: while there is time, and while the place isn't in danger.
static bool isTimeForSortie(const battle::Battle& battle) {
  constexpr double LEAST = 60, MOST = 120;  // seconds until victory
  const auto left = battle.referee().timeLeft();
  return left && *left > LEAST && *left < MOST && placesInDanger(battle).empty() &&
         std::ranges::any_of(secondaryEnemies(battle), [](const Unit* enemy) { return !enemy->duty; });
}

bool isStarAtRisk(const battle::Battle& battle) {
  // In some missions, friends stand in a place from the start, or no enemy does. The first arrows of a battle
  // show only the main objective.
  constexpr double BEGINNING = 20'000;
  if (battle.time() < BEGINNING) return false;
  if (battle.setup().mission.reachedBefore.contains(core::Objective::secondary)) return false;
  if (battle.setup().mission.primary.kind == GoalKind::holdZone) return isTimeForSortie(battle);
  const auto places = placesToTake(battle);
  const auto isLeft = [](const GoalPlace& place) { return !place.enemies.empty(); };
  return (places.size() > 1 && std::ranges::count_if(places, isLeft) == 1) ||
         std::ranges::any_of(places, [&](const GoalPlace& place) {
           return isLeft(place) && (place.isReached || place.isNear);
         });
}

std::vector<PointedPlace> goalPlaces(const battle::Battle& battle) {
  std::vector<core::Cell> places = remainingOf(battle).places;
  const std::size_t main = places.size();
  if (isStarAtRisk(battle)) addGroups(places, secondaryEnemies(battle));
  std::vector<PointedPlace> pointed;
  for (const core::Cell place : places) pointed.push_back({core::centre(place), pointed.size() >= main});
  return pointed;
}

std::vector<PointedPlace> secondaryPlaces(const battle::Battle& battle) {
  std::vector<core::Cell> places;
  addGroups(places, secondaryEnemies(battle));
  std::vector<PointedPlace> pointed;
  for (const core::Cell place : places) pointed.push_back({core::centre(place), true});
  return pointed;
}

bool isSearching(const battle::Battle& battle) {
  const Remaining rest = battlefield::remainingOf(battle);
  return rest.mayHide && !rest.enemies.empty() && !isAnySeen(battle, rest.enemies);
}

bool isQuiet(const battle::Battle& battle) {
  if (battle.setup().mission.primary.kind == GoalKind::holdZone) return false;
  for (const battle::Plane& plane : battle.air().planes())
    if (plane.side == Side::own) return false;
  for (const Unit& unit : battle.units()) {
    if (!unit.alive()) continue;
    const bool isFiring = unit.target || unit.barrage.on || unit.seenMs > 0 || unit.gunSeenMs > 0;
    const bool isBusy = isFiring || unit.path || unit.busy();
    if (isBusy && (unit.side == Side::enemy ? isSeen(battle, unit) : unit.obeysPlayer())) return false;
  }
  return true;
}

}
