#include "battle/zones.h"

#include <algorithm>

#include "battle/air_support.h"
#include "battle/constants.h"
#include "battle/map.h"
#include "battle/path_finder.h"
#include "battle/script.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"
#include "core/units.h"

namespace battle {

namespace {
constexpr int FIRST_UNITS_AFTER = 15, NEXT_UNITS_AFTER = ZONE_UNITS_TIME;
constexpr int DRAW_AFTER = 240;  // seconds; they begin anew when a flag begins to move
using namespace core::unit;

constexpr int HIGHEST_LEVEL = 3, UNITS_IN_GROUP = 3;
}

float Zone::flagHeight() const {
  const float part = float(std::min(1.0, motionMs / FLAG_MS));
  return motion == rising                       ? part
         : motion == sinking                    ? 1 - part
         : motion == down || flag == Side::none ? 0
                                                : 1;
}

Zones::Zones(World& world) : world(world), random(world.setup.seed) {
  for (std::size_t i = 0; i < zones.size(); ++i) {
    Zone& zone = zones[i];
    zone.number = int(i) + 1;
    zone.level = zone.number == 1 ? 2 : 1;
    zone.readyAt = zone.number == 2 || zone.number == 3 ? NEXT_UNITS_AFTER : FIRST_UNITS_AFTER;
    const auto bounds = world.setup.level->boundsOf(zone.number);
    if (!bounds) continue;
    zone.centrePoint = (core::centre(bounds->low) + core::centre(bounds->high)) * 0.5f;
    zone.centre = bounds->centre();
  }
}

void Zones::start() {
  for (Zone& zone : zones) chooseUnit(zone);
  // Of the two ways to give the camps to the sides, choose the one with the shorter distances between the
  // armies and their own camps.
  const auto away = [&](Side side, int number) {
    double sum = 0;
    const core::Cell centre = zone(number).centre;
    for (const Unit* unit : world.units.of(side))
      sum += std::abs(unit->cell.x - centre.x) + std::abs(unit->cell.y - centre.y);
    return sum / std::max(1., double(world.units.of(side).size()));
  };
  const bool isSecond = away(Side::own, 2) + away(Side::enemy, 3) < away(Side::own, 3) + away(Side::enemy, 2);
  camps[std::size_t(Side::own)] = isSecond ? 2 : 3;
  camps[std::size_t(Side::enemy)] = isSecond ? 3 : 2;
  if (!world.setup.online.isOnWater) return;
  // Soldiers can't walk into a zone at sea. So each side owns its camp from the start, and its
  // first ship is nearly ready.
  constexpr int BUILT = 55;  // of 60 s
  // Until a side calls its first ship, nobody else can take its camp, because it could never leave its shore. After
  // two minutes, the player seems to be away.
  constexpr int SAFE = 120;
  for (const Side side : {Side::own, Side::enemy}) {
    Zone& zone = zones[std::size_t(camp(side) - 1)];
    zone.owner = zone.lastAlone = side;
    zone.seconds = BUILT;
    zone.safeFor = SAFE;
  }
  // The first ship is a landing craft, because the army can't leave its shore without one.
  zones[std::size_t(camp(Side::own) - 1)].unitKind = LANDING_CRAFT;
}

// --- owners

void Zones::setOwner(Zone& zone, Side to) {
  if (zone.owner == to) return;
  if (zone.owner != Side::none) {
    zone.seconds = 0;
    zone.readyAt = FIRST_UNITS_AFTER;
    zone.isDue = false;
  }
  zone.owner = to;
  world.tell(event::ZoneChanged{zone.number});
}

void Zones::secondPassed() {
  secondMs = 0;
  const bool isJudgedHere = world.setup.online.isHost || world.connection == Connection::none;
  for (Zone& zone : zones) {
    const bool own = world.units.inZone(zone.number, Side::own),
               enemy = world.units.inZone(zone.number, Side::enemy);
    if (zone.safeFor > 0)
      --zone.safeFor;
    else if (own != enemy)
      zone.lastAlone = own ? Side::own : Side::enemy;
    if (isJudgedHere) setOwner(zone, zone.lastAlone);
    if (zone.owner == Side::none) continue;
    ++zone.seconds;
    if (zone.seconds < zone.readyAt || zone.isDue) continue;
    zone.isDue = true;
    world.tell(event::ZoneUnitsReady{zone.number, zone.owner});
  }
  if (!isJudgedHere) return;
  const Side now = holder();
  holdTime = now == Side::none || now == other(lastHolder) ? 0 : holdTime + 1;
  lastHolder = now;
}

void Zones::receiveOwners(const Owners& owners, int heldFor) {
  constexpr double HALF = 500;  // ms
  for (std::size_t zone = 0; zone < zones.size(); ++zone) {
    if (zones[zone].owner == owners[zone]) continue;
    setOwner(zones[zone], owners[zone]);
    // The host has already counted one second for the new owner. Count it here, too, unless secondPassed() will
    // do so soon.
    if (owners[zone] != Side::none && secondMs < HALF) ++zones[zone].seconds;
  }
  lastHolder = holder();
  holdTime = heldFor;
}

Zones::Owners Zones::owners() const {
  Owners owners{};
  for (const Zone& zone : zones) owners[std::size_t(zone.number - 1)] = zone.owner;
  return owners;
}

int Zones::owned(Side side) const {
  return int(std::count_if(zones.begin(), zones.end(), [&](const Zone& zone) { return zone.owner == side; }));
}

int Zones::flagsOf(Side side) const {
  return int(std::count_if(zones.begin(), zones.end(), [&](const Zone& zone) { return zone.flag == side; }));
}

Side Zones::holder() const {
  constexpr int MOST = 4;
  return owned(Side::own) >= MOST ? Side::own : owned(Side::enemy) >= MOST ? Side::enemy : Side::none;
}

int Zones::holdLeft() const { return holder() == Side::none ? 0 : std::max(0, ZONE_HOLDING_TIME - holdTime); }

// --- flags

void Zones::step(double ms) {
  if (!world.stopped) quietMs += ms;
  secondMs += ms;
  for (Zone& zone : zones) moveFlag(zone, ms);
}

void Zones::startMotion(Zone& zone, Zone::Motion motion) {
  zone.motion = motion;
  zone.motionMs = 0;
  quietMs = 0;
}

void Zones::moveFlag(Zone& zone, double ms) {
  zone.motionMs += ms;
  switch (zone.motion) {
    case Zone::still:
      if (zone.owner == zone.flag) return;
      zone.nextFlag = zone.owner;
      if (zone.flag != Side::none) zone.level = std::min(zone.level + 1, HIGHEST_LEVEL);
      return startMotion(zone, zone.flag == Side::none ? Zone::rising : Zone::sinking);
    case Zone::sinking:
      if (zone.motionMs < Zone::FLAG_MS) return;
      zone.flag = Side::none;
      return startMotion(zone, Zone::down);
    case Zone::down:
      if (zone.motionMs >= Zone::CHANGE_MS) startMotion(zone, Zone::rising);
      return;
    case Zone::rising:
      if (zone.motionMs < Zone::FLAG_MS) return;
      zone.motion = Zone::still;
      zone.flag = zone.nextFlag;
      if (zone.flag == Side::enemy) chooseUnit(zone);
      world.tell(event::FlagRaised{zone.number, zone.flag});
  }
}

std::optional<int> Zones::secondsToDraw() const {
  if (!world.setup.online.endsInDraw) return {};
  return std::max(0, DRAW_AFTER - int(quietMs / 1000));
}

// --- units that zones give

bool Zones::isAtSea(int number) const { return world.setup.online.isOnWater && number != 1; }

// Chooses the kind of unit that the zone gives the player next. If the enemy's flag is up, the player must
// lower it first, and that raises the zone's level by one.
void Zones::chooseUnit(Zone& zone) {
  const OnlineTerms& terms = world.setup.online;
  const int level = std::min(zone.level + (zone.flag == Side::enemy ? 1 : 0), HIGHEST_LEVEL);
  const auto& kinds = isAtSea(zone.number) ? Zones::SHIPS
                      : terms.isOnWater    ? PLANES
                                           : terms.zoneUnits[std::size_t(level - 1)];
  zone.unitKind = kinds.empty() ? 0 : random.pick(kinds);
}

bool Zones::isReady(int number, Side side) const {
  const Zone& zone = this->zone(number);
  return zone.unitKind && zone.isDue && zone.owner == side && zone.flag == side;
}

std::optional<int> Zones::secondsToUnit(int number) const {
  const Zone& zone = this->zone(number);
  if (!zone.unitKind || zone.owner == Side::none || zone.isDue) return {};
  return std::max(0, zone.readyAt - zone.seconds);
}

bool Zones::callUnits(int number, Side side, int group) {
  if (number < 1 || number > int(zones.size()) || !isReady(number, side)) return false;
  const OnlineTerms& terms = world.setup.online;
  Zone& zone = zones[std::size_t(number - 1)];
  // `unitKind` is the kind for this device's player. The other side gets a landing craft at sea, or a random
  // kind.
  const auto& kinds = terms.zoneUnits[std::size_t(zone.level - 1)];
  const int kind = side == Side::own ? zone.unitKind
                   : isAtSea(number) ? LANDING_CRAFT
                   : kinds.empty()   ? 0
                                     : random.pick(kinds);
  if (!world.catalogue().unit(kind)) return false;
  const UnitType& type = world.units.type(side, kind);
  if (type.family == Family::aircraft) {
    world.air.offer({group, kind, UNITS_IN_GROUP, side});
  } else {
    std::vector<core::Cell> places;
    for (int i = 0; i < (type.ship ? 1 : UNITS_IN_GROUP); ++i) {
      core::Cell place = random.pick(world.map.level().cellsOf(number));
      if (const auto open = world.map.freeCell(place, 0, places, moverOf(type)); open && !type.ship)
        place = *open;
      places.push_back(place);
      Unit& unit = world.units.spawn({.kind = kind, .side = side, .cell = place, .group = group});
      if (type.transportShip) world.script.loadShip(unit);
    }
  }
  prepareNextUnits(zone);
  chooseUnit(zone);
  world.vision.refresh();
  return true;
}

void Zones::unitJoined(int number, int kind) {
  constexpr int LATE = 2;  // seconds; the zone's clock on this device may be a little late
  if (number < 1 || number > int(zones.size()) || secondsToUnit(number).value_or(0) > LATE) return;
  Zone& zone = zones[std::size_t(number - 1)];
  const auto& kinds = isAtSea(number) ? SHIPS : world.setup.online.zoneUnits[std::size_t(zone.level - 1)];
  if (zone.owner == Side::enemy && std::ranges::count(kinds, kind)) prepareNextUnits(zone);
}

void Zones::prepareNextUnits(Zone& zone) {
  zone.seconds = 0;
  zone.readyAt = NEXT_UNITS_AFTER;
  zone.isDue = false;
  zone.safeFor = 0;
}

}
