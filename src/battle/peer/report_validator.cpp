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
constexpr float SLACK = 6 * core::TILE;         // of all distances: devices are never quite of one mind
constexpr float TOWED = 60;                     // screen units a second, for guns behind a tractor
constexpr double MOST_SILENCE = 25 * A_SECOND;  // then he is gone
constexpr int SALVOS_AT_ONCE = 3;               // a late one, and those that waited in the line with it
constexpr float FASTEST_SALVO = 1000;           // ms
constexpr double AT_ONCE = 6;  // seconds of fire that one message may tell of, after others were lost
constexpr float BOMBS = 20, VICTIMS = 10;  // of a plane, and of a mine

// What a gun can take from such a unit and those around it, in hit points a ms. Soldiers stand close
// together.
float harmOf(const Gun& gun, const UnitType& hit) {
  if (!gun) return 0;
  const float victims = gun.munition == Munition::salvoRocket    ? 15
                        : gun.munition == Munition::barrageShell ? 5
                        : gun.munition == Munition::bullets      ? 1
                        : hit.infantry()                         ? 3
                                                                 : 1;
  return victims * gun.damage / std::max(gun.delayMs, 100.f);
}
// The same for all guns of a unit from where it stands: they do more from behind, and beside a commander.
// Machine guns only go through thin walls, which are half as thick behind. Vehicles drive over soldiers.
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

// Batteries measure their range on the screen.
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
    const UnitType* type = world.catalogue().unit(unit.unitDictID);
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

// Who only keeps his reports back isn't silent: the line still says that he is there.
void ReportValidator::reportReceived() {
  constexpr double UNNOTICED = 6 * A_SECOND;  // so long a line may be cut before it counts as silent
  const double gap = std::min(world.now - heard, UNNOTICED + silentMs);
  if (gap > A_SECOND && gap >= silence()) {  // a short one doesn't hide the long one before it
    pause = gap;
    pausedUntil = world.now + 10 * A_SECOND;
  }
  heard = world.now;
  silentMs = 0;
}
double ReportValidator::silence() const {
  return world.now < pausedUntil ? std::min(pause, MOST_SILENCE) : 0;
}

// What the enemy's zones can have given by now. When he calls for it is his affair.
void ReportValidator::watchGifts() {
  constexpr double AGAIN = 0.8 * ZONE_REINFORCEMENT_TIME_FULL * A_SECOND;
  // Clocks differ, and he may have taken it long before we heard.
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
  // Men get out whenever he likes. If they counted as what a zone gives, that would be refused when it comes.
  if (men.contains(type.id) && room > 0) return --room, true;
  // The nearest that it can have come from: what other zones give is still to come.
  constexpr float TOO_FAR = 1e9f;
  const auto away = [&](const Gift& one) {
    const float seconds = float((world.now - one.since) / A_SECOND) + 2, way = screenDistance(one.from, at);
    return one.units && way < 2 * SLACK + 2 * std::max(type.speed, TOWED) * seconds ? way : TOO_FAR;
  };
  const auto gift = std::ranges::min_element(gifts, {}, away);
  return prizes.contains(type.id) && gift != gifts.end() && away(*gift) < TOO_FAR && (--gift->units, true);
}

// Whoever was refused for a while gets there in the end: the longer nothing was believed, the farther he may
// be.
bool ReportValidator::mayStand(const Unit& unit, core::MapPoint at) {
  const double seen = world.now - 3 * A_SECOND - silence();  // whoever stands is told of so seldom
  Place& place = places.try_emplace(unit.number, Place{seen, unit.at, SLACK}).first->second;
  if (const Unit* ship = world.units.find(unit.ship)) place.at = ship->at;
  const float seconds = float((world.now - place.told) / A_SECOND);
  const float ahead = std::max(0.f, screenDistance(place.at, at) - 2 * speedOf(unit) * seconds);
  const float slack = std::min(SLACK, place.slack + SLACK / 4 * seconds);
  if (ahead > slack) return false;
  place = {world.now, at, std::max(0.f, slack - ahead)};
  return true;
}

// Whoever has fallen may have fired before, and whoever was not heard of may have come nearer.
bool ReportValidator::reaches(const Unit& unit, core::MapPoint place) const {
  if (unit.type->firesAtCells() && unit.general->carries(GADGET_FAR_ARTILLERY)) return true;
  const auto known = places.find(unit.number);
  const double told = known == places.end() ? 0 : known->second.told;
  const double silent = std::min(world.now - told, silence() + 2 * A_SECOND);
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

bool ReportValidator::mayKill(Unit& hit) {
  hit.hp -= harm(hit, hit.hp);
  return hit.hp <= 0;
}

bool ReportValidator::mayHarm(const Unit& hit) const { return isOpponents(hit) || isInDanger(hit.at, &hit); }

// Each weapon that reaches the unit gives what it can have done since it was counted last. What is missing then
// comes with the next report: those tell what is left of a unit, not what a hit took.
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
  float falling = 0;  // from the sky, or out of the ground
  for (Danger& danger : dangers)
    if (world.now < danger.until && groundDistance(danger.at, hit.at) < danger.reach)
      near.push_back(&danger), falling += danger.harm;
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
  due = std::max(due, world.now - SALVOS_AT_ONCE * pause);
  const bool isFar = distance(unit, core::centre(cell)) > 1.2f * unit.type->reach() + SLACK;
  if (due > world.now || (isFar && !unit.general->carries(GADGET_FAR_ARTILLERY))) return false;
  due += pause;
  return true;
}

// A zone may give him what he has himself, and nobody can tell which of them fly. So whatever he has not brought
// must have been given.
bool ReportValidator::mayFly(const UnitType& type, int count) {
  if (type.family != Family::aircraft) return false;
  int& own = planes[type.id];
  int given = std::max(0, count - own), waiting = 0;
  for (const Gift& gift : gifts) waiting += gift.units;
  if (given > waiting || (given && !prizes.contains(type.id))) return false;
  own -= count - given;
  for (Gift& gift : std::views::reverse(gifts)) {  // what older ones gave may be anywhere by now
    const int part = std::min(given, gift.units);
    gift.units -= part, given -= part;
  }
  return true;
}

void ReportValidator::strikesAt(core::MapPoint at, const UnitType& plane, int count) {
  const float skill = 1 + world.general(Side::enemy).planeRates[12] / 100;  // as AirSupport::add has it
  constexpr float LINE = 3 * SLACK;  // in which the longest row of bombs falls
  dangers.push_back({at, LINE, world.now + MINUTE, BOMBS * float(count) * plane.gun.damage * skill});
  // Men may jump into a zone while the line is silent.
  for (const Zone& zone : world.zones.all())
    reached[std::size_t(zone.number - 1)] |= !plane.carries.empty() && groundDistance(at, zone.middle) < LINE;
}

// Each sapper works on a mine for three seconds.
bool ReportValidator::mayMine(core::MapPoint at, float damage) {
  const UnitType* mine = world.catalogue().unit(core::unit::MINE);
  if (!mine || damage > 3 * mine->gun.damage) return false;
  const auto laid = [&](const Unit& unit) {
    if (!unit.type->miner || unit.origin != Origin::peer || groundDistance(unit.at, at) > 4 * SLACK)
      return false;
    double& due = salvos[unit.number];
    due = std::max(due, world.now - MOST_SILENCE);  // all that he laid in it may be told at once
    return due <= world.now && (due += 0.8 * MINE_INSTALLING_TIME, true);
  };
  bool hasSapper =
      std::ranges::any_of(world.units.remains(), [&](UnitId id) { return laid(*world.units.find(id)); });
  for (const Unit& unit : world.units) hasSapper = hasSapper || laid(unit);
  if (!hasSapper) return false;
  dangers.push_back({at, 2 * SLACK, 1e12, VICTIMS * damage});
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
