#include "battle/battle.h"

#include <bit>
#include <map>

#include "battle/air_support.h"
#include "battle/blast.h"
#include "battle/execute_order.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/occupancy.h"
#include "battle/path_queue.h"
#include "battle/peer/apply_report.h"
#include "battle/peer/report_limits.h"
#include "battle/projectiles.h"
#include "battle/referee.h"
#include "battle/script.h"
#include "battle/trains.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"
#include "battle/zones.h"
#include "core/units.h"

namespace battle {

namespace {
using core::unit::MINE, core::unit::HEAVY_MINE;

BattleSetup ready(BattleSetup setup) {
  if (setup.generals[int(Side::own)].carries(GADGET_NO_FOG)) {
    setup.rules.fog = false;
    setup.rules.firingGunsSeenByEnemy = true;
    if (setup.generals[int(Side::enemy)].carries(GADGET_NO_FOG)) setup.rules.enemyFog = false;
  }
  return setup;
}
}

// The parts of the battle. The constructors of some parts read the map, so `map` must be declared before them.
struct Battle::State {
  explicit State(BattleSetup battleSetup)
      : setup(ready(std::move(battleSetup))),
        random(setup.seed),
        map(setup.level),
        world{setup,   setup.rules, random, events,      map,   paths, vision, blasts,
              referee, script,      units,  projectiles, mines, air,   zones},
        paths(world),
        vision(world),
        blasts(world),
        referee(world),
        script(world),
        units(world),
        projectiles(world),
        mines(world),
        air(world),
        zones(world) {
    std::multimap<int, UnitId> placed = spawnGarrisons();
    placed.merge(spawnLevelUnits());
    std::vector<UnitId> numbered;
    for (const auto& [place, id] : placed) numbered.push_back(id);
    script.prepare(std::move(numbered));
    spawnArmies();
    zones.start();
    referee.start();
    units.armiesAreComplete();
  }

  // Creates the garrisons. In the result, the key of a soldier is LevelBuilding::place of the house.
  std::multimap<int, UnitId> spawnGarrisons() {
    std::multimap<int, UnitId> men;
    if (!setup.rules.garrisons) return men;
    for (const auto& house : map.buildings()) {
      const LevelBuilding& plan = *house.level;
      for (int count = 0; count < plan.garrisonCount; ++count) {
        Unit& unit = units.spawn({.kind = plan.garrisonUnit,
                                  .side = plan.garrisonSide,
                                  .cell = plan.cell,
                                  .origin = Origin::script,
                                  .tappable = false,
                                  .pillbox = plan.isPillbox(),
                                  .at = core::toMap(plan.at)});
        garrison(world, unit, house.id);
        men.emplace(plan.place, unit.id);
      }
    }
    return men;
  }

  // Creates the level's units, except the garrisons. In the result, the key of a unit is LevelUnit::place.
  // The result contains each car of a train, because path-cache files count the cars as units.
  std::multimap<int, UnitId> spawnLevelUnits() {
    std::multimap<int, UnitId> ids;
    for (const auto& plan : setup.level->units) {
      const UnitType& type = *setup.catalogue->unit(plan.kind);
      if (plan.kind == MINE || plan.kind == HEAVY_MINE) {
        if (setup.rules.mines) mines.lay(plan.side, plan.at, type.gun.damage, Origin::script);
      } else if (type.family == Family::train) {
        if (!setup.rules.trains) continue;
        Train train{{{plan.kind, plan.side}}, plan.cell, plan.cell};
        for (const int car : plan.cars)
          if (setup.catalogue->unit(car)) train.cars.push_back({car, plan.side});
        const Unit* car = units.find(placeTrain(world, train, plan.at, plan.trainHeading));
        for (; car; car = units.find(car->pulls)) ids.emplace(plan.place, car->id);
      } else {
        const Unit& unit = units.spawn({.kind = plan.kind,
                                        .side = plan.side,
                                        .cell = plan.cell,
                                        .rotation = plan.rotation,
                                        .origin = Origin::script,
                                        .at = plan.at});
        ids.emplace(plan.place, unit.id);
      }
    }
    return ids;
  }

  void spawnArmies() {
    std::map<int, Wing> wings;  // by group
    for (const auto& entry : setup.army) {
      const UnitType* type = setup.catalogue->unit(entry.kind);
      if (!type) continue;
      if (type->family == Family::aircraft) {
        if (entry.side != Side::own) continue;
        Wing& wing = wings.try_emplace(entry.group, Wing{entry.group, entry.kind, 0}).first->second;
        ++wing.count;
      } else if (map.holds(entry.cell)) {
        units
            .spawn({.kind = entry.kind,
                    .side = entry.side,
                    .cell = entry.cell,
                    .facing = entry.facing,
                    .group = entry.group,
                    .origin = entry.origin,
                    .number = entry.number})
            .isAuto = entry.isAuto;
      }
    }
    for (const auto& [group, wing] : wings) air.offer(wing);
  }

  void frame(double ms) {
    world.now += ms;
    limits.step(ms);
    referee.step(ms);
    if (world.stopped) return zones.step(ms);  // only the zones' flags go on moving
    vision.step(ms);
    paths.step(ms);
    units.step(float(ms));
    projectiles.step(float(ms));
    air.step(float(ms));
    mines.step(float(ms));
    zones.step(ms);
  }

  const BattleSetup setup;
  Random random;
  std::vector<Event> events;
  std::size_t oldEvents = 0;  // number of events that the next step deletes
  BattleMap map;
  World world;
  PathQueue paths;
  Vision vision;
  Blasts blasts;
  Referee referee;
  Script script;
  Units units;
  Projectiles projectiles;
  Mines mines;
  AirSupport air;
  Zones zones;
  ReportLimits limits;
};

Battle::Battle(BattleSetup setup) : state(std::make_unique<State>(std::move(setup))) {}
Battle::~Battle() = default;

void Battle::step(double frameMs) {
  state->events.erase(state->events.begin(), state->events.begin() + std::ptrdiff_t(state->oldEvents));
  if (frameMs > 0)
    state->frame(frameMs);
  else if (state->setup.rules.servePathsWhilePaused)
    state->paths.step(0);
  state->oldEvents = state->events.size();
}

bool Battle::give(const Order& order) { return !state->world.stopped && executeOrder(state->world, order); }

void Battle::applyReport(const Report& report) { battle::applyReport(state->world, state->limits, report); }

std::span<const Event> Battle::events() const { return state->events; }
bool Battle::over() const { return state->referee.over(); }
double Battle::time() const { return state->world.now; }
bool Battle::mayReinforce() const { return state->script.mayReinforce(); }
const BattleSetup& Battle::setup() const { return state->setup; }
const BattleRules& Battle::rules() const { return state->setup.rules; }
const BattleMap& Battle::map() const { return state->map; }
const Units& Battle::units() const { return state->units; }
const Vision& Battle::vision() const { return state->vision; }
const PathQueue& Battle::paths() const { return state->paths; }
const Projectiles& Battle::projectiles() const { return state->projectiles; }
const Mines& Battle::mines() const { return state->mines; }
const AirSupport& Battle::air() const { return state->air; }
const Blasts& Battle::blasts() const { return state->blasts; }
const Zones& Battle::zones() const { return state->zones; }
const Referee& Battle::referee() const { return state->referee; }
World& Battle::world() { return state->world; }
const PathCacheFile& Battle::eventPaths() const { return state->script.prepared(); }

namespace {
class Hash {
 public:
  template <class... Values>
  void add(Values... values) {
    (mix(bits(values)), ...);
  }
  std::uint64_t value() const { return state; }

 private:
  static std::uint64_t bits(float value) { return std::bit_cast<std::uint32_t>(value); }
  static std::uint64_t bits(double value) { return std::bit_cast<std::uint64_t>(value); }
  static std::uint64_t bits(core::Cell cell) {
    return std::uint64_t(std::uint32_t(cell.x)) << 32 | std::uint32_t(cell.y);
  }
  static std::uint64_t bits(core::MapPoint at) { return bits(at.x) << 32 | bits(at.y); }
  template <class Tag>
  static std::uint64_t bits(Handle<Tag> id) {
    return std::uint64_t(id.generation) << 32 | id.index;
  }
  template <class Whole>
    requires std::is_integral_v<Whole> || std::is_enum_v<Whole>
  static std::uint64_t bits(Whole value) {
    return std::uint64_t(value);
  }
  void mix(std::uint64_t value) {
    state = (state ^ value) * 0x9e3779b97f4a7c15u;
    state ^= state >> 29;
  }
  std::uint64_t state = 0xcbf29ce484222325u;
};
}

std::uint64_t Battle::hash() const {
  Hash hash;
  hash.add(state->world.now, state->random.seed(), state->referee.clock(), state->referee.outcome().reason);
  for (const Unit& unit : std::as_const(state->units)) {
    hash.add(unit.id, unit.type->id, unit.side, unit.at, unit.cell, unit.hull.facing(), unit.turret.facing(),
             unit.hp, unit.action, unit.target, unit.building, unit.ship, unit.reload.gun,
             unit.reload.machineGun, unit.lying, unit.dug);
    if (unit.path) hash.add(unit.path->next, unit.path->cells.size());
  }
  for (auto id : state->units.remains()) hash.add(id);
  for (const auto& house : state->map.buildings()) hash.add(house.hp, house.stage, house.garrison.size());
  for (const auto& shot : state->projectiles.all()) hash.add(shot.cell, shot.flownMs);
  for (const auto& plane : state->air.planes()) hash.add(plane.id, plane.at, plane.hp);
  for (const auto& mine : state->mines.all()) hash.add(mine.id, mine.cell, mine.fuseMs);
  for (auto mark : state->map.cells().all()) hash.add(mark);
  hash.add(state->paths.waiting());
  return hash.value();
}

}
