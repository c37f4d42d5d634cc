#include "battle/execute_order.h"

#include <map>

#include "battle/air_support.h"
#include "battle/barrage.h"
#include "battle/damage.h"
#include "battle/group_goals.h"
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
constexpr core::Cell FORMATIONS[3][5] = {{{0, 0}, {8, 0}, {0, 8}, {-8, 0}, {0, -8}},
                                         {{0, 0}, {1, 0}, {0, 1}, {-1, 0}, {0, -1}},
                                         {{0, -3}, {1, -1}, {2, 1}, {-2, 1}, {-1, -1}}};

class Execution {
 public:
  Execution(World& world, const Order& order) : world(world), order(order) {}

  bool operator()(const order::Move& move) {
    if (!world.map.holds(move.to)) return false;
    const std::vector<Unit*> units = able(move.units);
    std::vector<Unit*> movers;
    for (Unit* unit : units) {
      if (obeysMoves(*unit))
        movers.push_back(unit);
      else
        turn(*unit, core::centre(move.to));
    }
    const std::vector<core::Cell> goals = GroupGoals(world, order.side, units).forMove(move.to, movers);
    for (std::size_t i = 0; i < movers.size(); ++i) {
      dropOrders(*movers[i]);
      UnitPath path;
      if (units.size() > 1 && movers[i]->type->infantry()) {
        path.startMs = float(world.random.whole(1, RAGGED_MS));
        path.lane = {float(world.random.whole(-LANE, LANE)), float(world.random.whole(-LANE, LANE))};
      }
      send(*movers[i], goals[i], std::move(path), {}, move.to);
    }
    return !movers.empty();
  }

  bool operator()(const order::AttackUnit& attack) { return assault(attack.units, attack.target); }

  bool operator()(const order::AttackBuilding& attack) {
    if (!world.map.exists(attack.target)) return false;
    const auto& garrison = world.map.building(attack.target).garrison;
    return !garrison.empty() && assault(attack.units, garrison.front());
  }

  bool operator()(const order::AttackCell& attack) {
    const std::vector<Unit*> others =
        companions(attack.units, [](const UnitType& type) { return type.firesAtCells(); });
    const bool isObeyed =
        anyObeys(attack.units, [&](Unit& unit) { return tryBarrage(unit, attack.target, attack.enemy); });
    if (isObeyed) stop(others);
    return isObeyed;
  }

  bool operator()(const order::CeaseFire& cease) {
    return anyObeys(cease.units, [&](Unit& unit) {
      stopBarrage(unit);
      return true;
    });
  }

  bool operator()(const order::EnterBuilding& enter) {
    if (!world.map.exists(enter.building)) return false;
    const Building& house = world.map.building(enter.building);
    const Unit* inside = house.garrison.empty() ? nullptr : world.units.alive(house.garrison.front());
    if (house.isDestroyed || (inside && inside->side != order.side)) return false;
    // The soldiers' path searches treat the cells around the house as passable. Each soldier goes to the
    // nearest entrance. If several entrances are about equally near, the soldiers spread over them.
    auto ring = std::make_shared<const std::vector<core::Cell>>(world.map.entrances(house));
    std::vector<core::Cell> taken;
    return anyObeys(enter.units, [&](Unit& unit) {
      if (unit.building == enter.building) return true;
      if (!unit.type->entersHouses()) return false;
      const std::vector<core::Cell> doors = world.map.doors(house, pathStart(world, unit));
      if (doors.empty()) return false;
      auto cost = [&](core::Cell cell) {
        float x = float(cell.x - unit.cell.x), y = float(cell.y - unit.cell.y);
        const bool used = std::find(taken.begin(), taken.end(), cell) != taken.end();
        return x * x + y * y + (used ? 4.f : 0.f);
      };
      const core::Cell door =
          *std::min_element(doors.begin(), doors.end(), [&](auto a, auto b) { return cost(a) < cost(b); });
      taken.push_back(door);
      dropOrders(unit);
      send(unit, door, {.purpose = PathPurpose::enterBuilding, .building = enter.building}, ring);
      return true;
    });
  }

  bool operator()(const order::LeaveBuilding& leave) {
    return anyObeys(leave.units, [&](Unit& unit) {
      // Soldiers who are still on their way into the house stay outside, too.
      if (unit.path && unit.path->purpose == PathPurpose::enterBuilding) dropOrders(unit);
      return comeOut(world, unit);
    });
  }

  bool operator()(const order::EnterTrench& enter) {
    return anyObeys(enter.units, [&](Unit& unit) {
      if (unit.inTrench && unit.trench == enter.trench) {  // another place in it would cost him his cover
        dropOrders(unit);
        return true;
      }
      // A soldier who has stopped on the way there, for example to attack, still has a place.
      const bool isExpected = unit.trench && unit.trench == enter.trench;
      TrenchCell* place = isExpected              ? world.map.trenchCell(unit.trenchCell)
                          : unit.type->infantry() ? world.map.freeTrenchCell(enter.trench)
                                                  : nullptr;
      if (!place) return false;
      dropOrders(unit);
      reserveTrenchCell(world, unit, enter.trench, *place);
      send(unit, place->cell, {.purpose = PathPurpose::enterTrench});
      return true;
    });
  }

  bool operator()(const order::Board& board) {
    const Unit* ship = world.units.alive(board.ship);
    if (!ship || ship->side != order.side || !ship->docked) return false;
    const std::vector<core::Cell> shore = world.map.landingsNear(ship->cell);
    if (shore.empty()) return false;
    return anyObeys(board.units, [&](Unit& unit) {
      if (unit.type->ship || !obeysMoves(unit)) return false;
      dropOrders(unit);
      send(unit, world.random.pick(shore),
           {.purpose = PathPurpose::board, .unit = ship->id, .shipCell = ship->cell});
      return true;
    });
  }

  bool operator()(const order::Dock& dock) {
    return anyObeys(dock.ships, [&](Unit& ship) {
      if (!ship.type->transportShip) return false;
      dropOrders(ship);
      send(ship, dock.dock, {.purpose = PathPurpose::dock});
      return true;
    });
  }

  bool operator()(const order::Disembark& disembark) {
    return anyObeys(disembark.carriers, [&](Unit& carrier) {
      std::vector<core::Cell> places;
      for (const int kind : carrier.type->carries) {
        auto cell = world.map.freeCell(carrier.cell, 0, places);
        if (!cell && places.empty()) return false;  // no free cell: the soldiers stay inside
        places.push_back(cell ? *cell : places.back());
        world.units.spawn({.kind = kind,
                           .side = carrier.side,
                           .cell = places.back(),
                           .group = carrier.group,
                           .controller = carrier.controller});
      }
      if (places.empty()) return false;
      removeFromBattle(world, carrier);
      return true;
    });
  }

  bool operator()(const order::SetLying& lie) {
    const bool isObeyed = anyObeys(lie.units, [&](Unit& unit) {
      if (!unit.canLieDown()) return false;
      lie.isLying ? lieDown(unit) : getUp(unit);
      world.vision.refresh(unit);
      return true;
    });
    world.vision.refresh();
    return isObeyed;
  }

  bool operator()(const order::Dig& dig) {
    if (dig.isDug) stop(companions(dig.units, [](const UnitType& type) { return type.digsIn; }));
    return anyObeys(dig.units, [&](Unit& unit) {
      if (unit.busy() || unit.dug == dig.isDug || unit.pulledBy || (dig.isDug && !unit.type->digsIn))
        return false;
      dropOrders(unit);
      startDigging(unit);
      return true;
    });
  }

  bool operator()(const order::SetDeployed& deploy) {
    if (deploy.isDeployed)
      stop(companions(deploy.units, [](const UnitType& type) { return type.deployable(); }));
    return anyObeys(deploy.units, [&](Unit& unit) {
      if (deploy.isDeployed && unit.barrage.on) return true;  // it is set up, and goes on firing
      stopBarrage(unit);
      if (!unit.type->deployable() || unit.pulledBy) return false;
      dropOrders(unit);
      battle::setDeployed(unit, deploy.isDeployed);
      if (!deploy.isDeployed) dropTarget(unit);
      return true;
    });
  }

  bool operator()(const order::SpreadOut& spread) {
    const std::vector<Unit*> units = able(spread.units);
    const core::Cell middle = core::cellAt(centreOf(units));
    const auto& places = FORMATIONS[std::size_t(std::clamp(spread.formation, 1, 3) - 1)];
    constexpr int AROUND = 30, FARTHEST = 9;  // steps from `nearest`; cells from a place in the formation
    std::vector<core::Cell> taken;
    bool isObeyed = false;
    for (std::size_t i = 0; i < std::min<std::size_t>(units.size(), 5); ++i) {
      const Mover mover = moverOf(*units[i]->type);
      // All gather on the bank of the unit that is nearest to the middle. Otherwise, some would drive a long way
      // round a river.
      const auto away = [&](const Unit* unit) { return core::cellDistance(unit->cell, middle); };
      const Unit* nearest = *std::ranges::min_element(units, {}, away);
      const auto ground = world.map.groundAround(nearest->cell, AROUND, mover);
      auto cell = nearestCell(middle + places[i], FARTHEST, [&](core::Cell place) {
        return ground.at(place) && std::ranges::find(taken, place) == taken.end();
      });
      if (!cell) cell = world.map.freeCell(middle + places[i], 0, taken, mover);
      if (!cell) continue;
      taken.push_back(*cell);
      if (!obeysMoves(*units[i])) continue;
      dropOrders(*units[i]);
      send(*units[i], *cell, {});
      isObeyed = true;
    }
    return isObeyed;
  }

  bool operator()(const order::Hook& hook) {
    Unit* gun = world.units.alive(hook.gun);
    if (!gun || !gun->type->towable || gun->pulledBy) return false;
    // A gun swings out behind its tractor. So it may have been released between the trees, or in a house.
    auto under = std::make_shared<const std::vector<core::Cell>>(1, gun->cell);
    return anyObeys({hook.tractor}, [&](Unit& tractor) {
      if (!tractor.type->canTow || tractor.pulls || gun->side != tractor.side) return false;
      dropOrders(tractor);
      // A gun on the move waits for its tractor. Otherwise it would be gone when the tractor arrives.
      if (gun->controller == tractor.controller) {
        world.pathQueue.remove(gun->id);
        if (gun->path) halt(*gun);
      }
      send(tractor, gun->cell, {.purpose = PathPurpose::hook, .unit = gun->id}, under);
      return true;
    });
  }

  bool operator()(const order::Unhook& unhook) {
    return anyObeys(unhook.units, [&](Unit& unit) {
      Unit* tractor = unit.pulledBy ? world.units.alive(unit.pulledBy) : &unit;
      if (!tractor || !tractor->pulls) return false;
      battle::unhook(world, *tractor);
      return true;
    });
  }

  bool operator()(const order::LayMine& lay) {
    return anyObeys(lay.units, [&](Unit& unit) {
      if (unit.type->minelayer) startLayingMine(world, unit);
      return unit.type->minelayer;
    });
  }

  bool operator()(const order::AirSupport& call) {
    return world.air.launch(order.side, call.group, call.target, order.controller);
  }

  bool operator()(const order::CallUnits& call) {
    return world.zones.callUnits(call.zone, order.side, call.group);
  }

  bool operator()(const order::Surrender&) {
    world.referee.surrender(order.side);
    return true;
  }

  bool operator()(const order::Reinforce&) {
    world.script.reinforce();
    return true;
  }

  bool operator()(const order::Stop& stop) {
    return anyObeys(stop.units, [&](Unit& unit) {
      dropOrders(unit);
      return true;
    });
  }

 private:
  // The units of the list that can obey the order now. Units can't while they lay a mine or are aboard a ship. An order
  // of the player calls the digging in off.
  std::vector<Unit*> able(const std::vector<UnitId>& ids) {
    std::vector<Unit*> units;
    for (const UnitId id : ids) {
      Unit* unit = world.units.alive(id);
      if (!unit || unit->layingMs > 0 || unit->carriedBy) continue;
      if (unit->isDiggingIn() && order.controller != Controller::local) continue;
      const bool mine =
          unit->side == order.side && (unit->obeysPlayer() || order.controller != Controller::local);
      if (mine || world.rules.bothSidesObey) units.push_back(unit);
    }
    return units;
  }

  // Lets each of these units carry out the order. `obey` returns whether the unit can do it.
  template <class Obey>
  bool anyObeys(const std::vector<UnitId>& ids, Obey obey) {
    bool isObeyed = false;
    for (Unit* unit : able(ids)) isObeyed |= obey(*unit);
    return isObeyed;
  }

  bool obeysMoves(const Unit& unit) const {
    const bool stays = (unit.dug && !unit.isDiggingOut()) || (unit.type->deployable() && unit.deployed);
    return unit.type->speed > 0 && !unit.pulledBy && !stays;
  }

  void dropOrders(Unit& unit) {
    stopBarrage(unit);
    world.pathQueue.remove(unit.id);
    halt(unit);
    if (unit.isDiggingIn()) unit.diggingMs = 0;
  }

  void stop(const std::vector<Unit*>& units) {
    for (Unit* unit : units) dropOrders(*unit);
  }

  // On the march, the player lets a squad dig in, set up its guns or shell a cell. Returns those who can't do it and
  // have to stop, too. Otherwise they would drive on to the enemy alone. But if the others are already standing, they
  // may still come after them, or go somewhere else on an order of their own.
  template <class Check>
  std::vector<Unit*> companions(const std::vector<UnitId>& ids, Check staysThere) {
    std::vector<Unit*> units = able(ids);
    const auto isStopped = [&](const Unit* unit) {
      return staysThere(*unit->type) && (unit->path || world.pathQueue.isWaiting(unit->id));
    };
    if (std::ranges::none_of(units, isStopped)) return {};
    std::erase_if(units, [&](const Unit* unit) {
      return staysThere(*unit->type) || unit->type->ship || unit->barrage.on;
    });
    return units;
  }

  // Starts a barrage on a cell, or aims the current one at it. False: the unit can't fire there.
  bool tryBarrage(Unit& unit, core::Cell cell, UnitId target = {}) {
    const UnitType& type = *unit.type;
    if (!type.firesAtCells() || unit.pulledBy) return false;
    if (!barrageRange(unit).contains(screenDistance(unit.at, core::centre(cell)))) {
      if (type.longRange) stopBarrage(unit);
      return false;
    }
    // The barrage would end before the first shot, and an earlier one with it.
    if (unit.controller == Controller::local && hitsOnlyFriends(world.units, world.vision, unit.side, cell))
      return false;
    world.pathQueue.remove(unit.id);
    halt(unit);
    startBarrage(unit, cell, target);
    return true;
  }

  // Sends a long-range gun or a launcher against a unit. If necessary, the gun drives into range first.
  // If `isSafe` is false, other units are or come close to the target. Then the gun doesn't shell it, because the
  // shells could hit these units. Returns false if the gun got nothing to do.
  bool shell(Unit& unit, const Unit& target, bool isSafe) {
    if (isSafe && tryBarrage(unit, shellTarget(world, target), target.id)) return true;
    if (screenDistance(unit.at, target.at) <= unit.type->gun.range) {
      if (!isSafe) dropOrders(unit);
      return false;
    }
    if (!obeysMoves(unit)) {
      turn(unit, target.at);
      return false;
    }
    dropOrders(unit);
    sendToAttack(unit, target.cell, {.target = target.id, .shells = isSafe});
    return true;
  }

  // Soldiers cross woods, but tanks can't follow them there. So each kind of movers follows the first of its own.
  std::shared_ptr<Path> leadOf(const UnitType& type) {
    auto& lead = leads[moverOf(type)];
    if (!lead) lead = std::make_shared<Path>();
    return lead;
  }

  void send(Unit& unit, core::Cell to, UnitPath path,
            std::shared_ptr<const std::vector<core::Cell>> open = {},
            std::optional<core::Cell> fallback = {}) {
    PathRequest request{.unit = unit.id,
                        .to = to,
                        .mover = moverOf(*unit.type),
                        .open = std::move(open),
                        .fallback = fallback,
                        .lead = leadOf(*unit.type)};
    request.path = std::move(path);
    world.pathQueue.add(std::move(request));
  }

  void sendToAttack(Unit& unit, core::Cell to, const AttackOrder& attack) {
    world.pathQueue.add({.unit = unit.id,
                         .to = to,
                         .mover = moverOf(*unit.type),
                         .attack = attack,
                         .lead = leadOf(*unit.type)});
  }

  // For units that can't go to the target. Soldiers and deployed guns at least turn toward it.
  void turn(Unit& unit, core::MapPoint to) {
    if (!unit.building && !unit.pulledBy && (unit.type->infantry() || unit.deployed))
      unit.turnTo = unit.facingTo(to);
  }

  bool assault(const std::vector<UnitId>& ids, UnitId id) {
    const Unit* target = world.units.target(id);
    if (!target || target->side == order.side) return false;
    const std::vector<Unit*> units = able(ids);
    GroupGoals goals(world, order.side, units);
    // One soldier who can fire from the trench keeps the others there, too.
    const bool isTrenchNear = std::ranges::any_of(units, [&](const Unit* unit) {
      const float away = fireDistance(world, unit->at, core::centre(target->cell));
      return unit->inTrench && away <= unit->type->reach() && willSee(*unit, *target, away) &&
             canHit(world, *unit, *target);
    });
    const auto stays = [&](const Unit* unit) {
      return unit->type->reach() <= 0 || !obeysMoves(*unit) || (unit->inTrench && isTrenchNear);
    };
    // Anti-aircraft guns stay beside howitzers that can shell the target. Alone they would fall there, and the
    // howitzers would hold their fire for their sake.
    const bool isBattery = std::ranges::any_of(units, [&](const Unit* unit) {
      return unit->type->longRange && !unit->pulledBy &&
             screenDistance(unit->at, target->at) >= barrageRange(*unit).least;
    });
    const auto guards = [&](const Unit* unit) { return isBattery && unit->type->antiAir; };
    constexpr float SHELLED = 250;  // ground distance: rockets can hurt units this close to their target
    const bool isSafe = std::ranges::all_of(units, [&](const Unit* unit) {
      const bool keepsAway = stays(unit) || guards(unit) || unit->type->deployable();  // guns fire from afar
      return unit->type->firesAtCells() || (keepsAway && !unit->near(*target, SHELLED));
    });
    bool isObeyed = false;
    for (Unit* unit : units) {
      const bool mayGo = !stays(unit) && !(isSafe && guards(unit));
      const bool obeys =
          unit->type->firesAtCells() ? shell(*unit, *target, isSafe) : attack(*unit, *target, goals, mayGo);
      isObeyed = isObeyed || obeys;
    }
    // Unarmed vehicles of the squad stop. Otherwise they would drive on to their older goal, without the others.
    for (Unit* unit : units)
      if (isObeyed && unit->type->reach() <= 0) dropOrders(*unit);
    return isObeyed;
  }

  // Whether the target is in sight, or will be as soon as the unit has turned to it.
  bool willSee(const Unit& unit, const Unit& target, float away) const {
    return isLocated(world, unit.side, target) || away <= unit.type->vision * core::TILE;
  }

  // Lets the unit fire from where it stands or, if it may go, sends it closer to the target. False: it can do
  // neither.
  bool attack(Unit& unit, const Unit& target, GroupGoals& goals, bool mayGo) {
    // `away` ends at the centre of the target's cell. arriveToAttack() measures to the target itself, so the two
    // differ a little.
    const float reach = unit.type->reach(), away = fireDistance(world, unit.at, core::centre(target.cell));
    if (reach <= 0 || unit.pulledBy) return false;
    const bool isInRange = away <= reach;
    // Soldiers never come out of a house to attack. In range, units don't leave a trench or a dock either.
    const bool stays = unit.building || (isInRange && (unit.inTrench || unit.docked));
    if (!stays) dropOrders(unit);
    if (isInRange) {
      world.pathQueue.remove(unit.id);
      dropPlane(unit);
      aimAt(unit, target.id);
    }
    if (stays || !mayGo) {
      if (!isInRange) turn(unit, target.at);
      // An enemy who fires from far away in the dark stays hidden also when the unit has turned to him. A dug-in
      // tank turns only its turret, and sees no more than before.
      const float farthestSight = (unit.type->vision + 2) * GROUND_PER_CELL;
      const bool canFind = isLocated(world, unit.side, target) || unit.wasHitInHoleBy(target.id) ||
                           (!unit.dug && away <= farthestSight);
      // A target on the move may come into the line of fire at any moment. Then the unit fires by itself.
      return isInRange && (target.path || (canFind && canHit(world, unit, target)));
    }
    // From half its range, a unit that can see and hit the target needn't come closer.
    if (!unit.dug && away <= reach / 2 && willSee(unit, target, away) && hasLineOfFire(world, unit, target))
      attackFromHere(unit, target.id);
    else
      sendToAttack(unit, goals.forAttack(target, unit), {.target = target.id});
    return true;
  }

  World& world;
  const Order& order;
  std::map<Mover, std::shared_ptr<Path>> leads;  // see PathRequest
};

}

bool executeOrder(World& world, const Order& order) {
  return std::visit(Execution(world, order), order.what);
}

}
