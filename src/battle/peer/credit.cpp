/*
 * Judges whether claims of the other device can be true, by what this device knows. The
 * constructor gathers the kinds that may join and counts the planes brought along, hear() notes
 * gaps in the connection, and the other methods compare a claim with allowances, several of which
 * grow with time. A yes may use up part of an allowance or record a new place, so ask once per
 * claim. mayHarm() also serves isTrue() and mayEnd(), which judge the dead and the end in a score.
 */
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

constexpr int MINE = 63, RIFLEMAN = 9,
              SHIPS[] = {111, 117, 118, 120};  // crews, and what zones on the water give
constexpr double A_SECOND = 1000, MINUTE = 60 * A_SECOND;
constexpr int JOIN_AT_ONCE = 40, JOIN_A_MINUTE = 40, PLANES_A_MINUTE = 15;
constexpr float SLACK = 6 * core::TILE;  // of all distances: devices are never quite of one mind
constexpr float TOWED = 60;              // screen units a second, for guns behind a tractor
constexpr int MOST_NEWS = 6;
constexpr int MOST_DOUBTS = 30;  // seconds in which the score contradicts what stands on the map

// A gun behind a tractor can move faster than by itself, so no unit counts as slower than TOWED.
float speedOf(const Unit& unit) { return std::max(unit.type->speed, TOWED); }

}

Credit::Credit(World& world) : world(world), joining{RIFLEMAN} {
  const OnlineTerms& terms = world.setup.online;
  for (const auto& kinds : terms.prizes) joining.insert(kinds.begin(), kinds.end());
  if (terms.isOnWater) joining.insert(std::begin(SHIPS), std::end(SHIPS));
  // Looked up before the army's cargo joins the set, so aircraft carried by the army don't open
  // the allowance for planes from zones.
  joinsInTheAir = terms.isOnWater || std::ranges::any_of(joining, [&](int kind) {
                    const UnitType* type = world.catalogue().unit(kind);
                    return type && type->family == Family::aircraft;
                  });
  for (const PlacedUnit& unit : world.setup.army) {
    const UnitType* type = world.catalogue().unit(unit.unitDictID);
    if (type && type->family == Family::aircraft && unit.side == Side::enemy) ++planes;
    if (type) joining.insert(type->carries.begin(), type->carries.end());
  }
  // Walks over a copy, because the body inserts into the set itself. This adds the cargo of the
  // kinds gathered so far, one level deep.
  for (const int kind : std::set(joining))
    if (const UnitType* type = world.catalogue().unit(kind))
      joining.insert(type->carries.begin(), type->carries.end());
}

// Times are in milliseconds. If reports come at 5000 and then at 9000, silence() gives 4000 until
// 19000, and mayHarm() allows for more unseen movement meanwhile.
void Credit::hear() {
  if (world.now - heard > A_SECOND) pause = world.now - heard, pausedUntil = world.now + 10 * A_SECOND;
  heard = world.now;
}
double Credit::silence() const { return world.now < pausedUntil ? pause : 0; }

bool Credit::mayJoin(const UnitType& type) {
  if (world.setup.online.isTrial) return true;
  // The limit grows with the battle: after 30 seconds it is 40 + 20 = 60. Only accepted units
  // count towards it, and in a trial none do.
  if (!joining.contains(type.id) || joined > JOIN_AT_ONCE + JOIN_A_MINUTE * world.now / MINUTE) return false;
  ++joined;
  return true;
}

// Whoever was refused for a while gets there in the end: the longer nothing was believed, the farther he may
// be.
bool Credit::mayStand(const Unit& unit, core::MapPoint at) {
  // A unit asked about for the first time starts from where it stands here, with full slack and
  // one second of movement.
  Place& place = places.try_emplace(unit.number, Place{world.now - A_SECOND, unit.at, SLACK}).first->second;
  // A unit aboard is measured from its ship, which has carried it away from its last reported
  // place.
  if (const Unit* ship = world.units.find(unit.ship)) place.at = ship->at;
  const float seconds = float((world.now - place.told) / A_SECOND);
  // Twice the unit's speed is free; only the distance beyond that uses up slack. Slack refills by
  // 1.5 tiles a second, up to 6. With 2 tiles left, one second later there are 3.5, and a unit 3
  // tiles too far is believed and keeps 0.5.
  const float ahead = std::max(0.f, screenDistance(place.at, at) - 2 * speedOf(unit) * seconds);
  const float slack = std::min(SLACK, place.slack + SLACK / 4 * seconds);
  // A refusal leaves the time and slack as they were, so the next claim is measured over a longer
  // time.
  if (ahead > slack) return false;
  place = {world.now, at, std::max(0.f, slack - ahead)};
  return true;
}

// Whoever has fallen may have fired before, and whoever was not heard of may have come nearer.
bool Credit::mayHarm(const Unit& hit) const {
  if (hit.origin == Origin::peer) return true;
  const auto reaches = [&](const Unit& unit) {
    if (unit.side == hit.side) return false;
    if (unit.type->firesAtCells() && world.general(unit.side).carries(GADGET_FAR_ARTILLERY)) return true;
    const auto place = places.find(unit.number);
    const double told = place == places.end() ? 0 : place->second.told;
    // Movement since the last report counts for 2 seconds at most, plus a recent gap in the
    // connection. At speed 60 that is 2 * 60 * 2 = 240 units, and after a gap of 4 seconds 720.
    const double silent = std::min(world.now - told, silence() + 2 * A_SECOND);
    const float moved = unit.alive() ? 2 * speedOf(unit) * float(silent / A_SECOND) : 0;
    return groundDistance(unit.at, hit.at) <= 1.2f * unit.type->reach() + SLACK + moved;
  };
  for (const Unit& unit : world.units)
    if (reaches(unit)) return true;
  return std::ranges::any_of(world.units.remains(),
                             [&](UnitId id) { return reaches(*world.units.find(id)); }) ||
         std::ranges::any_of(dangers, [&](const Danger& danger) {
           return world.now < danger.until && groundDistance(danger.at, hit.at) < 2 * SLACK;
         });
}

bool Credit::mayFly(const UnitType& type, int count) {
  // This allowance is for the whole battle, so `planes` may go below zero to remember what was
  // used. With 2 planes after one minute, 2 + 22.5 are allowed; if 10 fly, `planes` is -8 and
  // counts against the later allowance.
  const double fromZones = joinsInTheAir ? PLANES_A_MINUTE * (0.5 + world.now / MINUTE) : 0;
  if (type.family != Family::aircraft || count > planes + fromZones) return false;
  planes -= count;
  return true;
}

void Credit::strikesAt(core::MapPoint at) { dangers.push_back({at, world.now + MINUTE}); }

bool Credit::mayMine(core::MapPoint at, float damage) {
  const UnitType* mine = world.catalogue().unit(MINE);
  // A miner of the other player must be within 24 tiles, alive or among the remains, as it may
  // have fallen after laying the mine.
  const auto laid = [&](const Unit& unit) {
    return unit.type->miner && unit.origin == Origin::peer && groundDistance(unit.at, at) <= 4 * SLACK;
  };
  bool hasSapper =
      std::ranges::any_of(world.units.remains(), [&](UnitId id) { return laid(*world.units.find(id)); });
  for (const Unit& unit : world.units) hasSapper |= laid(unit);
  if (!hasSapper || !mine || damage > 3 * mine->gun.damage) return false;
  // A mine stays a danger for good: this time lies far beyond the length of a battle.
  dangers.push_back({at, 1e12});
  return true;
}

bool Credit::isTrue(report::Score& told) {
  // The last news may have been lost: a few more are dead than we know.
  const auto isStrange = [&](int number) {
    const Unit* unit = world.units.byNumber(number);
    return unit && unit->alive() && !mayHarm(*unit);
  };
  // Up to 6 strange deaths pass as lost news. From the seventh on, all strange ones are struck
  // from the list, not just the surplus.
  if (std::ranges::count_if(told.dead, isStrange) > MOST_NEWS) std::erase_if(told.dead, isStrange);
  if (world.setup.online.isHost || world.setup.online.arePartners) return true;

  // Our own units stand where we know them to stand.
  int held = 0, wrong = 0;
  for (int zone = 1; zone <= int(told.zones.size()); ++zone) {
    if (told.zones[std::size_t(zone - 1)] != Side::enemy) continue;
    ++held;
    wrong += world.units.inZone(zone, Side::own) && !world.units.inZone(zone, Side::enemy);
  }
  // Each score that contradicts the map adds a doubt and each other one takes one away, so a brief
  // disagreement is forgotten.
  doubts = wrong ? doubts + 1 : std::max(0, doubts - 1);
  // The clock for mayEnd() runs while at least four zones are held; -1 means that it is stopped.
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
      // Allows 20 seconds less than the full holding time, since the two devices' clocks can
      // differ.
      return heldSince >= 0 && world.now - heldSince > (core::ZONE_HOLDING_TIME - 20) * A_SECOND;
    case EndReason::loseArmy: {
      int left = 0;
      // The army may be lost only if each starter still listed here could have been hit by
      // something.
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
