#include "battle/peer/report_validator.h"

#include <algorithm>
#include <ranges>

#include "battle/air_support.h"
#include "battle/constants.h"
#include "battle/damage.h"
#include "battle/map.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"
#include "battle/zones.h"
#include "core/units.h"

namespace battle {

namespace {

constexpr double MINUTE = 60 * A_SECOND;
constexpr int IN_A_GIFT = 3, MOST_ABOARD = 6;
// Tolerance for distances, because a unit may stand at different points on the two devices.
constexpr float SLACK = 6 * core::TILE;
constexpr float TOWED = 60;  // screen units a second: even slow guns can be towed this fast
constexpr double MOST_SILENCE = 25 * A_SECOND;  // after that the opponent counts as gone
constexpr int LATE_SALVOS = 3;                  // how many late salvos may arrive together with the next one
constexpr float FASTEST_SALVO = 1000;           // shortest pause between two salvos, in ms
// A report may contain the damage of up to AT_ONCE seconds, because the reports before it may have got lost.
constexpr double AT_ONCE = 6;
constexpr float HITS_OF_A_PLANE = 20, HITS_OF_A_MINE = 10;  // more hits aren't believed

// The damage that a gun can do to units of the type `hit`, in hit points a ms. One shot may hit several units
// that stand close together.
float harmOf(const Gun& gun, const UnitType& hit) {
  if (!gun) return 0;
  const float victims = gun.munition == Munition::salvoRocket    ? 15
                        : gun.munition == Munition::barrageShell ? 5
                        : gun.munition == Munition::bullets      ? 1
                        : hit.infantry()                         ? 3
                                                                 : 1;
  return victims * gun.damage / std::max(gun.delayMs, 100.f);
}
// The damage that `unit` can do to `hit` from its present position, in hit points a ms. Shots from behind do
// more damage, and so do vehicles near a commander. If the unit has a main gun, its machine gun counts only
// if it can pierce the rear armour of `hit`, which is half as thick as the front. Vehicles also run over
// soldiers.
float harmOf(const Unit& unit, const Unit& hit) {
  constexpr float CRUSHED = 1;
  const UnitType& type = *unit.type;
  float harm = harmOf(type.gun, *hit.type) * float(1 + type.secondTurret);
  if (!type.gun || type.machineGun.damage > hit.type->armour / 2) harm += harmOf(type.machineGun, *hit.type);
  Rotor aim;
  aim.set(facingTo(unit.at, hit.at));
  if (!type.firesAtCells()) harm *= (2 - armourFactor(aim.heading(), hit.hull.heading())) * unit.damageFactor;
  if (type.vehicle() && hit.type->infantry() && groundDistance(unit.at, hit.at) < 2 * SLACK) harm += CRUSHED;
  return harm;
}

float speedOf(const Unit& unit) { return std::max(unit.type->speed, TOWED); }

// The range of guns that fire at cells is measured on the screen, that of all others on the ground.
float distance(const Unit& gun, core::MapPoint to) {
  return gun.type->firesAtCells() ? screenDistance(gun.at, to) : groundDistance(gun.at, to);
}

}

ReportValidator::ReportValidator(World& world) : world(world), men{core::unit::RECRUIT} {
  const OnlineTerms& terms = world.setup.online;
  for (const auto& kinds : terms.prizes) prizes.insert(kinds.begin(), kinds.end());
  if (terms.isOnWater) {
    prizes.insert(Zones::SHIPS.begin(), Zones::SHIPS.end());
    prizes.insert(Zones::PLANES.begin(), Zones::PLANES.end());
  }
  const auto carry = [&](const UnitType& type) { men.insert(type.carries.begin(), type.carries.end()); };
  for (const PlacedUnit& unit : world.setup.army) {
    const UnitType* type = world.catalogue().unit(unit.kind);
    if (!type || (unit.side == Side::own && unit.origin != Origin::peer)) continue;
    carry(*type);
    room += int(type->carries.size());
    if (type->family == Family::aircraft) ++planes[type->id];
  }
  for (const int kind : prizes)
    if (const UnitType* type = world.catalogue().unit(kind)) carry(*type);
}

void ReportValidator::step(double ms) {
  silentMs += world.peer() == Peer::silent ? ms : 0;
  watchGifts();
}

// Measures the silence before this report. If the opponent was connected all the time, at most six seconds
// count.
void ReportValidator::reportReceived() {
  // A little more than the time after which a connection counts as silent.
  constexpr double UNNOTICED = 6 * A_SECOND;
  const double gap = std::min(world.now - heard, UNNOTICED + silentMs);
  if (gap > A_SECOND && gap >= silence()) {  // a short gap doesn't replace a longer recent one
    pause = gap;
    pausedUntil = world.now + 10 * A_SECOND;
  }
  heard = world.now;
  silentMs = 0;
}
double ReportValidator::silence() const {
  return world.now < pausedUntil ? std::min(pause, MOST_SILENCE) : 0;
}

// Notes the units that the opponent's zones can have ready by now. mayJoin() and mayFly() accept them later.
void ReportValidator::watchGifts() {
  constexpr double AGAIN = 0.8 * ZONE_REINFORCEMENT_TIME_FULL * A_SECOND;
  // A unit may be ready earlier on the opponent's device than here: the clocks differ, and the report that
  // the zone was taken may have arrived late.
  const double early = 8 + silence() / A_SECOND;
  for (const Zone& zone : world.zones.all()) {
    double& next = nextGift[std::size_t(zone.number - 1)];
    const bool isReady =
        zone.owner == Side::enemy && world.zones.secondsToUnit(zone.number).value_or(0) <= early;
    if (!isReady) next = 0;
    if (!isReady || world.now < next) continue;
    next = world.now + AGAIN;
    gifts.push_back({zone.middle, world.now, IN_A_GIFT});
    room += IN_A_GIFT * MOST_ABOARD;
  }
}

bool ReportValidator::mayJoin(const UnitType& type, core::MapPoint at) {
  if (world.setup.online.isTrial) return true;
  // `room` counts the passengers that can still get out, `gifts` the new units from zones.
  if (men.contains(type.id) && room > 0) {
    --room;
    return true;
  }
  // If several zones could have given this unit, it counts as a unit of the nearest one.
  constexpr float TOO_FAR = 1e9f;
  const auto away = [&](const Gift& one) {
    const float seconds = float((world.now - one.since) / A_SECOND) + 2;
    const float distance = screenDistance(one.from, at);
    return one.units && distance < 2 * SLACK + 2 * std::max(type.speed, TOWED) * seconds ? distance : TOO_FAR;
  };
  const auto gift = std::ranges::min_element(gifts, {}, away);
  return prizes.contains(type.id) && gift != gifts.end() && away(*gift) < TOO_FAR && (--gift->units, true);
}

// The more time has passed since a unit's last accepted position, the farther away the unit can be. So a
// position that was refused can be accepted later.
bool ReportValidator::mayStand(const Unit& unit, core::MapPoint at) {
  const double seen = world.now - 3 * A_SECOND - silence();  // a standing unit is reported every 3 s only
  Place& place = places.try_emplace(unit.number, Place{seen, unit.at, SLACK}).first->second;
  if (const Unit* ship = world.units.find(unit.ship)) place.at = ship->at;
  const float seconds = float((world.now - place.reported) / A_SECOND);
  const float ahead = std::max(0.f, screenDistance(place.at, at) - 2 * speedOf(unit) * seconds);
  const float slack = std::min(SLACK, place.slack + SLACK / 4 * seconds);
  if (ahead > slack) return false;
  place = {world.now, at, std::max(0.f, slack - ahead)};
  return true;
}

// Whether the unit can have hit this place. A dead unit may have fired before its death. A unit without
// recent reports may have moved closer to the place.
bool ReportValidator::reaches(const Unit& unit, core::MapPoint place) const {
  if (unit.type->firesAtCells() && unit.general->carries(GADGET_FAR_ARTILLERY)) return true;
  const auto known = places.find(unit.number);
  const double reported = known == places.end() ? 0 : known->second.reported;
  const double silent = std::min(world.now - reported, silence() + 2 * A_SECOND);
  const float moved = unit.alive() ? 2 * speedOf(unit) * float(silent / A_SECOND) : 0;
  return distance(unit, place) <= 1.2f * unit.type->reach() + SLACK + moved;
}

bool ReportValidator::isInDanger(core::MapPoint place, const Unit* hit) const {
  const Side side = hit ? hit->side : Side::own;
  const auto isShot = [&](const Unit& unit) { return unit.side != side && reaches(unit, place); };
  for (const Unit& unit : world.units)
    if (isShot(unit)) return true;
  return std::ranges::any_of(world.units.remains(),
                             [&](UnitId id) { return isShot(*world.units.find(id)); }) ||
         std::ranges::any_of(dangers, [&](const Danger& danger) {
           return world.now < danger.until && groundDistance(danger.at, place) < danger.reach;
         });
}

bool ReportValidator::isOpponents(const Unit& unit) const {
  return unit.origin == Origin::peer && (!world.setup.online.arePartners || unit.side == Side::own);
}

bool ReportValidator::killIfPossible(Unit& hit) {
  hit.hp -= harm(hit, hit.hp);
  return hit.hp <= 0;
}

bool ReportValidator::mayBeHit(const Unit& hit) const { return isOpponents(hit) || isInDanger(hit.at, &hit); }

// Accepts all damage to the opponent's own units. Other units lose at most the hit points that enemies in
// range, bombs and mines can have taken. The rest can follow with a later report, because reports contain the
// hit points that the unit has left.
float ReportValidator::harm(const Unit& hit, float hp) {
  if (!(hp > 0)) return 0;
  if (isOpponents(hit)) return hp;
  const double longest = AT_ONCE * A_SECOND + silence();
  struct Share {
    double* from;
    double rate;  // hit points a ms
  };
  std::vector<Share> shares;
  double able = 0;
  const auto ask = [&](const Unit& unit) {
    if (unit.side == hit.side || !reaches(unit, hit.at)) return;
    const double loaded = std::max<double>(unit.type->gun.delayMs, A_SECOND);
    double& until = spent.try_emplace(unit.number, world.now - loaded - silence()).first->second;
    until = std::max(until, world.now - std::max(longest, loaded));
    shares.push_back({&until, harmOf(unit, hit)});
    able += (world.now - until) * shares.back().rate;
  };
  for (const Unit& unit : world.units) ask(unit);
  for (const UnitId id : world.units.remains()) ask(*world.units.find(id));
  std::vector<Danger*> near;
  float falling = 0;  // damage of bombs and mines
  for (Danger& danger : dangers)
    if (world.now < danger.until && groundDistance(danger.at, hit.at) < danger.reach) {
      near.push_back(&danger);
      falling += danger.harm;
    }
  const float possible = std::min(hp, float(able) + falling);
  float shot = possible;
  for (Danger* danger : near) {
    const float part = std::min(shot, danger->harm);
    danger->harm -= part, shot -= part;
  }
  if (shot > 0)
    for (const Share& share : shares) *share.from += (world.now - *share.from) * std::min(1., shot / able);
  return possible;
}

bool ReportValidator::mayRaze(const Building& house) const {
  return house.hp < house.type->hp || isInDanger(core::centre(house.level->cell), nullptr);
}

bool ReportValidator::mayShell(const Unit& unit, core::Cell cell) {
  const Gun& gun = unit.type->gun;
  const double pause = std::max(FASTEST_SALVO, gun.delayMs / 2);
  double& due = salvos[unit.number];
  due = std::max(due, world.now - LATE_SALVOS * pause);
  const bool isFar = distance(unit, core::centre(cell)) > 1.2f * unit.type->reach() + SLACK;
  if (due > world.now || (isFar && !unit.general->carries(GADGET_FAR_ARTILLERY))) return false;
  due += pause;
  return true;
}

// Reports don't say whether the opponent brought the planes or got them from a zone. So planes that were
// brought are counted first, and only the rest must come from zones.
bool ReportValidator::mayFly(const UnitType& type, int count) {
  if (type.family != Family::aircraft) return false;
  int& own = planes[type.id];
  int given = std::max(0, count - own), waiting = 0;
  for (const Gift& gift : gifts) waiting += gift.units;
  if (given > waiting || (given && !prizes.contains(type.id))) return false;
  own -= count - given;
  // Takes the planes from the newest gifts. The older ones are left for mayJoin(): a unit that is already far
  // from its zone must come from an older gift.
  for (Gift& gift : std::views::reverse(gifts)) {
    const int part = std::min(given, gift.units);
    gift.units -= part, given -= part;
  }
  return true;
}

void ReportValidator::strikesAt(core::MapPoint at, const UnitType& plane, int count) {
  const float damage = planeDamage(plane, world.general(Side::enemy));
  constexpr float LINE = 3 * SLACK;  // ground distance; no bomb falls farther from the target
  dangers.push_back({at, LINE, world.now + MINUTE, HITS_OF_A_PLANE * float(count) * damage});
  // A zone counts as reached as soon as paratroopers fly there, because the reports about their landing may
  // come late.
  for (const Zone& zone : world.zones.all())
    reached[std::size_t(zone.number - 1)] |= !plane.carries.empty() && groundDistance(at, zone.middle) < LINE;
}

bool ReportValidator::mayMine(core::MapPoint at, float damage) {
  const UnitType* mine = world.catalogue().unit(core::unit::MINE);
  if (!mine || damage > 3 * mine->gun.damage) return false;
  const auto laid = [&](const Unit& unit) {
    if (!unit.type->miner || unit.origin != Origin::peer || groundDistance(unit.at, at) > 4 * SLACK)
      return false;
    double& due = salvos[unit.number];
    // After a pause in the connection, the opponent may report several mines at once.
    due = std::max(due, world.now - MOST_SILENCE);
    return due <= world.now && (due += 0.8 * MINE_INSTALLING_TIME, true);
  };
  bool hasSapper =
      std::ranges::any_of(world.units.remains(), [&](UnitId id) { return laid(*world.units.find(id)); });
  for (const Unit& unit : world.units) hasSapper = hasSapper || laid(unit);
  if (!hasSapper) return false;
  dangers.push_back({at, 2 * SLACK, 1e12, HITS_OF_A_MINE * damage});
  return true;
}

bool ReportValidator::hasReached(const Zone& zone) const { return reached[std::size_t(zone.number - 1)]; }
void ReportValidator::watchZones() {
  const float seconds = float(silence() / A_SECOND) + 2;
  for (const Zone& zone : world.zones.all()) {
    bool& isReached = reached[std::size_t(zone.number - 1)];
    for (const Unit& unit : world.units)
      isReached |= unit.side == Side::enemy &&
                   groundDistance(unit.at, zone.middle) < 2 * SLACK + speedOf(unit) * seconds;
  }
}

}
