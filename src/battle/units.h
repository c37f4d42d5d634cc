// All units of a battle: creates, finds and removes them.
#pragma once
#include <map>
#include <memory>
#include <span>
#include <tuple>
#include <vector>

#include "battle/unit.h"

namespace battle {
struct World;

// The initial state of a unit. The level, the placed army, events, planes, carriers and reinforcements all
// fill one of these and call Units::spawn, so that no field is forgotten.
struct Spawn {
  int kind = 0;  // row of the dictionary table `units`
  Side side = Side::own;
  core::Cell cell;
  float rotation = 0;  // as levels write it, see startFacing()
  int facing = 0;      // 1-16, instead of a rotation
  int group = 0;
  std::optional<Origin> origin{};  // none: the leader of its side
  bool computer = false;           // acts by itself, like all units of bots and scripts
  bool tappable = true;
  bool pillbox = false;              // part of a pillbox: has its own values, and is lost with it
  int number = 0;                    // 0: the next free one
  std::optional<core::MapPoint> at;  // exactly here instead of the cell's centre
};

// Every unit of a battle by handle. Units stay where they are in memory until their remains are cleared away,
// so a reference holds during a step even if units join or die. The living are walked with a plain loop:
//
//   for (Unit& unit : units)            both sides, in order of arrival
//   for (Unit* unit : units.of(side))   one side
//
// Units that join during a loop are not visited by it; units that die during
// it are skipped from then on. The dead leave the lists between two steps,
// and stay findable as remains (`action` dead) while they lie on the map.
class Units {
  template <class List, class Item>
  struct Walk {
    List* list;
    std::size_t at, end;
    void skip() {
      while (at < end && !(*list)[at]->alive()) ++at;
    }
    Item& operator*() const { return *(*list)[at]; }
    Walk& operator++() {
      ++at;
      skip();
      return *this;
    }
    bool operator!=(std::nullptr_t) const { return at < end; }
  };
  using Living = std::vector<Unit*>;

 public:
  static constexpr std::size_t REMAINS = DEAD_BODIES;  // bodies and wrecks kept on the map

  explicit Units(World&);
  Unit& spawn(const Spawn&);  // tells event::UnitJoined
  // The kind of unit as this side fields it: its values include the skills of the general and gadgets.
  const UnitType& type(Side, int kind, bool pillbox = false);
  void step(float frameMs);  // one frame of all units
  // Null if the unit has left the map. Remains are still found.
  Unit* find(UnitId);
  const Unit* find(UnitId id) const { return const_cast<Units*>(this)->find(id); }
  const Unit* alive(UnitId id) const {
    auto unit = find(id);
    return unit && unit->alive() ? unit : nullptr;
  }
  Unit* alive(UnitId id) {
    auto unit = find(id);
    return unit && unit->alive() ? unit : nullptr;
  }
  // A unit that can be fired at. Passengers of a ship can't: they are lost with it.
  Unit* target(UnitId id) {
    Unit* unit = alive(id);
    return unit && !unit->ship ? unit : nullptr;
  }
  // Both devices of an online battle use the same numbers, also for units that join later: each device
  // numbers its own in separate blocks.
  Unit* byNumber(int number);  // the dead too
  const Unit* byNumber(int number) const { return const_cast<Units*>(this)->byNumber(number); }
  int numbersForMen();  // reserves numbers for the paratroopers of a raid: those after the returned one
  void armiesStand();   // call it when the armies stand: units that join later are reinforcements

  Walk<Living, Unit> begin() {
    Walk<Living, Unit> walk{&living, 0, living.size()};
    walk.skip();
    return walk;
  }
  std::nullptr_t end() { return nullptr; }
  Walk<const Living, const Unit> begin() const {
    Walk<const Living, const Unit> walk{&living, 0, living.size()};
    walk.skip();
    return walk;
  }
  std::nullptr_t end() const { return nullptr; }
  std::span<Unit* const> of(Side side) { return sides[std::size_t(side)]; }  // test alive() inside a step
  std::span<const Unit* const> of(Side side) const {
    return {sides[std::size_t(side)].data(), sides[std::size_t(side)].size()};
  }
  // Calls `each` with every living unit of a side within a ground distance, except for soldiers aboard ships.
  // It uses a grid of squares, so the cost depends only on the units nearby.
  template <class Each>
  void near(Side, core::MapPoint, float ground, Each each) const;
  int count(Side) const;                                      // alive
  int inZone(int zone, Side, int kind = 0) const;             // alive there; kind 0: all
  std::span<const UnitId> remains() const { return fallen; }  // oldest first

  void moved(Unit&);  // call whenever its cell changed, so that near() finds it

  // Only for the simulation. damage.h describes what a death means for other units.
  void buried(Unit&, bool remains);  // the unit has died; `remains`: its body or wreck stays on the map
  void clear(UnitId);                // remains leave the map
  void sweep();  // between two steps: drops the dead from the lists, and remains beyond the limit

 private:
  World& world;
  static constexpr std::size_t BLOCK = 64;
  struct Slot {
    Unit unit;
    std::uint32_t generation = 0;
  };
  Slot& slot(std::uint32_t index) { return blocks[index / BLOCK][index % BLOCK]; }

  std::vector<std::unique_ptr<Slot[]>> blocks;  // never moved, so references hold while units join
  std::vector<std::uint32_t> free, released;
  std::uint32_t used = 0;
  Living living;
  std::vector<Unit*> sides[3];
  std::vector<UnitId> fallen, gone;
  // A uniform grid of squares of 8 × 8 cells, with the units in each.
  static constexpr int SQUARE = 8;
  core::Grid<std::vector<Unit*>> squares[3];
  core::Cell square(core::Cell cell) const;
  int numbers = 0;
  bool isBegun = false;
  int block(int host, int guest) const;  // added to new unit numbers; 0 for the armies or with one device
  std::map<std::tuple<Side, int, bool>, UnitType> types;
  bool swept = true;
};

template <class Each>
void Units::near(Side side, core::MapPoint at, float ground, Each each) const {
  const auto& map = squares[std::size_t(side)];
  float reach = ground / 1.41421356f;  // a ground distance is √2 times the distance in map units
  core::Cell from = square(core::cellAt({at.x - reach, at.y - reach}));
  core::Cell to = square(core::cellAt({at.x + reach, at.y + reach}));
  for (int row = from.y; row <= to.y; ++row) {
    for (int column = from.x; column <= to.x; ++column) {
      for (Unit* unit : map.all()[std::size_t(map.index({column, row}))]) {
        const float x = unit->at.x - at.x, y = unit->at.y - at.y;
        if (2 * (x * x + y * y) <= ground * ground && unit->alive() && !unit->ship) each(*unit);
      }
    }
  }
}

}
