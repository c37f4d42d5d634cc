/*
 * Stores units in slots that never move and lists pointers to them three ways: all the living, by
 * side, and by side and map square for near(). spawn() fills a slot and enters the unit in these
 * lists. A death only queues the id; step() lets the units act and then calls sweep(), which takes
 * the dead off the lists before their slots may be used again. Each reuse raises the slot's
 * generation, so that the ids of earlier units no longer match.
 */
#include "battle/units.h"

#include <utility>

#include "battle/behaviour.h"
#include "battle/catalogue.h"
#include "battle/map.h"
#include "battle/posture.h"
#include "battle/world.h"
#include "core/units.h"

namespace battle {

// Squares are numbered from 1 like cells, so the square of the last cell is also the size of the
// grid. A map 100 cells wide needs (100 - 1) / 8 + 1 = 13 columns.
Units::Units(World& world) : world(world) {
  const core::Cell last = square({world.map.width(), world.map.height()});
  for (auto& side : squares) side = core::Grid<std::vector<Unit*>>(last.x, last.y);
}

core::Cell Units::square(core::Cell cell) const {
  // near() asks for corners that may lie outside the map. Clamping moves them to the border
  // squares, so its loops stay within the grid. Cells 1 to 8 give square 1, cell 9 gives square 2.
  int x = std::clamp(cell.x, 1, world.map.width()), y = std::clamp(cell.y, 1, world.map.height());
  return {(x - 1) / SQUARE + 1, (y - 1) / SQUARE + 1};
}

const UnitType& Units::type(Side army, int kind, bool pillbox) {
  // The key is entered first, so one lookup serves both a hit and a miss. Units keep pointers to
  // these values, which works because a std::map never moves its elements.
  auto [place, isNew] = types.try_emplace({army, kind, pillbox});
  UnitType& type = place->second;
  if (!isNew) return type;
  const UnitType* row = world.catalogue().unit(kind);
  if (!row) {
    // Otherwise the next call would find the empty entry and return it as a valid type.
    types.erase(place);
    throw std::invalid_argument("unit kind " + std::to_string(kind) + " is not in the dictionary");
  }
  type = world.rules.plainUnits ? withoutAbilities(*row) : *row;
  if (pillbox) {
    // The gunner of a pillbox is an anti-tank rifleman who reloads like an infantry gun and sees as far as a
    // recruit.
    if (auto gun = world.catalogue().unit(core::unit::INFANTRY_GUN))
      type.gun.delayMs = type.lightGun.delayMs = gun->gun.delayMs;
    if (auto recruit = world.catalogue().unit(core::unit::RECRUIT)) type.vision = recruit->vision;
    type.gun.range = 850;
  }
  type = withSkillsOf(world.general(army), std::move(type));
  if (world.rules.unitSpeed > 0 && type.speed > 0) type.speed = world.rules.unitSpeed;
  return type;
}

Unit& Units::spawn(const Spawn& spec) {
  const Controller controller = spec.controller.value_or(world.setup.controllers[std::size_t(spec.side)]);
  const Side army = world.armyOf(spec.side, controller);
  const UnitType& type = this->type(army, spec.kind, spec.pillbox);
  std::uint32_t index;
  if (free.empty()) {
    index = used++;
    if (index / BLOCK == blocks.size()) blocks.push_back(std::make_unique<Slot[]>(BLOCK));
  } else {
    index = free.back();
    free.pop_back();
  }
  Slot& slot = this->slot(index);
  Unit& unit = slot.unit = Unit{};
  unit.id = {index, ++slot.generation};
  unit.type = &type;
  unit.general = &world.general(army);
  unit.side = spec.side;
  unit.group = spec.group;
  unit.controller = controller;
  unit.isStarter = !isBegun;
  unit.tappable = spec.tappable;
  unit.pillbox = spec.pillbox;
  if (!isBegun) lastNumber = std::max(lastNumber, spec.number);
  // If the last number is 40, the next unit gets 41, or, once an online battle has begun, 10041 on
  // the host and 200041 on the guest.
  unit.number = spec.number ? spec.number : ++lastNumber + numberOffset(10'000, 200'000);
  unit.hp = type.hp;
  unit.at = spec.at.value_or(core::centre(spec.cell));
  unit.cell = spec.at ? core::cellAt(*spec.at) : spec.cell;
  // Soldiers have only the odd facings.
  unit.hull.set(!spec.facing      ? startFacing(spec.rotation, type.family)
                : type.infantry() ? spec.facing | 1
                                  : spec.facing);
  unit.turret = unit.hull;
  unit.secondTurret.set(unit.hull.facing() + 8);
  setDeployed(unit, type.deployable());
  // These timers start with different values, so that units created together don't all do
  // this work in the same step.
  unit.timers.sinceContact = float(index % 3) * 16;
  unit.timers.sinceInfluence = unit.timers.untilCollisionCheck = float(index % 16) * 60;

  unit.square = square(unit.cell);
  squares[std::size_t(unit.side)][unit.square].push_back(&unit);
  living.push_back(&unit);
  sides[std::size_t(unit.side)].push_back(&unit);
  world.tell(event::UnitJoined{unit.id});
  return unit;
}

Unit* Units::find(UnitId id) {
  if (!id || id.index >= used) return nullptr;
  Slot& slot = this->slot(id.index);
  return slot.unit.id == id ? &slot.unit : nullptr;
}

Unit* Units::byNumber(int number) {
  for (std::uint32_t index = 0; index < used; ++index) {
    Unit& unit = slot(index).unit;
    if (unit.id && unit.number == number) return &unit;
  }
  return nullptr;
}

int Units::numberOffset(int host, int guest) const {
  return !isBegun || !world.setup.online.hasPeer ? 0 : world.setup.online.isHost ? host : guest;
}

int Units::reserveNumbers(int count) {
  const int after = ++lastNumber + numberOffset(1'000'000, 2'000'000);
  // With a last number of 40 and a count of 5, offline, this returns 41 and leaves 46: the raid
  // uses 42 to 46, and the next unit gets 47.
  lastNumber += count;
  return after;
}

void Units::startBattle() { isBegun = true; }

int Units::inZone(int zone, Side side, int kind) const {
  if (!zone) return 0;
  int count = 0;
  for (const Unit* unit : of(side))
    count += unit->alive() && !unit->carriedBy && world.map.zoneOf(unit->cell) == zone &&
             (!kind || unit->type->id == kind);
  return count;
}

int Units::count(Side side) const {
  const auto& all = sides[std::size_t(side)];
  return int(std::count_if(all.begin(), all.end(), [](const Unit* unit) { return unit->alive(); }));
}

void Units::updateSquare(Unit& unit) {
  const core::Cell now = square(unit.cell);
  if (now == unit.square) return;
  auto& map = squares[std::size_t(unit.side)];
  std::erase(map[unit.square], &unit);
  map[now].push_back(&unit);
  unit.square = now;
}

void Units::died(Unit& unit, bool hasRemains) {
  (hasRemains ? fallen : gone).push_back(unit.id);
  swept = false;
}

void Units::clear(UnitId id) {
  Unit* unit = find(id);
  if (!unit || unit->alive()) return;
  // The id is a copy, because sweep() passes fallen.front(), and this line removes that element.
  std::erase(fallen, id);
  unit->id = {};
  released.push_back(id.index);
  swept = false;
}

void Units::sweep() {
  if (swept) return;
  while (fallen.size() > REMAINS) clear(fallen.front());
  for (const UnitId id : std::exchange(gone, {})) clear(id);
  auto dead = [](const Unit* unit) { return !unit->alive(); };
  // An entry is dropped only if the unit in its slot is dead. With a new unit already in that
  // slot, the old entry would stay, and the unit would be listed twice.
  std::erase_if(living, dead);
  for (auto& side : sides) std::erase_if(side, dead);
  for (auto& map : squares) {
    for (auto& here : map.all()) std::erase_if(here, dead);
  }
  // Only now can new units use these slots. Until here, step() may still have references to the old units.
  free.insert(free.end(), released.begin(), released.end());
  released.clear();
  swept = true;
}

void Units::step(double ms) {
  for (Unit& unit : *this) {
    if (world.stopped) break;
    stepUnit(world, unit, float(ms));
  }
  sweep();
}

}
