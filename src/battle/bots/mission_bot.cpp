#include "battle/bots/mission_bot.h"

#include <algorithm>
#include <cmath>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/path_finder.h"
#include "battle/referee.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"

namespace battle {

namespace {
using core::cellDistance;
using Kind = core::GoalKind;
constexpr double COMMAND_MS = 1000, STAGE_MS = 25000, TARGET_MS = 8000, FORGET_MS = 120000;
constexpr int STAGE = 9;     // the army moves about this many cells in one stage
constexpr int TOGETHER = 6;  // cells: a unit this near to the place where it was sent has arrived
constexpr int GUARD = 16;    // cells: a unit that guards a place attacks an enemy this near to the unit
constexpr int SAFE = 4;      // cells: strongestGroup() returns no cell nearer than this to a unit of the bot

std::vector<UnitId> idsOf(const std::vector<const Unit*>& units) {
  std::vector<UnitId> ids;
  for (const Unit* unit : units) ids.push_back(unit->id);
  return ids;
}

// The median cell. Unlike the average, it doesn't follow a few units that lag behind.
core::Cell middleOf(const std::vector<const Unit*>& units) {
  std::vector<int> x, y;
  for (const Unit* unit : units) {
    x.push_back(unit->cell.x);
    y.push_back(unit->cell.y);
  }
  auto half = std::ptrdiff_t(units.size() / 2);
  std::nth_element(x.begin(), x.begin() + half, x.end());
  std::nth_element(y.begin(), y.begin() + half, y.end());
  return {x[std::size_t(half)], y[std::size_t(half)]};
}
}

MissionBot::MissionBot(Side side, Controller controller, int reinforcements)
    : side(side), controller(controller), reinforcements(reinforcements) {}

void MissionBot::step(Battle& battle) {
  if (battle.time() < next || battle.over()) return;
  next = battle.time() + COMMAND_MS;
  observe(battle);
  if (reinforcements > 0 && side == Side::own && battle.time() > 60000 && battle.mayReinforce()) {
    --reinforcements;
    give(battle, order::Reinforce{});
  }
  const Army army = muster(battle);
  if (army.body.empty()) return bombard(battle, army);

  const Goal& goal = battle.setup().mission.primary;
  if (goal.kind == Kind::holdZone) {
    bombard(battle, army);
    return guard(battle, army, battle.map().level().middlesOf(goal.zone));
  }
  auto enemy = nearest(army.middle, goal.kind == Kind::destroyKind ? goal.unitKind : 0);
  auto close = nearest(army.middle);
  if (close != known.end() &&
      cellDistance(close->second.cell, army.middle) * GROUND_PER_CELL < army.reach + 6 * GROUND_PER_CELL)
    enemy = close;
  // The army fights only an enemy that is near and was seen lately. Otherwise it goes where objective() says.
  const bool contact =
      enemy != known.end() && battle.time() - enemy->second.seen < 2 * TARGET_MS &&
      cellDistance(enemy->second.cell, army.middle) * GROUND_PER_CELL < army.reach + 6 * GROUND_PER_CELL;
  placeGuns(battle, army, contact);
  bombard(battle, army);
  if (contact)
    fight(battle, army, enemy->first, enemy->second);
  else if (auto to = objective(battle, army))
    advance(battle, army, *to);
}

void MissionBot::observe(const Battle& battle) {
  const auto& vision = battle.vision();
  const auto& field = vision.field(side);
  if (explored.width() != field.width()) explored = core::Grid<std::uint8_t>(field.width(), field.height());
  for (std::size_t cell = 0; cell < field.all().size(); ++cell) explored.all()[cell] |= field.all()[cell];

  for (const Unit* unit : battle.units().of(other(side))) {
    if (!unit->alive() || unit->carriedBy || !vision.shows(side, *unit)) continue;
    if (unit->type->reach() <= 0 && !unit->type->firesAtCells() &&
        battle.setup().mission.primary.kind != Kind::destroyAll)
      continue;
    known[unit->id] = {unit->cell, unit->building,
                       unit->hp * std::max(unit->type->gun.damage, unit->type->lightGun.damage),
                       battle.time(), unit->type->id};
  }
  std::erase_if(known, [&](const auto& entry) {
    const auto& [id, enemy] = entry;
    // The cell is visible, and the enemy isn't there any more.
    const bool gone = enemy.seen < battle.time() && vision.sees(side, enemy.cell);
    return gone || !battle.units().alive(id) || battle.time() - enemy.seen > FORGET_MS;
  });
}

MissionBot::Army MissionBot::muster(const Battle& battle) const {
  Army army;
  for (const Unit* unit : battle.units().of(side)) {
    if (!unit->alive() || unit->carriedBy || unit->pulledBy || unit->busy() ||
        (unit->isLedByComputer() && controller == Controller::local))
      continue;
    auto& part = unit->type->firesAtCells() ? army.batteries
                 : unit->type->deployable() ? army.guns
                                            : army.body;
    if (&part == &army.body && (unit->type->speed <= 0 || unit->type->ship)) continue;
    part.push_back(unit);
  }
  if (army.body.empty() && !army.guns.empty()) army.body.swap(army.guns);
  if (army.body.empty()) return army;
  measure(army);
  return army;
}

void MissionBot::measure(Army& army) {
  army.middle = middleOf(army.body);
  army.reach = 0;
  for (const Unit* unit : army.body) army.reach = std::max(army.reach, unit->type->reach());
}

MissionBot::Enemies::const_iterator MissionBot::nearest(core::Cell from, int kind) const {
  auto best = known.end();
  for (auto enemy = known.begin(); enemy != known.end(); ++enemy)
    if ((!kind || enemy->second.kind == kind) &&
        (best == known.end() ||
         cellDistance(enemy->second.cell, from) < cellDistance(best->second.cell, from)))
      best = enemy;
  return best;
}

std::optional<core::Cell> MissionBot::objective(const Battle& battle, const Army& army) {
  const Goal& goal = battle.setup().mission.primary;
  const auto& zone = battle.map().level().cellsOf(goal.zone);
  const bool hold = goal.kind == Kind::fewLosses || goal.kind == Kind::fewSupportLosses;
  if (hold) return {};  // these goals allow few losses: wait for the enemy
  const bool knowsPlace = !forgetful;
  if (knowsPlace && (goal.kind == Kind::clearZone || goal.kind == Kind::reachEmptyZone)) {
    for (const auto& [id, enemy] : known)
      if (battle.map().zoneOf(enemy.cell) == goal.zone) return enemy.cell;
    if (!zone.empty())
      if (auto cell = unexplored(battle, army.middle, zone)) return cell;
    for (const core::Cell cell : zone) explored[cell] = 0;  // an enemy may still be there, so search again
  }
  if (knowsPlace && (goal.kind == Kind::reachZone || goal.kind == Kind::reachEmptyZone)) {
    std::optional<core::Cell> closest;
    for (const core::Cell cell : zone)
      if (battle.map().passable(cell) && !isGivenUp(cell) &&
          (!closest || cellDistance(cell, army.middle) < cellDistance(*closest, army.middle)))
        closest = cell;
    if (closest) return closest;
  }
  if (goal.kind == Kind::destroyKind)
    if (auto wanted = nearest(army.middle, goal.unitKind); wanted != known.end()) return wanted->second.cell;
  if (auto any = nearest(army.middle); any != known.end()) return any->second.cell;
  if (forgetful)
    if (auto house = unseenHouse(battle, army.middle)) return house;
  auto cell = unexplored(battle, army.middle, {});
  if (!cell) {  // everything has been seen, and no enemy is known: search again
    explored.fill(0);
    givenUp.clear();
  }
  return cell;
}

bool MissionBot::isGivenUp(core::Cell cell) const {
  return std::any_of(givenUp.begin(), givenUp.end(),
                     [&](auto other) { return cellDistance(other, cell) <= 2; });
}

// The nearest cell that lies in front of a house and that the bot hasn't seen yet. The bot knows where all
// houses stand, because fog doesn't hide them.
std::optional<core::Cell> MissionBot::unseenHouse(const Battle& battle, core::Cell from) const {
  std::vector<core::Cell> doors;
  for (const auto& house : battle.map().level().buildings) doors.push_back(house.cell);
  return doors.empty() ? std::nullopt : unexplored(battle, from, doors);
}

// The nearest cell of `within` that the bot hasn't seen yet. If `within` is empty, looks at the whole map,
// but only at every fourth row and column.
std::optional<core::Cell> MissionBot::unexplored(const Battle& battle, core::Cell from,
                                                 const std::vector<core::Cell>& within) const {
  std::optional<core::Cell> best;
  auto consider = [&](core::Cell cell) {
    if (explored.at(cell) || !battle.map().passable(cell) ||
        (best && cellDistance(cell, from) >= cellDistance(*best, from)))
      return;
    if (!isGivenUp(cell)) best = cell;
  };
  for (auto cell : within) consider(cell);
  if (within.empty())
    for (int y = 3; y <= explored.height(); y += 4)
      for (int x = 3; x <= explored.width(); x += 4) consider({x, y});
  return best;
}

void MissionBot::fight(Battle& battle, const Army& army, UnitId id, const Enemy& enemy) {
  bool same = id == assignment.target, again = !same || battle.time() - assignment.targetSince > TARGET_MS;
  assignment.target = id;
  std::vector<const Unit*> idle, blocked;
  for (const Unit* unit : army.body) {
    if (battle.units().alive(unit->target) || (!again && unit->path)) continue;
    const bool tooFar = unit->type->deployable() &&
                        cellDistance(unit->cell, enemy.cell) * GROUND_PER_CELL > unit->type->reach();
    ((same && !unit->path) || tooFar ? blocked : idle).push_back(unit);
  }
  if (!again || (idle.empty() && blocked.empty())) return;
  assignment.targetSince = battle.time();
  assignment.goal = {};
  deploy(battle, idle, true);  // an army that has only guns fights with them, so they get ready to fire
  deploy(battle, blocked, false);
  // The blocked units can't hit the enemy from where they stand, so they move to the enemy's cell.
  if (!blocked.empty()) give(battle, order::Move{idsOf(blocked), enemy.cell});
  if (idle.empty()) return;
  if (enemy.house && !battle.map().building(enemy.house).isDestroyed)
    give(battle, order::AttackBuilding{idsOf(idle), enemy.house});
  else
    give(battle, order::AttackUnit{idsOf(idle), id});
}

// Sends a part of the army to each place, to hold it.
void MissionBot::guard(Battle& battle, const Army& army, const std::vector<core::Cell>& places) {
  posts.resize(places.size());
  for (std::size_t post = 0; post < places.size(); ++post) {
    Army watch = army;
    for (auto* part : {&watch.body, &watch.guns})
      std::erase_if(*part, [&](const Unit* unit) { return unit->id.index % places.size() != post; });
    if (watch.body.empty()) continue;
    measure(watch);
    std::swap(assignment, posts[post]);
    guardPlace(battle, watch, places[post]);
    std::swap(assignment, posts[post]);
  }
}

// The army gathers at the place. When an enemy comes near the place, the units close to that enemy attack it.
void MissionBot::guardPlace(Battle& battle, const Army& army, core::Cell place) {
  auto enemy = nearest(place);
  const bool contact = enemy != known.end() && cellDistance(enemy->second.cell, place) <= GUARD + STAGE;
  placeGuns(battle, army, contact);
  Army watch = army;
  std::erase_if(watch.body, [&](const Unit* unit) {
    return !contact || cellDistance(unit->cell, enemy->second.cell) > GUARD;
  });
  if (!watch.body.empty())
    fight(battle, watch, enemy->first, enemy->second);
  else if (cellDistance(army.middle, place) > 3)
    advance(battle, army, place);
}

void MissionBot::advance(Battle& battle, const Army& army, core::Cell to) {
  int there = 0, standing = 0;
  for (const Unit* unit : army.body) {
    there += cellDistance(unit->cell, assignment.goal) <= TOGETHER;
    standing += !unit->path;
  }
  const int most = int(army.body.size()) * 3 / 4;
  const bool done = assignment.goal == core::Cell{} || there > most || standing == int(army.body.size());
  if (!done && battle.time() - assignment.goalSince < STAGE_MS) return;

  const bool vehicles =
      std::any_of(army.body.begin(), army.body.end(), [](auto unit) { return unit->type->vehicle(); });
  const bool soldiers =
      std::any_of(army.body.begin(), army.body.end(), [](auto unit) { return unit->type->infantry(); });
  PathFinder finder(battle.map().cells());
  Search search{army.middle, to, std::uint8_t((vehicles ? VEHICLE : 0) | (soldiers ? INFANTRY : 0) | ANYONE)};
  search.expansions = 10000;
  auto path = finder.find(search);
  if (!path) {
    search.mover = ANYONE;
    path = finder.find(search);
  }
  if (!path) {  // the army's middle may lie in a wood, so start at its first unit
    search.from = army.body.front()->cell;
    path = finder.find(search);
  }
  if (!path) {
    givenUp.push_back(to);
    explored[to] = 1;
    return;
  }
  assignment.goal = (*path)[std::min(path->size() - 1, std::size_t(STAGE))];
  assignment.goalSince = battle.time();
  deploy(battle, army.body, false);
  give(battle, order::Move{idsOf(army.body), assignment.goal});
}

void MissionBot::deploy(Battle& battle, const std::vector<const Unit*>& units, bool ready) {
  std::vector<UnitId> guns;
  for (const Unit* unit : units)
    if (unit->type->deployable() && unit->deployed != ready) guns.push_back(unit->id);
  if (!guns.empty()) give(battle, order::SetDeployed{guns, ready});
}

// A gun that is far from the army's middle drives there, unless it has a target. Near the middle, it gets
// ready to fire.
void MissionBot::placeGuns(Battle& battle, const Army& army, bool contact) {
  std::vector<UnitId> packUp, move, ready;
  for (const Unit* gun : army.guns) {
    const int behind = cellDistance(gun->cell, army.middle);
    const bool far = behind > (contact ? TOGETHER + 4 : TOGETHER);
    if (far && gun->deployed && !battle.units().alive(gun->target)) packUp.push_back(gun->id);
    if (far && !gun->path) move.push_back(gun->id);
    if (!far && !gun->deployed && (contact || !gun->path)) ready.push_back(gun->id);
  }
  if (!packUp.empty()) give(battle, order::SetDeployed{packUp, false});
  if (!move.empty()) give(battle, order::Move{move, army.middle});
  if (!ready.empty()) give(battle, order::SetDeployed{ready, true});
}

std::optional<core::Cell> MissionBot::strongestGroup(const Battle& battle, core::Cell from, float nearest,
                                                     float farthest) const {
  std::optional<core::Cell> best;
  float most = 0;
  for (const auto& [id, enemy] : known) {
    const float distance =
        std::hypot(float(enemy.cell.x - from.x), float(enemy.cell.y - from.y)) * GROUND_PER_CELL;
    if (distance < nearest || distance > farthest) continue;
    float strength = 0;
    for (const auto& [near, neighbour] : known)
      if (cellDistance(neighbour.cell, enemy.cell) <= 2) strength += neighbour.strength;
    bool danger = false;
    for (const Unit* unit : battle.units().of(side))
      danger = danger || (unit->alive() && cellDistance(unit->cell, enemy.cell) < SAFE);
    if (danger || strength <= most) continue;
    most = strength;
    best = enemy.cell;
  }
  return best;
}

void MissionBot::bombard(Battle& battle, const Army& army) {
  for (const Unit* gun : army.batteries) {
    const float range = gun->type->gun.range * 0.7f;
    auto cell = strongestGroup(battle, gun->cell, gun->type->gun.range * 0.25f, range);
    if (cell && (!gun->barrage.on || cellDistance(gun->barrage.cell, *cell) > 2)) {
      give(battle, order::AttackCell{{gun->id}, *cell});
    } else if (!cell && gun->barrage.on) {
      give(battle, order::CeaseFire{{gun->id}});
    } else if (!cell && !army.body.empty() && !gun->path && cellDistance(gun->cell, army.middle) > 20) {
      if (gun->deployed) give(battle, order::SetDeployed{{gun->id}, false});
      give(battle, order::Move{{gun->id}, army.middle});
    }
  }
  for (const Wing& wing : std::vector<Wing>(battle.air().wings(side))) {
    const UnitType* type = battle.setup().catalogue->unit(wing.kind);
    auto cell = type && !type->carries.empty() && !army.body.empty()
                    ? std::optional(army.middle)
                    : strongestGroup(battle, army.middle, 0, 1e9f);
    if (cell || (type && !type->raid.needsTarget()))
      give(battle, order::AirSupport{wing.group, cell.value_or(army.middle)});
  }
}

}
