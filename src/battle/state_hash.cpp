/*
 * Reduces the state of a battle to one 64-bit number. stateHash() feeds in the clock, random seed,
 * units, houses, shots, planes, mines and cell marks; bits() turns each value into an integer, and
 * mix() folds it into the state so far. The result therefore depends on the order of the values
 * too, and two battles match only if their lists run in the same order.
 */
#include "battle/state_hash.h"

#include <bit>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/path_queue.h"
#include "battle/projectiles.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {

namespace {
class Hash {
 public:
  template <class... Values>
  void add(Values... values) {
    (mix(bits(values)), ...);
  }
  std::uint64_t value() const { return state; }

 private:
  // Takes the exact bit pattern, so even the smallest difference in rounding changes the hash.
  static std::uint64_t bits(float value) { return std::bit_cast<std::uint32_t>(value); }
  static std::uint64_t bits(double value) { return std::bit_cast<std::uint64_t>(value); }
  static std::uint64_t bits(core::Cell cell) {
    // The casts to 32 bits keep a negative y out of the upper half: -1 fills only the lower 32
    // bits and leaves x intact.
    return std::uint64_t(std::uint32_t(cell.x)) << 32 | std::uint32_t(cell.y);
  }
  static std::uint64_t bits(core::MapPoint at) { return bits(at.x) << 32 | bits(at.y); }
  template <class Tag>
  static std::uint64_t bits(Handle<Tag> id) {
    // The generation tells apart two handles that share an index.
    return std::uint64_t(id.generation) << 32 | id.index;
  }
  template <class Whole>
    requires std::is_integral_v<Whole> || std::is_enum_v<Whole>
  static std::uint64_t bits(Whole value) {
    return std::uint64_t(value);
  }
  void mix(std::uint64_t value) {
    state = (state ^ value) * 0x9e3779b97f4a7c15u;
    // A product carries differences only towards higher bits; the shift brings them back down.
    state ^= state >> 29;
  }
  std::uint64_t state = 0xcbf29ce484222325u;
};
}

std::uint64_t stateHash(const World& world) {
  Hash hash;
  hash.add(world.now, world.random.seed(), world.referee.clock(), world.referee.outcome().reason);
  for (const Unit& unit : std::as_const(world.units)) {
    hash.add(unit.id, unit.type->id, unit.side, unit.at, unit.cell, unit.hull.facing(), unit.turret.facing(),
             unit.hp, unit.action, unit.target, unit.building, unit.carriedBy, unit.reload.gun,
             unit.reload.lightGun, unit.lying, unit.dug);
    // Of a path, only the progress and the length count, not its cells.
    if (unit.path) hash.add(unit.path->next, unit.path->cells.size());
  }
  for (auto id : world.units.remains()) hash.add(id);
  for (const auto& house : world.map.buildings()) hash.add(house.hp, house.stage, house.garrison.size());
  for (const auto& shot : world.projectiles.all()) hash.add(shot.cell, shot.flownMs);
  for (const auto& plane : world.air.planes()) hash.add(plane.id, plane.at, plane.hp);
  for (const auto& mine : world.mines.all()) hash.add(mine.id, mine.cell, mine.fuseMs);
  for (auto mark : world.map.cells().all()) hash.add(mark);
  hash.add(world.pathQueue.waiting());
  return hash.value();
}

}
