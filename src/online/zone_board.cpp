#include "online/zone_board.h"

#include <algorithm>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/referee.h"
#include "battle/script.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"
#include "core/constants.h"

namespace online {

using battle::Side;

namespace {
constexpr int HIGHEST = 3, IN_A_GROUP = 3, RIFLEMAN = 9, TRANSPORT = 111;
const std::vector<int> SHIPS{TRANSPORT, 117, 118, 120}, PLANES{44, 45, 57, 58, 60, 66, 67};
}

float Zone::raised() const {
  const float part = float(std::min(1.0, motionMs / FLAG_MS));
  return motion == rising                       ? part
         : motion == sinking                    ? 1 - part
         : motion == down || flag == Side::none ? 0
                                                : 1;
}

ZoneBoard::ZoneBoard(battle::Battle& battle, const core::Tuning& tuning, bool isWaterMap, std::uint64_t seed)
    : battle(battle), tuning(tuning), isWaterMap(isWaterMap), dice(seed) {
  for (std::size_t i = 0; i < all.size(); ++i) {
    Zone& zone = all[i];
    zone.number = int(i) + 1;
    zone.level = zone.number == 1 ? 2 : 1;
    const auto& cells = battle.map().level().cellsOf(zone.number);
    if (!cells.empty()) {
      core::Cell low = cells.front(), high = low;
      for (const core::Cell cell : cells) {
        low = {std::min(low.x, cell.x), std::min(low.y, cell.y)};
        high = {std::max(high.x, cell.x), std::max(high.y, cell.y)};
      }
      const core::MapPoint a = core::centre(low), b = core::centre(high);
      zone.middle = {(a.x + b.x) / 2, (a.y + b.y) / 2};
      zone.centre = {(low.x + high.x) / 2, (low.y + high.y) / 2};
    }
    drawUnit(zone);
  }
  for (const Side side : {Side::own, Side::enemy}) {
    const auto away = [&](int number) {
      int sum = 0;
      for (const battle::Unit* unit : std::as_const(battle).units().of(side))
        sum +=
            std::abs(unit->cell.x - zone(number).centre.x) + std::abs(unit->cell.y - zone(number).centre.y);
      return sum;
    };
    homes[std::size_t(side)] = away(2) < away(3) ? 2 : 3;
  }
  if (isWaterMap) claimWaters();
}

// No soldier can wade into a zone on the water, so each side begins with one, and with its first ship nearly
// built.
void ZoneBoard::claimWaters() {
  constexpr int BUILT = 55;  // of 60 s
  auto owners = battle.referee().zones();
  for (const Side side : {Side::own, Side::enemy}) {
    owners[std::size_t(home(side) - 1)].owner = side;
    owners[std::size_t(home(side) - 1)].timer = BUILT;
  }
  battle.referee().setZoneOwners(owners);
}

void ZoneBoard::step(double ms) {
  quietMs += ms;
  for (Zone& zone : all) move(zone, ms);
  if (endsInDraw && quietMs / 1000 > core::MULTIPLAYER_TOTAL_TIME) battle.referee().declareDraw();
}

void ZoneBoard::begin(Zone& zone, Zone::Motion motion) {
  zone.motion = motion;
  zone.motionMs = 0;
  quietMs = 0;
}

void ZoneBoard::move(Zone& zone, double ms) {
  zone.motionMs += ms;
  switch (zone.motion) {
    case Zone::still: {
      const Side owner = this->owner(zone.number);
      if (owner == zone.flag) return;
      zone.next = owner;
      if (zone.flag != Side::none) zone.level = std::min(zone.level + 1, HIGHEST);
      return begin(zone, zone.flag == Side::none ? Zone::rising : Zone::sinking);
    }
    case Zone::sinking:
      if (zone.motionMs < Zone::FLAG_MS) return;
      zone.flag = Side::none;
      return begin(zone, Zone::down);
    case Zone::down:
      if (zone.motionMs >= Zone::CHANGE_MS) begin(zone, Zone::rising);
      return;
    case Zone::rising:
      if (zone.motionMs < Zone::FLAG_MS) return;
      zone.motion = Zone::still;
      zone.flag = zone.next;
      if (zone.flag == Side::enemy) drawUnit(zone);
      if (flagRaised) flagRaised(zone.number, zone.flag);
  }
}

// Under the enemy's flag it shows what the player gets once that flag has come down.
void ZoneBoard::drawUnit(Zone& zone) {
  const int level = std::min(zone.level + (zone.flag == Side::enemy ? 1 : 0), HIGHEST);
  zone.unit = dice.pick(!isWaterMap        ? tuning.rare_tanks[std::size_t(6 - level)]
                        : zone.number == 1 ? PLANES
                                           : SHIPS);
}

Side ZoneBoard::owner(int number) const { return battle.referee().zones()[std::size_t(number - 1)].owner; }

int ZoneBoard::held(Side side) const {
  return int(std::count_if(all.begin(), all.end(), [&](const Zone& zone) { return zone.flag == side; }));
}

int ZoneBoard::home(Side side) const { return homes[std::size_t(side)]; }

// Asked of the referee each time, so that nothing that fell due before the players saw the map is lost.
bool ZoneBoard::isReady(int number, Side side) const {
  const battle::CaptureZone& zone = battle.referee().zones()[std::size_t(number - 1)];
  return zone.called && zone.owner == side && this->zone(number).flag == side;
}

std::optional<int> ZoneBoard::secondsToUnit(int number) const {
  const battle::CaptureZone& zone = battle.referee().zones()[std::size_t(number - 1)];
  if (zone.owner == Side::none || zone.called) return {};
  return std::max(0, zone.readyAt - zone.timer);
}

int ZoneBoard::secondsToDraw() const {
  return std::max(0, core::MULTIPLAYER_TOTAL_TIME - int(quietMs / 1000));
}

bool ZoneBoard::call(int number, Side side, int group) {
  if (battle.over() || !isReady(number, side)) return false;
  Zone& zone = all[std::size_t(number - 1)];
  // The preview is the player's. Whoever plays the other side draws for himself.
  const int kind = side == Side::own ? zone.unit
                   : isWaterMap && zone.number != 1
                       ? TRANSPORT
                       : dice.pick(tuning.rare_tanks[std::size_t(6 - zone.level)]);
  battle::World& world = battle.world();
  const battle::UnitType& type = world.units.type(side, kind);
  if (type.family == battle::Family::aircraft) {
    world.air.offer({group, kind, IN_A_GROUP});
  } else {
    std::vector<core::Cell> places;
    for (int i = 0; i < (type.ship ? 1 : IN_A_GROUP); ++i) {
      core::Cell place = dice.pick(battle.map().level().cellsOf(number));
      if (const auto open = battle.map().freeCell(place, 0, places); open && !type.ship) place = *open;
      places.push_back(place);
      battle::Unit& unit = world.units.spawn({.kind = kind, .side = side, .cell = place, .group = group});
      if (type.transportShip) world.script.loadShip(unit, std::vector<int>(5, RIFLEMAN));
    }
  }
  battle.referee().resetZoneTimer(number);
  drawUnit(zone);
  world.vision.refresh();
  return true;
}

}
