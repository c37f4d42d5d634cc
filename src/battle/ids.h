#pragma once
#include <compare>
#include <cstdint>

namespace battle {

// Units, buildings, planes and mines come and go while others remember them. A handle may be kept for ever;
// it finds nothing once its object is gone, even when the slot was given to another one.
template <class Tag>
struct Handle {
  std::uint32_t index = 0, generation = 0;  // generation 0: nobody
  explicit operator bool() const { return generation != 0; }
  bool operator==(const Handle&) const = default;
  auto operator<=>(const Handle&) const = default;
};
using UnitId = Handle<struct UnitTag>;
using BuildingId = Handle<struct BuildingTag>;
using TrenchId = Handle<struct TrenchTag>;
using PlaneId = Handle<struct PlaneTag>;
using MineId = Handle<struct MineTag>;

// The level files and messages write the sides as 1 and 2. Friendly
// units of a level are of side `own` too, but nobody commands them.
enum class Side : std::uint8_t { none = 0, own = 1, enemy = 2 };
constexpr Side other(Side side) {
  return side == Side::own ? Side::enemy : side == Side::enemy ? Side::own : Side::none;
}

// Who decided this: the player at this device, the player at the other device, a bot, or the mission script.
// The side says whose it is, the origin says who answers for its outcome.
enum class Origin : std::uint8_t { local, peer, bot, script };

}
