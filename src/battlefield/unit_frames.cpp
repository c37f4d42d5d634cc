#include "battlefield/unit_frames.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>

namespace battlefield {

using battle::Unit;
using Doing = battle::Action;

namespace {
constexpr const char* NAMES[Strips::KINDS] = {"crawl", "die",  "idle",      "shot1",    "shot2",
                                              "shot3", "walk", "reloading", "transport"};
constexpr double CYCLE[Strips::KINDS] = {500, 500, 1500, 100, 100, 1000, 1000, 1500, 950};  // ms of one cycle

int step(Strip strip, Strips::Kind kind, double ms, bool once) {
  const double part = ms / CYCLE[kind];
  const int number = int((once ? std::min(part, 0.999) : part - std::floor(part)) * strip.count);
  return strip.first + std::clamp(number, 0, strip.count - 1);
}

int soldier(const Unit& unit, const Strips& strips, double ms, bool rests) {
  const int facing = unit.pictureFacing();
  const bool dead = unit.action == Doing::dead;
  const bool moves = unit.action == Doing::moving && !rests;
  // `seenMs` counts down from 1000 after each shot. So a soldier keeps the weapon up for half a second, and
  // doesn't lower it between quick shots.
  const bool shoots = !rests && ((unit.action == Doing::shooting && unit.actionMs < 500) ||
                                 (unit.action == Doing::idle && unit.seenMs > 500));
  const bool keepsPose =
      unit.type->hasHeavyWeapon && !unit.type->mortar;  // Maxim gunners have no `walk` pictures
  Strips::Kind kind = dead                             ? Strips::die
                      : unit.action == Doing::throwing ? Strips::shot3
                      : keepsPose                      ? Strips::shot1
                      : shoots                         ? unit.lying ? Strips::shot2 : Strips::shot1
                      : unit.lying                     ? Strips::crawl
                      : moves                          ? Strips::walk
                                                       : Strips::idle;
  const bool once = dead || kind == Strips::shot3;
  const bool still = (kind == Strips::crawl && !moves) || (keepsPose && !dead && !shoots);
  // Shows the first of these movements that the sheet has.
  for (Strips::Kind wanted : {kind, unit.lying ? Strips::shot2 : Strips::idle, Strips::shot1, Strips::idle})
    if (Strip strip = strips.find(wanted, facing))
      return still ? strip.first : step(strip, wanted, dead || !once ? ms : double(unit.actionMs), once);
  return facing;
}

int gun(const Unit& unit, const Strips& strips, double ms, bool rests, int barrel) {
  const auto kind = unit.deployed ? Strips::reloading : Strips::transport;
  // The pictures of `transport` are numbered by the direction in which the gun rolls, barrel last.
  Strip strip = strips.find(kind, battle::wrapFacing(barrel + (unit.deployed ? 0 : 8)));
  if (!strip) strip = strips.find(Strips::reloading, unit.hull.facing());
  if (!strip) return unit.hull.facing();
  // A gun that is ready to fire shows the last frame of `reloading`. In `transport`, the wheels only turn
  // while the gun moves.
  if (unit.deployed && unit.reload.gun <= 0) return strip.first + strip.count - 1;
  const bool moves = unit.deployed || (unit.action == Doing::moving && !rests);
  return moves ? step(strip, kind, ms, false) : strip.first;
}
}

Strips::Strips(const engine::Sheet& sheet) {
  char name[32];
  for (int kind = 0; kind < KINDS; ++kind)
    for (int direction = 1; direction <= 16; ++direction) {
      Strip& strip = at[std::size_t(kind)][std::size_t(direction - 1)];
      while (strip.count < 9) {
        std::snprintf(name, sizeof name, "%s-%d-0%d", NAMES[kind], direction, strip.count + 1);
        const int frame = sheet.find(name);
        if (!frame) break;
        if (!strip.count++) strip.first = frame;
      }
    }
}

int barrelOf(const Unit& gun) {
  return battle::wrapFacing(gun.hull.facing() + (gun.deployed || gun.pulledBy ? 0 : 8));
}

Frames framesOf(const Unit& unit, const Strips& strips, double ms, bool aimsAtPlane, bool rests, int barrel) {
  const battle::UnitType& type = *unit.type;
  const int facing = unit.pictureFacing();
  if (type.infantry()) return {soldier(unit, strips, ms, rests)};
  if (type.deployable()) return {gun(unit, strips, ms, rests, barrel ? barrel : barrelOf(unit))};
  if (type.locomotive) {  // five positions of the driving rods
    const int rods = unit.action == Doing::moving && !rests ? int(ms / 140) % 5 : 0;
    return {5 * (facing - 1) + 1 + rods};
  }

  Frames frames{facing};
  if (type.transportShip) frames.body += unit.docked && !unit.isFull() ? 32 : unit.aboard.empty() ? 16 : 0;
  if (type.motorised() && (unit.action == Doing::raised || unit.action == Doing::shooting)) frames.body += 16;
  if (type.mount == battle::UnitType::Mount::turret) {
    const int before = type.family == battle::Family::train ? 4 : type.antiAir && aimsAtPlane ? 32 : 16;
    frames.turret = before + unit.turret.facing();
    if (type.secondTurret) frames.secondTurret = before + unit.secondTurret.facing();
  }
  return frames;
}

engine::Vec onEllipse(int facing, float radiusX, float radiusY) {
  const float angle = float(facing - 1) * std::numbers::pi_v<float> / 8 + std::numbers::pi_v<float> / 4;
  return {radiusX * std::cos(angle), radiusY * std::sin(angle)};
}

float flashAngle(int facing) {
  constexpr float ANGLES[] = {30, 60, 90, 130, 160, 170, 180, 190, 210, 240, 270, 300, 330, 350, 0, 10};
  return ANGLES[std::size_t(battle::wrapFacing(facing) - 1)];
}

}
