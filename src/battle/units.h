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

// The initial state of a unit, for Units::spawn().
struct Spawn {
  int kind = 0;  // row of the dictionary table `units`
  Side side = Side::own;
  core::Cell cell;
  float rotation = 0;  // in degrees, as in a level; startFacing() converts it
  int facing = 0;      // 1-16, instead of a rotation
  int group = 0;
  std::optional<Controller> controller{};  // who commands the unit; none: whoever commands the side's army
  bool tappable = true;
  bool pillbox = false;              // gunner of a pillbox, who vanishes with the pillbox
  int number = 0;                    // 0: the next free one
  std::optional<core::MapPoint> at;  // exactly here instead of the cell's centre
};

// All units of a battle, found by UnitId. While step() runs, references to units stay valid, even if units join
// or die. To visit units, use a plain loop:
//
//   for (Unit& unit : units)            both sides, in order of arrival
//   for (Unit* unit : units.of(side))   one side
//
// The first loop doesn't visit units that join during it, and skips dead units. In the second loop, check
// alive().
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
  static constexpr std::size_t REMAINS = 10;  // how many bodies and wrecks stay on the map

  explicit Units(World&);
  Unit& spawn(const Spawn&);  // sends event::UnitJoined
  // The values of a unit of this kind, with the skills and gadgets of the army's general (World::armyOf()).
  const UnitType& type(Side army, int kind, bool pillbox = false);
  void step(double ms);
  // Finds a dead unit, too, until its remains are cleared away.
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
    return unit && !unit->carriedBy ? unit : nullptr;
  }
  const Unit* target(UnitId id) const { return const_cast<Units*>(this)->target(id); }
  // Unit::number is the same on both devices of an online battle.
  Unit* byNumber(int number);  // finds dead units, too, as find() does
  const Unit* byNumber(int number) const { return const_cast<Units*>(this)->byNumber(number); }
  int reserveNumbers(int count);  // for a raid's paratroopers; the first is the returned number + 1
  void startBattle();             // units created later aren't starters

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
  // May contain dead units: they leave the list at the end of step().
  std::span<Unit* const> of(Side side) { return sides[std::size_t(side)]; }
  std::span<const Unit* const> of(Side side) const {
    return {sides[std::size_t(side)].data(), sides[std::size_t(side)].size()};
  }
  // Calls `each` with every living unit of a side whose groundDistance() to the point is at most `ground`,
  // except for soldiers aboard ships.
  template <class Each>
  void near(Side, core::MapPoint, float ground, Each each);
  template <class Each>
  void near(Side side, core::MapPoint at, float ground, Each each) const {
    const_cast<Units*>(this)->near(side, at, ground, [&](const Unit& unit) { each(unit); });
  }
  int count(Side) const;                                      // alive
  int inZone(int zone, Side, int kind = 0) const;             // living units there; kind 0: of any kind
  std::span<const UnitId> remains() const { return fallen; }  // oldest first

  void updateSquare(Unit&);  // call whenever its cell changed, so that near() finds it

  // To kill a unit, call killUnit() (damage.h), which calls died().
  void died(Unit&, bool hasRemains);  // `hasRemains`: a body or wreck stays on the map
  void clear(UnitId);                 // removes the remains of this unit from the map
  // Removes the dead from the lists, and the oldest remains from the map if there are more than REMAINS.
  void sweep();

 private:
  World& world;
  static constexpr std::size_t BLOCK = 64;
  struct Slot {
    Unit unit;
    std::uint32_t generation = 0;
  };
  Slot& slot(std::uint32_t index) { return blocks[index / BLOCK][index % BLOCK]; }

  std::vector<std::unique_ptr<Slot[]>> blocks;  // the blocks never move, so references to units stay valid
  std::vector<std::uint32_t> free, released;
  std::uint32_t used = 0;
  Living living;
  std::vector<Unit*> sides[3];
  std::vector<UnitId> fallen, gone;
  // For each side, the units in each square of 8 × 8 cells.
  static constexpr int SQUARE = 8;
  core::Grid<std::vector<Unit*>> squares[3];
  core::Cell square(core::Cell cell) const;
  int lastNumber = 0;
  bool isBegun = false;
  // Returns the offset for the numbers of new units: `host` or `guest`, so that the two devices of an online
  // battle never use the same number. 0 for the starting armies, and if there is no other device.
  int numberOffset(int host, int guest) const;
  std::map<std::tuple<Side, int, bool>, UnitType> types;
  bool swept = true;
};

template <class Each>
void Units::near(Side side, core::MapPoint at, float ground, Each each) {
  const auto& map = squares[std::size_t(side)];
  float reach = ground / 1.41421356f;  // a ground distance is √2 times the distance in map units
  core::Cell from = square(core::cellAt({at.x - reach, at.y - reach}));
  core::Cell to = square(core::cellAt({at.x + reach, at.y + reach}));
  for (int row = from.y; row <= to.y; ++row) {
    for (int column = from.x; column <= to.x; ++column) {
      for (Unit* unit : map.all()[std::size_t(map.index({column, row}))]) {
        const float x = unit->at.x - at.x, y = unit->at.y - at.y;
        if (2 * (x * x + y * y) <= ground * ground && unit->alive() && !unit->carriedBy) each(*unit);
      }
    }
  }
}

}
