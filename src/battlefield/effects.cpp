#include "battlefield/effects.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/units.h"
#include "battlefield/shot_sounds.h"

namespace battlefield {

using battle::Munition, battle::Side, battle::Unit;

namespace {
constexpr float DEGREE = std::numbers::pi_v<float> / 180;
constexpr double SAME_SOUND_MS = 90;  // between two starts of one sound; a salvo is no louder than that
constexpr float TRAIL_MS = 55;        // between two puffs of a rocket's trail
constexpr float HEARD = 500;          // beyond the screen's edge

float angleOf(Vec way) { return std::atan2(way.y, way.x) / DEGREE; }

bool leavesSmoke(Munition munition) {
  return munition == Munition::grenade || munition == Munition::heavyRocket ||
         munition == Munition::salvoRocket;
}
}

Effects::Effects(const battle::Battle& battle, Troops& troops, Stamps& stamps, kit::Sounds& sounds)
    : battle(battle),
      troops(troops),
      sounds(sounds),
      dice(battle.setup().seed),
      gunFlash(stamps.sheet("particles/shot1")),
      smallFlash(stamps.sheet("particles/shot2")),
      blast(stamps.sheet("particles/exp2")),
      wreckBlast(stamps.sheet("particles/exp7")),
      planeBlast(stamps.sheet("particles/expl4")),
      burnBlast(stamps.sheet("particles/expl5")),
      sparks(stamps.sheet("particles/metal")),
      dust(stamps.sheet("particles/pulemet")),
      cloud(stamps.sheet("particles/shot-cloud")),
      salvo(stamps.sheet("particles/bm13-expl")),
      puff(stamps.picture("particles/shot-smoke")),
      fieryPuff(stamps.picture("particles/shot-fire")),
      streak(stamps.picture("particles/bullet")),
      grenade(stamps.picture("particles/faust")),
      ball(stamps.picture("bullet")),
      rocket(stamps.picture("bm13rocket")),
      bomb(stamps.picture("bomb")) {}

bool Effects::seen(Vec at) const {
  return !battle.rules().fog || battle.vision().sees(Side::own, core::cellAt(toMapPoint(at)));
}

void Effects::play(std::string_view sound, Vec at, const engine::Rect& view) {
  if (sound.empty() || at.x < view.left - HEARD || at.x > view.right() + HEARD || at.y < view.top - HEARD ||
      at.y > view.bottom() + HEARD)
    return;
  auto last = lastPlayed.find(sound);
  if (last == lastPlayed.end()) last = lastPlayed.emplace(std::string(sound), -1e9).first;
  if (time - last->second < SAME_SOUND_MS) return;
  last->second = time;
  sounds.play(sound);
}

void Effects::hear(const battle::Event& event, const engine::Rect& view) {
  namespace is = battle::event;
  if (auto one = std::get_if<is::Shot>(&event)) return shot(*one, view);
  if (auto one = std::get_if<is::Burst>(&event)) return burst(*one, view);
  if (auto one = std::get_if<is::UnitHit>(&event)) {
    const Unit* unit = battle.units().find(one->unit);
    if (!unit || unit->hidden() || !troops.shows(*unit)) return;
    // A machine gun that rattles on armour is told once in a while, not with every burst.
    const auto same = [&](const Number& number) {
      return number.of == one->unit && number.damage == 0 && number.age < 700;
    };
    if (one->damage == 0 && std::any_of(rising.begin(), rising.end(), same)) return;
    rising.push_back({troops.place(*unit) - Vec{random(-8, 8), 30}, one->damage, 0, one->unit});
  } else if (auto one = std::get_if<is::Sparks>(&event)) {
    const Unit* unit = battle.units().find(one->on);
    if (!unit) return;
    Vec at = troops.place(*unit) + Vec{random(-10, 10), random(-10, 10)};
    if (unit->building) {
      const auto& base = battle.map().building(unit->building).level->base;
      if (!base.empty()) at = toVec(core::centre(dice.pick(base))) - Vec{0, 40};
    }
    if (!seen(at)) return;
    if (one->house)
      puffs.push_back({.stamp = &dust,
                       .count = 15,
                       .lasts = 350,
                       .at = at,
                       .scale = 0.5f,
                       .scaleTo = 0.5f,
                       .upper = true});
    else
      puffs.push_back({.stamp = &sparks,
                       .count = 7,
                       .lasts = 200,
                       .at = at - Vec{0, 12},
                       .scale = random(0.25f, 0.5f),
                       .scaleTo = 0.5f,
                       .rotation = random(0, 360),
                       .upper = true});
  } else if (auto one = std::get_if<is::UnitDied>(&event)) {
    const Unit* unit = battle.units().find(one->unit);
    if (!unit || unit->hidden()) return;
    const Vec at = troops.place(*unit);
    if (unit->type->vehicle() || unit->type->artillery()) {
      if (seen(at)) explode(at - Vec{0, 40}, at.y + 20, unit->type->vehicle() ? 1 : 0.7f, wreckBlast, 1500);
      play("expl-2", at, view);
      if (shaken) shaken(at, 5);
    } else if (unit->type->flamethrower && seen(at)) {
      explode(at - Vec{0, 40}, at.y + 10, 1, burnBlast, 1000);
    }
  } else if (auto one = std::get_if<is::BuildingStage>(&event)) {
    const auto& house = battle.map().building(one->building);
    const Vec at{house.level->at.x, house.level->at.y - 48};
    if (one->stage >= house.type->stages) {
      explode(at - Vec{0, 50}, at.y + 60, 1.5f, wreckBlast, 1500);
      play("expl-2", at, view);
      if (shaken) shaken(at, 6);
    }
    for (int i = 0; i < 4; ++i)
      if (seen(at)) smoke(at + Vec{random(-50, 50), random(-60, 0)}, at.y + 60, false, 1.6f, 1600);
  } else if (auto one = std::get_if<is::PlaneComing>(&event)) {
    const auto* plane = battle.air().find(one->plane);
    bool first = plane && plane->side == Side::enemy;
    for (const auto& other : battle.air().planes())
      first &= other.id == one->plane || other.side != Side::enemy;
    if (first) sounds.play("air-alarm");
  } else if (auto one = std::get_if<is::PlaneHit>(&event)) {
    if (const auto* plane = battle.air().find(one->plane))
      puffs.push_back({.stamp = &cloud,
                       .count = 22,
                       .lasts = 700,
                       .at = troops.place(*plane) + Vec{random(-100, 100), random(-100, 100)},
                       .upper = true});
  } else if (auto one = std::get_if<is::PlaneGone>(&event); one && one->shotDown) {
    const Vec at = toVec(one->at) - Vec{0, 250};
    puffs.push_back({.stamp = &planeBlast,
                     .count = 64,
                     .lasts = 1000,
                     .at = at,
                     .scale = 2.5f,
                     .scaleTo = 3,
                     .upper = true});
    play("boom2", at, view);
  }
}

// A soldier in a house is not seen; his shots leave a window on the side of his target.
Troops::Muzzle Effects::window(const battle::event::Shot& shot) {
  const auto& house = battle.map().building(shot.building);
  const core::Cell from = core::cellAt(shot.from), to = core::cellAt(shot.to);
  const int x = to.x - from.x, y = to.y - from.y;
  const int side = std::abs(x) > std::abs(y) ? (x > 0 ? 0 : 2) : (y > 0 ? 1 : 3);
  const auto& tile = *battle.map().level().objects[std::size_t(house.level->object)].tile;
  const auto& points = house.type->firePoints[std::size_t(side)];
  Vec at{house.level->at.x, house.level->at.y + 16 - tile.height / 2};
  if (!points.empty()) {
    const auto& point = dice.pick(points);
    at = at + Vec{point.x, point.y};
  }
  constexpr float ANGLES[] = {30, 160, 210, 330};
  return {at, ANGLES[side]};
}

void Effects::flash(const Troops::Muzzle& muzzle, bool small, float depth) {
  const float turn = muzzle.angle * DEGREE;
  const Vec at = muzzle.at + Vec{std::cos(turn), std::sin(turn)} * (small ? 8.f : 18.f);
  if (small)
    puffs.push_back({.stamp = &smallFlash,
                     .first = 5,
                     .count = 3,
                     .lasts = 160,
                     .at = at,
                     .scale = 0.75f,
                     .scaleTo = 0.75f,
                     .rotation = muzzle.angle,
                     .rotationTo = muzzle.angle,
                     .depth = depth});
  else
    puffs.push_back({.stamp = &gunFlash,
                     .count = 9,
                     .lasts = 400,
                     .at = at,
                     .scale = 1.1f,
                     .scaleTo = 1.1f,
                     .rotation = muzzle.angle,
                     .rotationTo = muzzle.angle,
                     .depth = depth});
}

// A streak from the muzzle to the target: this is how one sees who shoots whom.
void Effects::tracer(Vec from, Vec to, bool heavy) {
  const Vec way = to - from;
  const float length = std::hypot(way.x, way.y);
  if (length < 40) return;
  const float turn = angleOf(way) + 90;
  const float lasts = length / (heavy ? 3.2f : 2.4f);
  const Vec head = way * (14 / length);
  puffs.push_back({.stamp = &streak,
                   .lasts = lasts,
                   .at = from + head,
                   .scale = heavy ? 1.5f : 0.8f,
                   .scaleTo = heavy ? 1.5f : 0.8f,
                   .rotation = turn,
                   .rotationTo = turn,
                   .alpha = 0.95f,
                   .alphaTo = 0.8f,
                   .rise = way - head * 2,
                   .upper = true});
}

void Effects::smoke(Vec at, float depth, bool fiery, float size, float lasts) {
  puffs.push_back({.stamp = fiery ? &fieryPuff : &puff,
                   .lasts = lasts,
                   .at = at,
                   .scale = 0.2f * size,
                   .scaleTo = 2 * size,
                   .rotation = random(-30, 30),
                   .rotationTo = random(-180, 180),
                   .alpha = 0.8f,
                   .alphaTo = 0,
                   .rise = {random(-6, 6), random(-26, -12)},
                   .depth = depth});
}

void Effects::explode(Vec at, float depth, float size, const Stamp& stamp, float lasts) {
  puffs.push_back({.stamp = &stamp,
                   .count = stamp.frames(),
                   .lasts = lasts,
                   .at = at,
                   .scale = size,
                   .scaleTo = size,
                   .depth = depth});
}

void Effects::shot(const battle::event::Shot& shot, const engine::Rect& view) {
  if (const auto* plane = battle.air().find(shot.plane); plane && !shot.by) {
    static constexpr Vec GUNS[4][2] = {
        {{104, -3}, {-14, 57}}, {{-97, 3}, {4, 57}}, {{20, -55}, {-100, 3}}, {{94, 0}, {-11, -52}}};
    constexpr float ANGLES[] = {30, 150, 210, 330};
    const Vec at = troops.place(*plane);
    for (const Vec gun : GUNS[plane->heading - 1]) {
      puffs.push_back({.stamp = &smallFlash,
                       .count = 8,
                       .lasts = 300,
                       .at = at + gun,
                       .rotation = ANGLES[plane->heading - 1],
                       .rotationTo = ANGLES[plane->heading - 1],
                       .upper = true});
      tracer(at + gun, toVec(shot.to), true);
    }
    return play("shot-pulemet-2", at, view);
  }

  const Unit* unit = battle.units().find(shot.by);
  Vec to = toVec(shot.to);
  if (shot.munition == Munition::bomb) {  // falls out of a plane
    shells.push_back({shot.munition, to - Vec{0, 100}, to, shot.flightMs});
    return;
  }
  const bool small = shot.munition == Munition::bullets || shot.munition == Munition::aimedBullet;
  Troops::Muzzle from{toVec(shot.from)};
  bool visible = true;
  if (shot.building) {
    from = window(shot);
    visible = seen(toVec(shot.from)) || !unit || unit->side == Side::own;
  } else if (unit) {
    from = troops.muzzle(*unit, small ? -1 : shot.barrel, bool(shot.plane));
    visible = troops.shows(*unit);
  }
  play(shotSound(shot.munition, unit ? unit->type->id : 0, bool(shot.building), unsigned(dice.next() >> 40)),
       from.at, view);
  if (const auto* plane = battle.air().find(shot.plane)) to = troops.place(*plane);
  if (shot.flightMs > 0) {
    shells.push_back({shot.munition, from.at, to, shot.flightMs});
    if (shot.munition == Munition::charge || !visible) return;
    if (shot.munition == Munition::salvoRocket)
      explode(from.at, from.at.y + 60, 1, salvo, 2500);
    else
      flash(from, shot.munition != Munition::barrageShell, from.at.y + 60);
    return;
  }
  if (!visible) return;
  if (shot.munition == Munition::flame) return troops.burn(shot.by);
  const float depth = unit ? troops.place(*unit).y + 2 : from.at.y + 60;
  flash(from, small, depth);
  if (!small) smoke(from.at, depth + 1, false, 0.8f, 1400);
  tracer(from.at, to - Vec{0, small ? 8.f : 14.f}, !small);
}

void Effects::burst(const battle::event::Burst& burst, const engine::Rect& view) {
  const Vec at = toVec(burst.at);
  const bool heavy = burst.munition == Munition::mine || burst.munition == Munition::bomb;
  play(dice.whole(0, 1) ? "boom1" : "boom2", at, view);
  if (shaken && burst.radius >= 100) shaken(at, burst.munition == Munition::mine ? 8.f : 4.f);
  const float size = burst.munition == Munition::mine ? 2.2f : burst.radius >= 100 || heavy ? 1.4f : 1;
  explode(at - Vec{0, 40 * size}, at.y + 22, size, blast, 1000);
}

// Running locomotives puff.
void Effects::steam() {
  constexpr Vec CHIMNEY[] = {{88, -6}, {-86, -6}, {-86, -92}, {88, -92}};
  for (const Unit& unit : battle.units()) {
    if (unit.type->rowType != 71 || unit.action != battle::Action::moving || !troops.shows(unit)) continue;
    const Vec at = troops.place(unit);
    smoke(at + CHIMNEY[unit.pictureFacing() - 1], at.y + 60, false, 1, 4000);
    puffs.back().rise = {random(-10, 10), -100};
  }
}

void Effects::step(double ms) {
  time += ms;
  const float passed = float(ms);
  if ((steamMs -= passed) <= 0) {
    steamMs = random(100, 300);
    steam();
  }
  std::erase_if(puffs, [&](Puff& puff) { return (puff.age += passed) >= puff.lasts; });
  std::erase_if(rising, [&](Number& number) { return (number.age += passed) >= 1000; });
  for (Shell& shell : shells) {
    shell.age += passed;
    if (!leavesSmoke(shell.munition) || shell.age >= shell.lasts) continue;
    for (shell.trailMs += passed; shell.trailMs >= TRAIL_MS; shell.trailMs -= TRAIL_MS)
      smoke(place(shell, shell.age - shell.trailMs), shell.to.y, shell.munition != Munition::salvoRocket,
            0.8f, 1500);
  }
  std::erase_if(shells, [](const Shell& shell) { return shell.age >= shell.lasts; });
}

Vec Effects::place(const Shell& shell, float age) const {
  const float part = std::clamp(age / shell.lasts, 0.f, 1.f);
  const Vec way = shell.to - shell.from;
  if (shell.munition == Munition::bomb) return shell.from + way * (part * part);
  const float distance = std::hypot(way.x, way.y);
  return shell.from + way * part - Vec{0, battle::arcHeight(shell.munition, distance, part)};
}

void Effects::print(Canvas& canvas, bool upper) const {
  for (const Puff& puff : puffs) {
    if (puff.upper != upper || puff.age < 0) continue;
    const float part = puff.age / puff.lasts;
    const float scale = puff.scale + (puff.scaleTo - puff.scale) * part;
    canvas.print({.stamp = puff.stamp,
                  .frame = puff.first + std::min(puff.count - 1, int(part * float(puff.count))),
                  .at = puff.at + puff.rise * part,
                  .scale = {scale, scale},
                  .rotation = puff.rotation + (puff.rotationTo - puff.rotation) * part,
                  .alpha = puff.alpha + (puff.alphaTo - puff.alpha) * part,
                  .depth = puff.depth});
  }
}
void Effects::printSorted(Canvas& canvas) const { print(canvas, false); }

void Effects::printUpper(Canvas& canvas) const {
  for (const Shell& shell : shells) {
    const Vec at = place(shell, shell.age), next = place(shell, shell.age + 16);
    const float turn = angleOf(next - at);
    Print print{.stamp = &ball, .at = at};
    switch (shell.munition) {
      case Munition::aimedBullet:
        print.stamp = &streak, print.rotation = turn + 90;
        break;
      case Munition::grenade:
        print.stamp = &grenade, print.rotation = turn - 90;
        break;
      case Munition::heavyRocket:
        continue;  // only its smoke is seen
      case Munition::salvoRocket:
        print.stamp = &rocket, print.rotation = turn + 180;
        break;
      case Munition::bomb:
        print.stamp = &bomb, print.scale = {0.35f, 0.35f};
        break;
      case Munition::charge:
        print.scale = {0.5f, 0.5f};
        break;
      default:
        break;
    }
    canvas.print(print);
  }
  print(canvas, true);
}

}
