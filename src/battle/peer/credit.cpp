#include "battle/peer/credit.h"

#include <algorithm>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"
#include "battle/zones.h"

namespace battle {

namespace {

constexpr int RIFLEMAN = 9, SHIPS[] = {111, 117, 118, 120};  // crews, and what zones on the water give
constexpr double A_SECOND = 1000, MINUTE = 60 * A_SECOND;
constexpr int JOIN_AT_ONCE = 40, JOIN_A_MINUTE = 40, PLANES_A_MINUTE = 15;
constexpr float CELLS = core::TILE, TOWED = 60;  // screen units a second, for guns behind a tractor
constexpr float NEAR = 20 * CELLS;               // as far as somebody drives while the line is cut
constexpr int MOST_DOUBTS = 30;  // seconds in which the score contradicts what stands on the map

}

Credit::Credit(World& world) : world(world), joining{RIFLEMAN} {
  const OnlineTerms& terms = world.setup.online;
  for (const auto& kinds : terms.prizes) joining.insert(kinds.begin(), kinds.end());
  if (terms.isOnWater) joining.insert(std::begin(SHIPS), std::end(SHIPS));
  joinsInTheAir = terms.isOnWater || std::ranges::any_of(joining, [&](int kind) {
                    const UnitType* type = world.catalogue().unit(kind);
                    return type && type->family == Family::aircraft;
                  });
  for (const PlacedUnit& unit : world.setup.army) {
    const UnitType* type = world.catalogue().unit(unit.unitDictID);
    if (type && type->family == Family::aircraft && unit.side == Side::enemy) ++planes;
    if (type) joining.insert(type->carries.begin(), type->carries.end());
  }
  for (const int kind : std::set(joining))
    if (const UnitType* type = world.catalogue().unit(kind))
      joining.insert(type->carries.begin(), type->carries.end());
}

bool Credit::mayJoin(const UnitType& type) {
  if (!joining.contains(type.id) || joined > JOIN_AT_ONCE + JOIN_A_MINUTE * world.now / MINUTE) return false;
  ++joined;
  return true;
}

bool Credit::mayStand(const Unit& unit, core::MapPoint at) {
  double& last = heard.try_emplace(unit.number, world.now - 2 * A_SECOND).first->second;
  const double seconds = (world.now - last) / A_SECOND + 3;  // some messages are late
  const float speed = std::max(unit.type->speed, TOWED);
  // Whoever sat in a ship or a house comes out where that stands.
  const bool isThere = unit.hidden() || screenDistance(unit.at, at) <= 6 * CELLS + 2 * speed * float(seconds);
  if (isThere) last = world.now;
  return isThere;
}

// Whoever has fallen may have fired before.
bool Credit::mayHarm(const Unit& hit) const {
  if (hit.origin == Origin::peer || world.now < lastRaid + 2 * MINUTE) return true;
  const auto reaches = [&](const Unit& unit) {
    return unit.side != hit.side &&
           (unit.type->firesAtCells() && world.general(unit.side).carries(GADGET_FAR_ARTILLERY) ||
            groundDistance(unit.at, hit.at) <= 1.5f * unit.type->reach() + NEAR);
  };
  for (const Unit& unit : world.units)
    if (reaches(unit)) return true;
  return std::ranges::any_of(world.units.remains(),
                             [&](UnitId id) { return reaches(*world.units.find(id)); }) ||
         std::ranges::any_of(mines, [&](core::MapPoint mine) { return groundDistance(mine, hit.at) < NEAR; });
}

bool Credit::mayFly(const UnitType& type, int count) {
  const double fromZones = joinsInTheAir ? PLANES_A_MINUTE * (1 + world.now / MINUTE) : 0;
  if (type.family != Family::aircraft || count > planes + fromZones) return false;
  planes -= count;
  lastRaid = world.now;
  return true;
}

bool Credit::isTrue(report::Score& told) {
  std::erase_if(told.dead, [&](int number) {
    const Unit* unit = world.units.byNumber(number);
    return unit && unit->alive() && !mayHarm(*unit);
  });
  if (world.setup.online.isHost || world.setup.online.arePartners) return true;

  // Our own units stand where we know them to stand.
  int held = 0, wrong = 0;
  for (int zone = 1; zone <= int(told.zones.size()); ++zone) {
    if (told.zones[std::size_t(zone - 1)] != Side::enemy) continue;
    ++held;
    wrong += world.units.inZone(zone, Side::own) && !world.units.inZone(zone, Side::enemy);
  }
  doubts = wrong ? doubts + 1 : std::max(0, doubts - 1);
  if (held < 4)
    heldSince = -1;
  else if (heldSince < 0)
    heldSince = world.now;
  return doubts <= MOST_DOUBTS && (told.end == EndReason::none || mayEnd(told.end));
}

bool Credit::mayEnd(EndReason reason) const {
  const Referee& referee = world.referee;
  switch (reason) {
    case EndReason::failZones:
      return heldSince >= 0;
    case EndReason::failTime:
      return heldSince >= 0 && world.now - heldSince > (core::ZONE_HOLDING_TIME - 20) * A_SECOND;
    case EndReason::loseArmy: {
      int left = 0;
      for (const Unit& unit : world.units) left += unit.side == Side::own && unit.isStarter && !mayHarm(unit);
      return left == 0;
    }
    case EndReason::draw:
      return world.zones.secondsToDraw() < 60;
    case EndReason::surrendered:
      return referee.pending() == reason;
    default:
      return true;
  }
}

}
