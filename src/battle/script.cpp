/*
 * Carries out the mission events: it brings new units, moves or commands those on the map, and
 * sends planes. preparePaths() runs first and plans routes for the arriving units; execute() then
 * passes each fired event to the method for its kind. Most ground orders go through send(), which
 * queues the path search or does it at once, while a Duty on the unit records which event it
 * serves. The code also calls in the player's reinforcements and drives computer-led friends to
 * attack. Guns and house places are claimed when they are chosen, so that units of one event don't
 * compete for them.
 */
#include "battle/script.h"

#include <algorithm>
#include <cmath>

#include "battle/air_support.h"
#include "battle/barrage.h"
#include "battle/damage.h"
#include "battle/execute_order.h"
#include "battle/line_up.h"
#include "battle/map.h"
#include "battle/movement.h"
#include "battle/occupancy.h"
#include "battle/path_queue.h"
#include "battle/posture.h"
#include "battle/referee.h"
#include "battle/trains.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"
#include "core/constants.h"

namespace battle {

namespace {
using core::EventKind;

bool isTrain(const UnitType& type) { return type.family == Family::train; }
}

Script::Script(World& world) : world(world), triggers(world) {}

// Must run before the first event. The order of `units` matters: PathEnds::goalObject is an index
// into this list, and a gun that isn't in it gets -1. Routes come from the setup if it has any,
// otherwise they are searched here.
void Script::preparePaths(std::vector<UnitId> units) {
  levelUnits = std::move(units);
  if (world.setup.paths) {
    paths = *world.setup.paths;
    for (const auto& event : world.setup.script)
      for (const auto& entry : event.units) {
        const UnitType* type = world.catalogue().unit(entry.kind);
        const auto known = paths.events.find({event.id, entry.kind});
        // Only the ends that no longer fit are dropped. bringUnits() draws random cells for the
        // units that are left without a prepared path.
        if (type && known != paths.events.end())
          std::erase_if(known->second, [&](const PathEnds& path) { return !fitsMap(event, *type, path); });
      }
    for (const auto& known : paths.paths) world.pathQueue.finder.remember(known.from, known.steps);
    return;
  }
  for (const auto& event : world.setup.script) {
    const auto &from = world.map.level().cellsOf(event.zoneFrom),
               &to = world.map.level().cellsOf(event.zoneTo);
    // Planes need no route on the ground, and without cells at both ends there is nothing to plan.
    if (event.kind == EventKind::planes || from.empty() || to.empty()) continue;
    for (const auto& entry : event.units) {
      auto type = world.catalogue().unit(entry.kind);
      if (!type || isTrain(*type)) continue;
      // The same limit of 200 as in bringUnits(), so no more paths are planned than units will
      // come.
      for (int count = 0; count < std::min(entry.count, 200); ++count) {
        auto path = planPath(event, *type, from, to);
        Search search{path.from, path.to, moverOf(*type)};
        search.expansions = world.rules.eventPathExpansions;
        // A failed search stores nothing. The unit still comes, with ends that bringUnits() draws
        // for it.
        if (auto steps = world.pathQueue.finder.find(search)) {
          paths.paths.push_back({path.from, path.to, std::move(*steps)});
          paths.events[{event.id, entry.kind}].push_back(path);
        }
      }
    }
  }
}

// Whether a prepared path fits the map. The path-cache file may belong to an older version of the map.
bool Script::fitsMap(const MissionEvent& event, const UnitType& type, const PathEnds& path) const {
  const LevelMap& level = world.map.level();
  if (level.zone.at(path.from) != event.zoneFrom) return false;
  if (event.kind == EventKind::comeForGun && path.goalObject >= 0) {
    const auto place = std::size_t(path.goalObject);
    // The stored index is turned back into a unit. The path fits only if that gun still stands in
    // the very cell where the path ends, because the towing unit has to arrive there.
    const Unit* gun = place < levelUnits.size() ? world.units.find(levelUnits[place]) : nullptr;
    return gun && gun->type->towable && gun->cell == path.to && level.zone.at(path.to) == event.zoneTo;
  }
  if (event.kind == EventKind::comeIntoHouse && path.goalObject >= 0) {
    const auto houses = world.map.buildings();
    if (std::size_t(path.goalObject) >= houses.size()) return false;
    const auto doors = world.map.entrances(houses[std::size_t(path.goalObject)]);
    return std::find(doors.begin(), doors.end(), path.to) != doors.end();
  }
  // joined() compares area numbers, so this check is cheap enough for each cached path and needs
  // no search.
  return level.zone.at(path.to) == event.zoneTo && world.map.joined(path.from, path.to, moverOf(type));
}

// A random cell that this kind of unit can reach from `from`. After 40 tries any cell will do.
core::Cell Script::pickCell(const std::vector<core::Cell>& cells, const UnitType& type,
                            std::optional<core::Cell> from) {
  constexpr int DRAWS = 40;
  for (int left = DRAWS; left > 0; --left) {
    const core::Cell cell = world.random.pick(cells);
    // Without `from`, the cell is compared with itself, which asks only whether it is open to this
    // mover.
    if (world.map.joined(from.value_or(cell), cell, moverOf(type))) return cell;
  }
  return world.random.pick(cells);
}

PathEnds Script::planPath(const MissionEvent& event, const UnitType& type,
                          const std::vector<core::Cell>& from, const std::vector<core::Cell>& to) {
  PathEnds path;
  path.from = pickCell(from, type);
  // The start has to be chosen first, because the goal is drawn from the cells that can be reached
  // from it.
  path.to = pickCell(to, type, path.from);
  if (event.kind == EventKind::comeForGun) {
    // gunToHook() also reserves the gun, so the next unit planned for this event gets another one.
    // If no gun is left, the unit keeps the random goal.
    if (auto gun = gunToHook(to)) {
      path.to = world.units.find(gun)->cell;
      auto place = std::find(levelUnits.begin(), levelUnits.end(), gun);
      path.goalObject = place == levelUnits.end() ? -1 : int(place - levelUnits.begin());
    }
  } else if (event.kind == EventKind::comeIntoHouse) {
    if (auto house = houseWithRoom(to)) {
      // If no door is passable, the goal stays the random cell in the zone, although the house is
      // still noted as the target.
      if (auto cell = nearestDoor(house, path.from)) path.to = *cell;
      path.goalObject = int(house.index);
    }
  }
  return path;
}

void Script::execute(const FiredEvent& fired) {
  // Planes are let through without a start zone, since sendPlanes() uses only the target cells.
  // The other methods may rely on a filled `to`, from which they pick.
  if (fired.to.empty() || (fired.from.empty() && fired.event->kind != EventKind::planes)) return;
  // Kinds that share a method here are told apart later by Duty::kind and, for guns, houses and
  // trenches, by the purpose of the path.
  switch (fired.event->kind) {
    case EventKind::come:
    case EventKind::comeAndLeave:
    case EventKind::comeForGun:
    case EventKind::comeIntoHouse:
    case EventKind::comeIntoTrench:
    case EventKind::landTroops:
      return bringUnits(fired);
    case EventKind::move:
    case EventKind::moveAndLeave:
    case EventKind::moveForGun:
    case EventKind::moveIntoHouse:
      return moveUnits(fired);
    case EventKind::planes:
      return sendPlanes(fired);
    case EventKind::salvos:
    case EventKind::digIn:
    case EventKind::layMines:
      return commandUnits(fired);
    case EventKind::none:
      return;
  }
}

// Replaces any duty the unit had. Callers must therefore set `home`, `mineCells` and `mines` after
// this call, and call it while the unit still stands where its task begins.
void Script::giveDuty(Unit& unit, const FiredEvent& fired, core::Cell exit) {
  unit.duty = std::make_unique<Duty>();
  unit.duty->eventId = fired.event->id;
  unit.duty->kind = fired.event->kind;
  unit.duty->exit = exit;
  unit.duty->start = unit.cell;
}

// Soldiers and guns move beside their path, each at a random distance from it. So a group spreads out.
void Script::send(Unit& unit, PathRequest&& request, bool atOnce) {
  request.unit = unit.id;
  request.mover = moverOf(*unit.type);
  // The random offset is up to 20 by 10 before toMap() converts it. Soldiers bound for a trench
  // get none, because each has one particular cell to reach.
  if (!unit.type->vehicle() && request.path.purpose != PathPurpose::enterTrench)
    request.path.lane = core::toMap({float(world.random.whole(-20, 20)), float(world.random.whole(-10, 10))});
  if (!atOnce) return world.pathQueue.add(std::move(request));
  Search search{unit.cell, request.to, request.mover};
  // This search has the normal limit, 4000 by default, not the 5000 that preparePaths() may spend
  // while loading.
  search.expansions = world.rules.pathExpansions;
  // If no path is found, nothing is started and the unit stays where it is.
  if (auto path = world.pathQueue.finder.find(search)) {
    request.path.cells = std::move(*path);
    startPath(world, unit, std::move(request.path));
  }
}

void Script::bringUnits(const FiredEvent& fired) {
  const MissionEvent& event = *fired.event;
  if (event.units.empty()) return;
  auto first = world.catalogue().unit(event.units.front().kind);
  // The first entry decides for the whole event. Each entry then becomes one car, whatever its
  // count, and the train runs between the first cells of the two zones.
  if (first && isTrain(*first)) {
    Train train{{}, fired.from.front(), fired.to.front(), event.id, event.kind};
    for (const auto& entry : event.units) train.cars.push_back({entry.kind, event.side});
    sendTrain(world, train);
    return;
  }
  for (const auto& entry : event.units) {
    auto type = world.catalogue().unit(entry.kind);
    if (!type) continue;
    // Prepared paths are used up from the back, one for each unit. With 5 units and 3 prepared
    // paths, the first three units take those and the last two get random cells.
    auto& prepared = paths.events[{event.id, entry.kind}];
    for (int count = 0; count < std::min(entry.count, 200); ++count) {
      PathEnds path;
      if (prepared.empty()) {
        path.from = pickCell(fired.from, *type);
        path.to = pickCell(fired.to, *type, path.from);
      } else {
        path = prepared.back();
        prepared.pop_back();
      }
      Unit& unit = world.units.spawn(
          {.kind = entry.kind, .side = event.side, .cell = path.from, .controller = Controller::script});
      giveDuty(unit, fired, path.to);
      PathRequest request;
      request.to = path.to;
      // The soldier's goal is a free trench cell that sendToTrench() finds, not path.to. If there
      // is none, he stays where he appeared.
      if (event.kind == EventKind::comeIntoTrench) {
        sendToTrench(unit, fired);
        continue;
      }
      if (event.kind == EventKind::landTroops) {
        // The ship is used again after this call has spawned its passengers, so the code relies on
        // spawn() keeping references to earlier units valid.
        loadShip(unit, entry.passengers);
        request.path.purpose = PathPurpose::dock;
        send(unit, std::move(request), false);
        continue;
      }
      // The index is checked again because planPath() may have found no gun. Such a unit, or one
      // that can't tow, simply drives to path.to.
      if (event.kind == EventKind::comeForGun && type->canTow && path.goalObject >= 0 &&
          path.goalObject < int(levelUnits.size())) {
        request.path.purpose = PathPurpose::hook;
        request.path.unit = levelUnits[std::size_t(path.goalObject)];
        unit.duty->home = unit.cell;
      }
      if (event.kind == EventKind::comeIntoHouse && path.goalObject >= 0 &&
          path.goalObject < int(world.map.buildings().size())) {
        request.path.purpose = PathPurpose::enterBuilding;
        request.path.building = world.map.buildings()[std::size_t(path.goalObject)].id;
      }
      send(unit, std::move(request), true);
    }
  }
}

void Script::sendToTrench(Unit& unit, const FiredEvent& fired) {
  for (const auto& trench : world.map.trenches())
    for (const auto& place : trench.cells) {
      // Takes the first place that has no holder and lies in the event's target zone, in the order
      // of the trenches.
      if (place.holder || std::find(fired.to.begin(), fired.to.end(), place.cell) == fired.to.end()) continue;
      // The reservation comes before the walk: the next soldier of the same event runs this search
      // at once, long before the first one arrives.
      reserveTrenchCell(world, unit, trench.id, *world.map.trenchCell(place.cell));
      PathRequest request;
      request.to = place.cell;
      request.path.purpose = PathPurpose::enterTrench;
      return send(unit, std::move(request), false);
    }
}

void Script::loadShip(Unit& ship, const std::vector<int>& passengers) {
  for (const int kind : passengers) {
    // Unknown kinds are skipped before spawn(). The passengers take the ship's side, group and
    // controller, so they count as part of its group.
    if (!world.catalogue().unit(kind)) continue;
    Unit& man = world.units.spawn({.kind = kind,
                                   .side = ship.side,
                                   .cell = ship.cell,
                                   .group = ship.group,
                                   .controller = ship.controller});
    board(world, man, ship);
  }
}

// Allows a call only when few army groups are left, no earlier reinforcements remain, and the
// level has cells for them to appear in. A group counts once, however many of its units live.
bool Script::mayReinforce() const {
  if (!world.rules.hasReinforcements) return false;
  std::set<int> groups;
  for (const Unit* unit : std::as_const(world.units).of(Side::own))
    if (unit->alive()) groups.insert(unit->group);
  // Planes aren't units, so their groups have to be added from the wings.
  for (const auto& wing : world.air.wings()) groups.insert(wing.group);
  return std::ranges::count_if(groups, core::isArmyGroup) <= core::MOST_GROUPS_FOR_CALL &&
         std::ranges::none_of(groups, core::isReinforcement) && !world.map.level().spawn.empty();
}

void Script::reinforce() {
  if (!mayReinforce()) return;
  // Each unit takes the cell with most room out of eight random ones, so that tanks
  // don't stand in each other.
  const auto place = [&] {
    core::Cell best;
    int most = -1;
    for (int draw = 0; draw < 8; ++draw) {
      const core::Cell cell = world.random.pick(world.map.level().spawn);
      int room = 100;
      // The distance is the larger of the two offsets: a unit at (10, 10) leaves a cell at (13,
      // 15) a room of 5. The nearest unit decides, and room beyond 100 makes no difference.
      for (const Unit& unit : world.units)
        room = std::min(room, std::max(std::abs(unit.cell.x - cell.x), std::abs(unit.cell.y - cell.y)));
      // `most` starts at -1, so the first draw is taken even when a unit already stands in that
      // cell.
      if (room > most) {
        most = room;
        best = cell;
      }
    }
    return best;
  };
  for (int number = 0; number < core::REINFORCEMENT_GROUPS; ++number) {
    int kind = world.setup.reinforcements[std::size_t(number)], group = core::FIRST_REINFORCEMENT + number;
    const UnitType* type = world.catalogue().unit(kind);
    // A skipped kind leaves its group number unused; the other groups keep theirs, since the
    // number follows the position in the setup.
    if (!type) continue;
    if (type->family == Family::aircraft) {
      world.air.offer({group, kind, 3});
      continue;
    }
    for (int count = type->ship ? 1 : 5; count > 0; --count) {
      // Each unit is spawned before the next cell is drawn, so place() takes the earlier ones of
      // the same group into account.
      const core::Cell cell = place();
      Unit& unit = world.units.spawn(
          {.kind = kind, .cell = cell, .facing = facingToEnemy(world.map.level(), cell), .group = group});
      if (type->transportShip) loadShip(unit);
    }
  }
  // One refresh after the loop covers all the new units.
  world.vision.refresh();
}

void Script::sendFriendsToAttack() {
  // True during the whole first second of each minute: a clock of 120.7 becomes 120, and 120 % 60
  // is 0. In that second even units that are fighting get a new goal, so that nobody stays in one
  // duel for good.
  const bool isMinute = int(world.referee.clock()) % 60 == 0;
  std::vector<Unit*> friends;
  std::vector<core::Cell> enemies;
  for (Unit& unit : world.units) {
    if (!unit.alive()) continue;
    // One living unit on the player's side that isn't led by the computer is enough to stop
    // everything. No order has been given at this point, because the orders follow in the second
    // loop.
    if (unit.side == Side::own && !unit.isLedByComputer()) return;
    if (unit.side == Side::own)
      friends.push_back(&unit);
    else if (!isTrain(*unit.type))
      enemies.push_back(unit.cell);
  }
  for (Unit* unit : friends) {
    // Ships and trains that stand still with nobody aboard have done their work. They are removed
    // while the loop walks `friends`, not world.units itself.
    if ((unit->type->ship || isTrain(*unit->type)) && !unit->path && unit->aboard.empty()) {
      removeFromBattle(world, *unit);
      continue;
    }
    const bool fights = unit->hasLineOfFire && world.units.alive(unit->target) && !isMinute;
    // Units that already have a path keep it, even in the first second of a minute.
    if (enemies.empty() || unit->carriedBy || unit->path || !unit->canDrive() || fights) continue;
    PathRequest request;
    request.to = world.random.pick(enemies);  // the nearest enemy may be out of reach or too well armoured
    send(*unit, std::move(request), false);
  }
}

void Script::moveUnits(const FiredEvent& fired) {
  for (auto id : fired.units) {
    Unit* unit = world.units.alive(id);
    if (!unit) continue;
    PathRequest request;
    request.to = pickCell(fired.to, *unit->type, unit->cell);
    UnitId gun;
    if (fired.event->kind == EventKind::moveForGun) {
      // The order of the tests matters: gunToHook() reserves a gun, so a unit that can't tow must
      // be turned away before the call.
      if (!unit->type->canTow || !(gun = gunToHook(fired.to))) continue;
      request.to = world.units.find(gun)->cell;
      request.path.purpose = PathPurpose::hook;
      request.path.unit = gun;
    }
    if (fired.event->kind == EventKind::moveIntoHouse) {
      auto house = houseWithRoom(fired.to);
      auto cell = house ? nearestDoor(house, unit->cell) : std::nullopt;
      // Without a house that has room, or without a passable door, the unit gets no order and
      // keeps its former duty.
      if (!cell) continue;
      request.to = *cell;
      request.path.purpose = PathPurpose::enterBuilding;
      request.path.building = house;
    }
    giveDuty(*unit, fired, request.to);
    // This has to follow giveDuty(), which creates a new Duty. The unit hasn't moved yet, so its
    // cell is still the place it sets out from.
    if (gun) unit->duty->home = unit->cell;
    send(*unit, std::move(request), false);
  }
}

// Goes through the zone cell by cell and returns the first towable gun that nobody pulls or has
// claimed. The insertion into `reservedGuns` is the last test, so a gun is claimed only if it
// passes the others. The result is empty if there is none.
UnitId Script::gunToHook(const std::vector<core::Cell>& zone) {
  for (auto cell : zone)
    for (const Unit& unit : world.units)
      if (unit.cell == cell && unit.type->towable && !unit.pulledBy && reservedGuns.insert(unit.id).second)
        return unit.id;
  return {};
}

BuildingId Script::houseWithRoom(const std::vector<core::Cell>& zone) {
  for (auto cell : zone) {
    auto id = world.map.buildingAt(cell);
    if (!id) continue;
    auto& house = world.map.building(id);
    // Units that are still on their way count as well. With room for 10, 7 inside and 2 expected,
    // one more is accepted; the next call finds 7 + 3 and goes on to another house.
    if (house.isDestroyed || int(house.garrison.size()) + house.eventUnits >= house.type->room) continue;
    ++house.eventUnits;
    return id;
  }
  return {};
}

std::optional<core::Cell> Script::nearestDoor(BuildingId house, core::Cell from) const {
  std::optional<core::Cell> best;
  double least = 0;
  for (auto cell : world.map.entrances(world.map.building(house))) {
    const double away = std::hypot(cell.x - from.x, cell.y - from.y);
    // Compares straight distances, not path lengths, and passes over blocked doors. Of two equally
    // near doors, the first one stays.
    if (!world.map.passable(cell) || (best && away >= least)) continue;
    best = cell;
    least = away;
  }
  return best;
}

void Script::sendPlanes(const FiredEvent& fired) {
  const MissionEvent& event = *fired.event;
  if (event.units.empty()) return;
  const auto& entry = event.units.front();
  if (!world.catalogue().unit(entry.kind)) return;
  // The type is looked up for the event's side, after the catalogue has confirmed that the kind
  // exists.
  const UnitType& type = world.units.type(event.side, entry.kind);
  int count = std::min(entry.count, 50);

  if (!type.carries.empty()) {
    for (; count > 0; --count) {
      auto target = world.random.pick(fired.to);
      Raid raid{&type, event.side, {target}};
      raid.landingCells = world.air.landingCells(type, target);
      raid.group = PARATROOPER_GROUP;
      // Each carrier has its own random target. With 5 landing cells it flies under arena rules,
      // which need 5, but not under the campaign's, which need 6; no other target is drawn for it.
      if (int(raid.landingCells.size()) >= world.rules.landingCellsNeeded) world.air.callRaid(raid);
    }
  } else if (type.raid.task == PlaneTask::hunt) {
    // Hunters get one raid for each target, so fewer fly, or none, if planeTargets() returns fewer
    // cells than `count`.
    for (auto target : planeTargets(world, other(event.side), count))
      world.air.callRaid({&type, event.side, {target}});
  } else {
    // Other planes share a single raid, which receives the whole zone and the number of planes.
    world.air.callRaid({&type, event.side, fired.to, count});
  }
}

// Picks cells of living units that aren't carried: motorised ones first, then other long-range
// ones, then vehicles, and at last random ones until `count` is reached. A unit can be chosen more
// than once, so the cells may repeat. Without living units the list is empty.
std::vector<core::Cell> planeTargets(World& world, Side side, int count) {
  std::vector<core::Cell> cells;
  auto all = world.units.of(side);
  std::vector<const Unit*> living;
  for (const Unit* unit : all)
    if (unit->alive() && !unit->carriedBy) living.push_back(unit);
  auto choose = [&](auto wanted) {
    for (const Unit* unit : living)
      if (int(cells.size()) < count && wanted(*unit->type)) cells.push_back(unit->cell);
  };
  choose([](const UnitType& type) { return type.motorised(); });
  choose([](const UnitType& type) { return type.longRange && !type.motorised(); });
  choose([](const UnitType& type) { return type.vehicle(); });
  while (int(cells.size()) < count && !living.empty()) cells.push_back(world.random.pick(living)->cell);
  return cells;
}

void Script::commandUnits(const FiredEvent& fired) {
  const MissionEvent& event = *fired.event;
  // Salvos and mines take their number from the first entry and are skipped if it is 0. Digging in
  // needs no entry.
  const int times = event.units.empty() ? 0 : event.units.front().count;
  for (auto id : fired.units) {
    Unit* unit = world.units.alive(id);
    if (!unit) continue;
    if (event.kind == EventKind::digIn) {
      if (!unit->type->digsIn || unit->dug) continue;
      // The queued search is removed before the unit halts and digs in; otherwise its result could
      // set a dug-in unit moving.
      world.pathQueue.remove(id);
      halt(*unit);
      setDug(*unit, true);
    } else if (event.kind == EventKind::salvos && times > 0 && unit->type->motorised() &&
               unit->isLedByComputer()) {
      startSalvos(world, *unit, fired.to, times);
    } else if (event.kind == EventKind::layMines && times > 0 && unit->type->minelayer) {
      PathRequest request;
      request.to = pickCell(fired.to, *unit->type, unit->cell);
      giveDuty(*unit, fired, request.to);
      unit->duty->mineCells = fired.to;
      // The lower limit matters for a count of 1, which would otherwise give 0 mines.
      unit->duty->mines = std::max(1, times - 1);  // an event with a count of 4 lays 3 mines
      send(*unit, std::move(request), false);
    }
  }
}

}
