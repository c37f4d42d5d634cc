// A generational handle to a unit, building, trench, plane or mine. It can be kept for ever: when its object
// is gone, the handle finds nothing, even if a new object uses the same slot.
#pragma once
#include <compare>
#include <cstdint>

namespace battle {

template <class Tag>
struct Handle {
  std::uint32_t index = 0, generation = 0;  // generation 0: empty
  explicit operator bool() const { return generation != 0; }
  bool operator==(const Handle&) const = default;
  auto operator<=>(const Handle&) const = default;
};
using UnitId = Handle<struct UnitTag>;
using BuildingId = Handle<struct BuildingTag>;
using TrenchId = Handle<struct TrenchTag>;
using PlaneId = Handle<struct PlaneTag>;
using MineId = Handle<struct MineTag>;

// Levels and messages contain these numbers. Friendly units of a level are of side `own`, too, but the player
// can't command them.
enum class Side : std::uint8_t { none = 0, own = 1, enemy = 2 };
constexpr Side other(Side side) {
  return side == Side::own ? Side::enemy : side == Side::enemy ? Side::own : Side::none;
}

// The device or program that commands a unit: the player at this device (`local`), the other device of an
// online battle (`peer`), a bot at this device, or the level with its mission script.
enum class Controller : std::uint8_t { local, peer, bot, script };

}
