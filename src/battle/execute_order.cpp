#include "battle/execute_order.h"

#include <map>

#include "battle/air_support.h"
#include "battle/barrage.h"
#include "battle/constants.h"
#include "battle/damage.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/movement.h"
#include "battle/occupancy.h"
#include "battle/path_queue.h"
#include "battle/posture.h"
#include "battle/referee.h"
#include "battle/script.h"
#include "battle/targets.h"
#include "battle/towing.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"
#include "battle/zones.h"

namespace battle {
namespace {

constexpr int RAGGED_MS = 500;  // each soldier of a group sets off after a random time, at most this long
constexpr int LANE = 10;  // soldiers walk beside their path, at most this many map units away in x and in y
constexpr int FORMATION_STRETCH = FORMATION_STRETCH_CELLS;
constexpr core::Cell FORMATIONS[3][5] = {{{0, 0},
                                          {FORMATION_STRETCH, 0},
                                          {0, FORMATION_STRETCH},
                                          {-FORMATION_STRETCH, 0},
                                          {0, -FORMATION_STRETCH}},
                                         {{0, 0}, {1, 0}, {0, 1}, {-1, 0}, {0, -1}},
                                         {{0, -3}, {1, -1}, {2, 1}, {-2, 1}, {-1, -1}}};

class Execution {
 public:
  Execution(World& world, const Order& order) : world(world), order(order) {}

  void operator()(const order::Move& move) { moveTogether(able(move.units), move.to); }

  void operator()(const order::AttackUnit& attack) { assault(attack.units, attack.target); }

  void operator()(const order::AttackBuilding& attack) {
    if (!exists(attack.target)) return;
    const auto& garrison = world.map.building(attack.target).garrison;
    if (!garrison.empty()) assault(attack.units, garrison.front());
  }

  void operator()(const order::AttackCell& attack) {
    bool any = false;
    for (Unit* unit : able(attack.units)) any = tryBarrage(*unit, attack.target) || any;
    if (!any) refuse();
  }

  void operator()(const order::FireRounds& fire) {
    if (!world.rules.unitsWaitForTargets || (fire.target && !world.units.alive(fire.target))) return refuse();
    for (Unit* unit : able(fire.units)) {
      if (fire.target) aimAt(*unit, fire.target);
      if (fire.rounds >= 0) unit->rounds = fire.rounds;
      unit->reload.gun = 100;
    }
  }

  void operator()(const order::CeaseFire& cease) {
    for (Unit* unit : able(cease.units)) stopBarrage(*unit);
  }

  void operator()(const order::EnterBuilding& enter) {
    if (!exists(enter.building)) return;
    const Building& house = world.map.building(enter.building);
    const Unit* inside = house.garrison.empty() ? nullptr : world.units.alive(house.garrison.front());
    if (house.isDestroyed || (inside && inside->side != order.side)) return refuse();
    // The soldiers' path searches treat the cells around the house as passable. Each soldier goes to the
    // nearest entrance. If several entrances are about equally near, the soldiers spread over them.
    auto ring = std::make_shared<const std::vector<core::Cell>>(world.map.entrances(house));
    std::vector<core::Cell> taken;
    bool any = false;
    for (Unit* unit : able(enter.units)) {
      any = any || unit->building == enter.building;
      if (unit->building == enter.building) continue;
      if (unit->type->infantry() && (unit->type->hasHeavyWeapon || unit->type->flamethrower)) continue;
      dropOrders(*unit);
      const std::vector<core::Cell> doors = world.map.doors(house, startOf(world, *unit));
      if (!unit->type->infantry() || doors.empty()) continue;
      any = true;
      auto cost = [&](core::Cell cell) {
        float x = float(cell.x - unit->cell.x), y = float(cell.y - unit->cell.y);
        const bool used = std::find(taken.begin(), taken.end(), cell) != taken.end();
        return x * x + y * y + (used ? 4.f : 0.f);
      };
      const core::Cell door =
          *std::min_element(doors.begin(), doors.end(), [&](auto a, auto b) { return cost(a) < cost(b); });
      taken.push_back(door);
      send(*unit, door, {.purpose = PathPurpose::enterBuilding, .building = enter.building}, ring);
    }
    if (!any) refuse();
  }

  void operator()(const order::LeaveBuilding& leave) {
    for (Unit* unit : able(leave.units)) comeOut(world, *unit);
  }

  void operator()(const order::EnterTrench& enter) {
    bool any = false;
    for (Unit* unit : able(enter.units)) {
      if (!unit->type->infantry()) continue;
      TrenchCell* place = world.map.freeTrenchCell(enter.trench);
      if (!place) {
        if (!any) refuse();
        return;
      }
      any = true;
      dropOrders(*unit);
      reserveTrenchCell(world, *unit, enter.trench, *place);
      send(*unit, place->cell, {.purpose = PathPurpose::enterTrench});
    }
  }

  void operator()(const order::Board& board) {
    const Unit* ship = world.units.alive(board.ship);
    if (!ship || ship->side != order.side || !ship->docked) return refuse();
    const std::vector<core::Cell> shore = world.map.landingsNear(ship->cell);
    if (shore.empty()) return refuse();
    for (Unit* unit : able(board.units)) {
      if (unit->type->ship) continue;
      dropOrders(*unit);
      send(*unit, world.random.pick(shore),
           {.purpose = PathPurpose::board, .unit = ship->id, .shipCell = ship->cell});
    }
  }

  void operator()(const order::Dock& dock) {
    for (Unit* ship : able(dock.ships)) {
      if (!ship->type->transportShip) continue;
      dropOrders(*ship);
      send(*ship, dock.dock, {.purpose = PathPurpose::dock});
    }
  }

  void operator()(const order::Disembark& disembark) {
    for (Unit* carrier : able(disembark.carriers)) {
      if (carrier->type->carries.empty()) continue;
      std::vector<core::Cell> places;
      for (const int kind : carrier->type->carries) {
        auto cell = world.map.freeCell(carrier->cell, 0, places);
        if (!cell && places.empty()) break;  // no free cell: the soldiers stay inside
        places.push_back(cell ? *cell : places.back());
        world.units.spawn({.kind = kind,
                           .side = carrier->side,
                           .cell = places.back(),
                           .group = carrier->group,
                           .origin = carrier->origin});
      }
      if (!places.empty()) removeFromBattle(world, *carrier);
    }
  }

  void operator()(const order::Crouch& crouch) {
    for (Unit* unit : able(crouch.units)) {
      if (!unit->type->infantry() || unit->type->hasHeavyWeapon || unit->inTrench || unit->building) continue;
      crouch.down ? lieDown(*unit) : getUp(*unit);
      world.vision.refresh(*unit);
    }
    world.vision.refresh();
  }

  void operator()(const order::DigIn& dig) {
    for (Unit* unit : able(dig.units)) {
      if (unit->busy() || unit->dug == dig.dug || unit->pulledBy || (dig.dug && !unit->type->digsIn))
        continue;
      world.paths.forget(unit->id);
      halt(*unit);
      startDigging(*unit);
    }
  }

  void operator()(const order::Deploy& deploy) {
    for (Unit* unit : able(deploy.units)) {
      stopBarrage(*unit);
      if (!unit->type->deployable() || unit->pulledBy) continue;
      world.paths.forget(unit->id);
      halt(*unit);
      battle::deploy(*unit, deploy.ready);
      if (!deploy.ready) dropTarget(*unit);
    }
  }

  void operator()(const order::SpreadOut& spread) {
    auto units = able(spread.units);
    if (units.empty()) return;
    const core::Cell middle = core::cellAt(centreOf(units));
    const auto& places = FORMATIONS[std::size_t(std::clamp(spread.formation, 1, 3) - 1)];
    std::vector<core::Cell> taken;
    for (std::size_t i = 0; i < std::min<std::size_t>(units.size(), 5); ++i) {
      auto cell = world.map.freeCell(middle + places[i], 0, taken, moverOf(*units[i]->type));
      if (!cell) continue;
      taken.push_back(*cell);
      if (!canGo(*units[i])) continue;
      dropOrders(*units[i]);
      send(*units[i], *cell, {});
    }
  }

  void operator()(const order::Hook& hook) {
    const Unit* gun = world.units.alive(hook.gun);
    for (Unit* tractor : able({hook.tractor})) {
      if (!gun || !tractor->type->canTow || tractor->pulls || !gun->type->towable ||
          gun->side != tractor->side || gun->pulledBy) {
        return refuse();
      }
      dropOrders(*tractor);
      send(*tractor, gun->cell, {.purpose = PathPurpose::hook, .unit = gun->id});
    }
  }

  void operator()(const order::Unhook& unhook) {
    for (Unit* tractor : able(unhook.tractors)) battle::unhook(world, *tractor);
  }

  void operator()(const order::LayMine& lay) {
    for (Unit* unit : able(lay.units)) {
      if (unit->type->miner) layMine(world, *unit);
    }
  }

  void operator()(const order::AirSupport& call) {
    if (!world.air.launch(order.side, call.group, call.target, order.origin)) refuse();
  }

  void operator()(const order::CallUnits& call) {
    if (!world.zones.call(call.zone, order.side, call.group)) refuse();
  }

  void operator()(const order::Surrender&) { world.referee.surrender(order.side); }

  void operator()(const order::Reinforce&) { world.script.reinforce(); }

  void operator()(const order::Stop& stop) {
    for (Unit* unit : able(stop.units)) {
      stopBarrage(*unit);
      world.paths.forget(unit->id);
      halt(*unit);
    }
  }

 private:
  void refuse() { world.tell(event::OrderRefused{order.side, order.origin}); }
  bool exists(BuildingId id) const { return id && id.index < world.map.buildings().size(); }

  // The units of the list that can obey the order now. Units can't while they dig in, lay a mine, or are
  // aboard a ship.
  std::vector<Unit*> able(const std::vector<UnitId>& ids) {
    std::vector<Unit*> units;
    for (const UnitId id : ids) {
      Unit* unit = world.units.alive(id);
      if (!unit || (unit->busy() && !unit->isDiggingOut()) || unit->ship) continue;
      const bool mine = unit->side == order.side && (unit->obeysPlayer() || order.origin != Origin::local);
      if (mine || world.rules.bothSidesObey) units.push_back(unit);
    }
    return units;
  }

  bool canGo(const Unit& unit) const {
    const bool stays = (unit.dug && !unit.isDiggingOut()) || (unit.type->deployable() && unit.deployed);
    return unit.type->speed > 0 && !unit.pulledBy && !stays;
  }

  void dropOrders(Unit& unit) {
    stopBarrage(unit);
    world.paths.forget(unit.id);
    halt(unit);
  }

  // Starts a barrage on a cell, or aims the current one at it. False: the unit can't fire there.
  bool tryBarrage(Unit& unit, core::Cell cell, UnitId target = {}) {
    const UnitType& type = *unit.type;
    if (!type.firesAtCells() || unit.pulledBy) return false;
    if (!barrageRange(unit).holds(screenDistance(unit.at, core::centre(cell)))) {
      if (type.longRange) stopBarrage(unit);
      return false;
    }
    world.paths.forget(unit.id);
    if (!unit.path) halt(unit);
    if (unit.barrage.on) {
      redirectBarrage(unit, cell, target);
    } else {
      unit.path.reset();
      startBarrage(unit, cell, target);
    }
    return true;
  }

  // Sends a long-range gun or a launcher against a unit. If necessary, the gun drives into range first. If
  // `onlyBatteries` is false, other kinds of units attack, too. Then the gun doesn't shell the target,
  // because the shells could hit these units. Returns false if the gun got nothing to do.
  bool shell(Unit& unit, const Unit& target, bool onlyBatteries) {
    if (onlyBatteries && tryBarrage(unit, shellTarget(world, target), target.id)) return true;
    if (screenDistance(unit.at, target.at) <= unit.type->gun.range) {
      if (!onlyBatteries) dropOrders(unit);
      return false;
    }
    if (!canGo(unit)) {
      turn(unit, target.at);
      return false;
    }
    dropOrders(unit);
    send(unit, target.cell, {.purpose = PathPurpose::attack, .unit = target.id, .shells = onlyBatteries});
    return true;
  }

  void send(Unit& unit, core::Cell to, UnitPath path,
            std::shared_ptr<const std::vector<core::Cell>> open = {}, core::Cell tapped = {}) {
    PathOrder order{
        .unit = unit.id, .to = to, .mover = moverOf(*unit.type), .open = std::move(open), .tapped = tapped};
    order.path = std::move(path);
    world.paths.add(std::move(order));
  }

  static core::MapPoint centreOf(const std::vector<Unit*>& units) {
    core::ScenePoint low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    for (const Unit* unit : units) {
      const core::ScenePoint at = core::toScene(unit->at);
      low = {std::min(low.x, at.x), std::min(low.y, at.y)};
      high = {std::max(high.x, at.x), std::max(high.y, at.y)};
    }
    return core::toMap({(low.x + high.x) / 2, (low.y + high.y) / 2});
  }

  // Moves a group to a cell. Units that can't go there turn toward it.
  void moveTogether(const std::vector<Unit*>& units, core::Cell to) {
    if (units.empty()) return;
    if (!world.map.holds(to)) return refuse();
    std::vector<core::Cell> taken = goalsOfOthers(units);
    std::vector<Place> places = choosePlaces(units, to, taken);
    for (Unit* unit : units) {
      if (!canGo(*unit)) turn(*unit, core::centre(to));
    }
    if (places.empty()) return refuse();
    reachTappedZone(places, to, taken);
    for (const auto& [unit, cell] : places) {
      dropOrders(*unit);
      UnitPath path;
      if (units.size() > 1 && unit->type->infantry()) {
        path.startMs = float(world.random.whole(1, RAGGED_MS));
        path.lane = {float(world.random.whole(-LANE, LANE)), float(world.random.whole(-LANE, LANE))};
      }
      send(*unit, cell, std::move(path), {}, to);
    }
  }

  struct Place {
    Unit* unit;
    core::Cell cell;
  };

  // Each unit keeps its place in the group, but the units of a wide group move closer together
  // (BattleRules::groupRadius). Adds the chosen cells to `taken`.
  std::vector<Place> choosePlaces(const std::vector<Unit*>& units, core::Cell to,
                                  std::vector<core::Cell>& taken) {
    const core::ScenePoint middle = core::toScene(centreOf(units)), goal = core::toScene(core::centre(to));
    float widest = 1;
    for (const Unit* unit : units) {
      const core::ScenePoint at = core::toScene(unit->at);
      widest = std::max({widest, std::abs(at.x - middle.x), std::abs(at.y - middle.y)});
    }
    const float scale = std::min(1.f, float(world.rules.groupRadius) / widest);
    std::vector<Place> places;
    for (Unit* unit : units) {
      if (!canGo(*unit)) continue;
      core::Cell cell = to;
      if (units.size() > 1) {
        const core::ScenePoint at = core::toScene(unit->at);
        cell = core::cellAt(
            core::toMap({goal.x + (at.x - middle.x) * scale, goal.y + (at.y - middle.y) * scale}));
      }
      cell = roomNear(cell, *unit, taken, bankAt(to, *unit)).value_or(to);
      taken.push_back(cell);
      places.push_back({unit, cell});
    }
    return places;
  }

  // At least one unit should reach a tapped zone. If no unit of the group has got a cell there, the first unit
  // gets one. If the zone has no free cell, the first unit goes to the tapped cell, unless another unit of its
  // side is in the zone or on the way there.
  void reachTappedZone(std::vector<Place>& places, core::Cell to, std::vector<core::Cell>& taken) {
    const int zone = world.map.zoneOf(to);
    const auto isInside = [&](core::Cell cell) { return world.map.zoneOf(cell) == zone; };
    if (!zone || std::ranges::any_of(places, isInside, &Place::cell)) return;
    auto& [unit, cell] = places.front();
    std::erase(taken, cell);
    cell = roomNear(to, *unit, taken, bankAt(to, *unit), zone)
               .value_or(std::ranges::any_of(taken, isInside) ? cell : to);
  }

  // For units that can't go to the target. Soldiers and deployed guns at least turn toward it.
  void turn(Unit& unit, core::MapPoint to) {
    if (!unit.building && !unit.pulledBy && (unit.type->infantry() || unit.deployed))
      unit.turnTo = unit.facingTo(to);
  }

  // The cells where other units of this side stand or are going. They count as taken.
  std::vector<core::Cell> goalsOfOthers(const std::vector<Unit*>& units) const {
    std::vector<core::Cell> taken;
    for (const Unit* unit : world.units.of(order.side)) {
      if (!unit->alive() || unit->isInside() || std::find(units.begin(), units.end(), unit) != units.end())
        continue;
      taken.push_back(unit->path && unit->path->goal() ? *unit->path->goal() : unit->cell);
    }
    return taken;
  }

  // Returns the nearest cell where the unit can stand and that isn't taken. A vehicle or gun keeps two cells
  // between itself and the taken ones. Vehicles prefer cells without walls or water beside them, because a
  // vehicle is longer than a cell.
  std::optional<core::Cell> roomNear(core::Cell near, const Unit& unit, const std::vector<core::Cell>& taken,
                                     const core::Grid<std::uint8_t>& within = {}, int zone = 0) const {
    const int room = unit.type->infantry() ? 1 : 3;
    const Mover mover = moverOf(*unit.type);
    const auto isOpen = [&](core::Cell cell) { return world.map.passable(cell, mover); };
    const auto isFree = [&](core::Cell cell) {
      return isOpen(cell) && (!within.width() || within[cell]) && (!zone || world.map.zoneOf(cell) == zone) &&
             std::none_of(taken.begin(), taken.end(), [&](core::Cell other) {
               return std::abs(other.x - cell.x) < room && std::abs(other.y - cell.y) < room;
             });
    };
    // On online maps, the search begins on the side from which the unit comes, so that neither army has an
    // advantage.
    const auto& start = world.map.level().start;
    const core::Cell ahead = near - unit.cell;
    const bool isTurned = start[1] && start[2] && std::pair(ahead.x + ahead.y, ahead.x) < std::pair(0, 0);
    if (unit.type->vehicle()) {
      const auto place = nearestCell(near, 2, isTurned, [&](core::Cell cell) {
        return isFree(cell) && world.map.joined(unit.cell, cell, mover) && isOpen(cell + core::Cell{1, 0}) &&
               isOpen(cell + core::Cell{-1, 0}) && isOpen(cell + core::Cell{0, 1}) &&
               isOpen(cell + core::Cell{0, -1});
      });
      if (place) return place;
    }
    return nearestCell(near, 8, isTurned, isFree);
  }

  // The cells near `to` from which a unit can reach it. Units should stop only there, not on the other bank
  // of a river, which may be nearer in a straight line.
  const core::Grid<std::uint8_t>& bankAt(core::Cell to, const Unit& unit) {
    constexpr int BESIDE = 4, AROUND = 21;
    const Mover mover = moverOf(*unit.type);
    const auto [at, isNew] = banks.try_emplace(mover);
    if (!isNew) return at->second;
    const auto open =
        nearestCell(to, BESIDE, [&](core::Cell cell) { return world.map.passable(cell, mover); });
    if (open) at->second = world.map.groundAround(*open, AROUND, mover);
    return at->second;
  }

  void assault(const std::vector<UnitId>& ids, UnitId id) {
    const Unit* target = world.units.target(id);
    if (!target || target->side == order.side) return refuse();
    auto units = able(ids);
    if (units.empty()) return;
    const core::MapPoint middle = centreOf(units);
    std::vector<core::Cell> taken = goalsOfOthers(units);
    const bool areBatteries =
        std::ranges::all_of(units, [](const Unit* unit) { return unit->type->firesAtCells(); });
    bool any = false;
    for (Unit* unit : units) {
      const UnitType& type = *unit->type;
      if (type.reach() <= 0) continue;
      if (type.firesAtCells()) {
        any = shell(*unit, *target, areBatteries) || any;
        continue;
      }
      const float away = fireDistance(world, unit->at, core::centre(target->cell));
      const bool reaches = away <= type.reach();
      const bool stays = unit->building || (reaches && (unit->inTrench || unit->docked));
      if (!stays) dropOrders(*unit);
      if (reaches) {
        world.paths.forget(unit->id);
        dropPlane(*unit);
        aimAt(*unit, target->id);
      }
      const bool goes = !stays && canGo(*unit);
      any = any || goes || reaches;
      if (!goes && !reaches) turn(*unit, target->at);
      if (!goes) continue;
      const bool willSee = isLocated(world, unit->side, *target) || away <= type.vision * core::TILE;
      if (!unit->dug && away <= type.reach() / 2 && willSee && hasLineOfFire(world, *unit, *target)) {
        attackFromHere(*unit, target->id);
        continue;
      }
      // The units keep their places in the group, but move closer together. So they don't all go to one cell.
      core::Cell place =
          core::cellAt({target->at.x + std::clamp((unit->at.x - middle.x) / 2, -150.f, 150.f),
                        target->at.y + std::clamp((unit->at.y - middle.y) / 2, -150.f, 150.f)});
      if (units.size() == 1 || target->building) place = target->cell;
      if (auto room = roomNear(place, *unit, taken)) place = *room;
      taken.push_back(place);
      send(*unit, place, {.purpose = PathPurpose::attack, .unit = target->id});
    }
    if (!any) refuse();
  }

  World& world;
  const Order& order;
  std::map<Mover, core::Grid<std::uint8_t>> banks;  // the results of bankAt() for the order's only target
};

}

void executeOrder(World& world, const Order& order) { std::visit(Execution(world, order), order.what); }

}
