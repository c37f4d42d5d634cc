#include "battlefield/unit_renderer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/referee.h"
#include "battle/rules.h"
#include "core/unit_kind.h"
#include "core/units.h"
#include "store/dictionary.h"

namespace battlefield {

using battle::Side, battle::Unit, battle::UnitId;

namespace {
constexpr float BAR_MS = 5000, FADE_MS = 250, FLAME_MS = 1500, PULSE_MS = 220, SINKS_MS = 15000;
constexpr float END_MS = 1200;     // at the end of a battle, unseen enemies fade in slowly
constexpr float CLEARED_MS = 700;  // how long removed wrecks and bodies take to fade out
// No unit drives this far in one step. If a unit's position on the map changes by more, the unit is drawn at
// the new position at once, without interpolation.
constexpr float JUMP = 60;

const engine::Look SCORCHED{.saturation = 0.3f, .exposure = -1.2f};  // the ground below a wreck
const engine::Look BARE{.exposure = 0.3f};  // the wreck itself: brighter, to stand out from the ground
const engine::Look SOOT{.saturation = 0.2f, .exposure = -2};  // the smoke of a wreck
// Units without a picture of their wreck, such as ships and trains, are drawn like this when destroyed.
const engine::Look BURNT{.saturation = 0.15f, .exposure = -0.9f, .contrast = 1.15f, .brightness = 0.03f};
}

UnitRenderer::UnitRenderer(const battle::Battle& battle, const Selection& selection,
                           const store::Dictionary& dictionary, SpriteImages& images)
    : shows([this, &battle](const Unit& unit) {
        // At the end all units are shown: one that the player didn't see may have decided the battle.
        return battle.over() || battle.vision().shows(Side::own, unit) ||
               std::ranges::find(revealed, unit.id) != revealed.end() || isPartlyLit(unit);
      }),
      battle(battle),
      selection(selection),
      unitSprites(dictionary, images),
      bar(images.sheet("gui/battle/level-bar")),
      clock(images.sheet("gui/battle/clock")),
      fire(images.sheet("particles/fire")),
      flame(images.sheet("particles/firegun-par")),
      smoke(images.sheet("particles/smoke1")),
      burntSoil(images.picture("buildings/env/crater4")),
      trench(images.sheet(battle.map().level().file->trenchType == "winter" ? "vehicles/trench-winter"
                                                                            : "vehicles/trench")),
      ring(images.ring(engine::rgb(0x9CFF5A), 3)),
      ringEdge(images.ring(engine::rgb(0, 0.7f), 7)),  // makes the ring visible on snow
      soldierRing(images.ring(engine::rgb(0x9CFF5A), 7)),
      soldierRingEdge(images.ring(engine::rgb(0, 0.7f), 14)),
      targetRing(images.ring(engine::rgb(0xFF3B2A), 6)),
      enemyRing(images.enemyRing()),
      enemySoldierRing(images.enemyRing(10)),  // a thicker line, because this ring is drawn much smaller
      boost15(images.picture("gui/battle/x1.5.png")),
      boost2(images.picture("gui/battle/x2")),
      wake(images.sheet("particles/ship-par-add")),
      repair(images.sheet("vehicles/repair")),
      repairU(images.sheet("vehicles/repair-u")),
      mine(images.picture("particles/mine")),
      mineGlow(images.picture("particles/mine-glow")),
      mineLed(images.picture("particles/mine-led-light")),
      pinGreen(images.picture("gui/battle/pin-green")),
      pinRed(images.picture("gui/battle/pin-red")) {
  for (const battle::Building& house : battle.map().buildings())
    if (house.level->isBridge) bridges.push_back(house.id);
  savePositions();
}

void UnitRenderer::prepare(const std::vector<int>& kinds) {
  for (int kind : kinds)
    if (const auto* type = battle.setup().catalogue->unit(kind); type && !type->pic.empty()) sprite(*type);
}

UnitRenderer::Seen& UnitRenderer::seen(UnitId id) {
  if (id.index >= memory.size()) memory.resize(id.index + 64);
  Seen& seen = memory[id.index];
  if (seen.id != id) {
    seen = {.id = id};
    if (const Unit* unit = battle.units().find(id)) {
      seen.from = seen.at = unit->at;
      // The player's new units are visible at once. They may arrive during a pause, in which nothing fades in.
      seen.visible = unit->side == Side::own && !unit->isInside() ? 1 : 0;
      seen.crosses = battle.map().buildingAt(unit->cell) ? 1 : 0;
    }
  }
  return seen;
}
const UnitRenderer::Seen* UnitRenderer::find(UnitId id) const {
  return id.index < memory.size() && memory[id.index].id == id ? &memory[id.index] : nullptr;
}

// The other device sends the positions of its units every one to three seconds. The picture of a unit glides to
// the new position instead of jumping there.
void UnitRenderer::applyPeerReports() {
  // A unit that is at least this far from its new position jumps there.
  constexpr float FAR = 200;
  for (const Unit& unit : battle.units()) {
    if (unit.origin != battle::Origin::peer) continue;
    Seen& one = seen(unit.id);
    const core::MapPoint off = unit.at - one.at;
    if (std::abs(off.x) + std::abs(off.y) >= FAR) continue;
    one.from = one.from + off;
    one.drawn = one.drawn - toVec(off);
  }
}

void UnitRenderer::savePositions() {
  for (const Unit& unit : battle.units()) seen(unit.id).from = unit.at;
  flying.clear();
  for (const battle::Plane& plane : battle.air().planes())
    flying.push_back({.id = plane.id,
                      .type = plane.type,
                      .at = plane.at,
                      .height = plane.height,
                      .heading = plane.heading,
                      .scout = plane.scout,
                      .fighter = plane.fighter,
                      .abreast = plane.abreast});
}

void UnitRenderer::hear(const battle::Event& event) {
  if (auto shot = std::get_if<battle::event::Shot>(&event))
    if (const Unit* unit = battle.units().find(shot->by)) seen(unit->id).turret = unit->turret.facing();
  if (auto hit = std::get_if<battle::event::UnitHit>(&event)) seen(hit->unit).barMs = BAR_MS;
  if (auto healed = std::get_if<battle::event::UnitHealed>(&event)) {
    seen(healed->unit).barMs = BAR_MS;
    seen(healed->unit).pulseMs = PULSE_MS;
  }
  // Store the wreck or body now: the next step may already remove the unit from the battle.
  if (std::holds_alternative<battle::event::UnitDied>(event)) stepRemains(0);
}

// Trains and ships are many cells long. They stay visible while a part of them is outside the dark fog.
bool UnitRenderer::isPartlyLit(const Unit& unit) const {
  if (!isDark || (unit.type->family != battle::Family::train && !unit.type->ship)) return false;
  const float half = sprite(*unit.type).sheet->frameSize(1).x * 0.4f;
  const float heading = unit.hull.heading() * std::numbers::pi_v<float> / 180;
  for (float ahead = -half; ahead <= half; ahead += core::TILE / 2.f)
    if (!isDark(core::cellAt({unit.at.x + ahead * std::cos(heading), unit.at.y + ahead * std::sin(heading)})))
      return true;
  return false;
}

void UnitRenderer::step(double ms) {
  time += ms;
  const float passed = float(ms), fades = battle.over() ? END_MS : FADE_MS;
  for (Seen& seen : memory) {
    if (!seen.id) continue;
    const Unit* unit = battle.units().find(seen.id);
    if (!unit) {
      seen = {};
      continue;
    }
    seen.went = std::abs(unit->at.x - seen.at.x) + std::abs(unit->at.y - seen.at.y);
    seen.at = unit->at;
    if (!unit->alive()) continue;
    const bool visible = !unit->isInside() && shows(*unit);
    seen.visible = std::clamp(seen.visible + (visible ? passed : -passed) / fades, 0.f, 1.f);
    seen.barMs = std::max(0.f, seen.barMs - passed);
    seen.pulseMs = std::max(0.f, seen.pulseMs - passed);
    seen.targetMs = std::max(0.f, seen.targetMs - passed);
    seen.flameMs = std::max(0.f, seen.flameMs - passed);
    seen.flameAge = seen.flameMs > 0 ? seen.flameAge + passed : 0;
    seen.isSelected = false;
    turnTurret(seen, *unit, passed);
  }
  for (UnitId id : selection.units) seen(id).isSelected = true;
  spreadOverlapping(passed);
  stepRemains(passed);
  if (battle.referee().standsStill()) endedMs += passed;
}

// In the simulation, the turret turns with the hull, and then back to its target. If the unit has no target
// for a moment, the turret begins to turn to the front. The drawn turret follows with a delay, so that it
// looks steady.
void UnitRenderer::turnTurret(Seen& seen, const Unit& unit, float ms) {
  // A hull that has kept its facing for TURNS_MS has probably stopped turning. Until then, the drawn turret
  // waits.
  constexpr float TURNS_MS = 200, SURE_MS = 50;
  constexpr int MOST = 2;  // facings by which the drawn turret may lag behind
  const int hull = unit.hull.facing(), turret = unit.turret.facing();
  const int off = battle::wrapFacing(turret - seen.turret + 8) - 8;
  const bool looksAhead = !unit.target && !unit.plane && turret == hull && seen.turret == seen.hull;
  seen.waitsMs = hull != seen.hull ? TURNS_MS : seen.waitsMs - ms;
  if (!off) seen.waitsMs = std::max(seen.waitsMs, SURE_MS);
  seen.hull = hull;
  if (!seen.turret || looksAhead || unit.tow)
    seen.turret = turret;
  else if (off && (seen.waitsMs <= 0 || std::abs(off) > MOST))
    seen.turret = battle::wrapFacing(seen.turret + (off > 0 ? 1 : -1));
}

void UnitRenderer::stepRemains(float ms) {
  for (UnitId id : battle.units().remains()) {
    const auto lies = [id](const Remains& one) { return one.id == id; };
    if (std::any_of(remains.begin(), remains.end(), lies)) continue;
    const Unit& unit = *battle.units().find(id);
    remains.push_back({.id = id,
                       .type = unit.type,
                       .at = place(unit),
                       .facing = unit.hull.facing(),
                       .keepsTurret = unit.number % 2 != 0,  // half of the burnt wrecks lose their turret
                       .visible = seen(id).visible});
  }
  std::erase_if(remains, [&](Remains& one) {
    const Unit* unit = battle.units().find(one.id);
    one.deadMs += ms;
    if (unit && one.visible > 0 && !one.type->pic.empty()) {
      one.visible = std::min(1.f, one.visible + ms / FADE_MS);
      one.frames = framesOf(*unit, sprite(*one.type).strips, one.type->infantry() ? one.deadMs : 0);
    }
    return !unit && (one.visible -= ms / CLEARED_MS) <= 0;
  });
}

Vec UnitRenderer::place(const Unit& unit) const {
  const Seen* seen = find(unit.id);
  if (!seen) return toVec(unit.at);
  core::MapPoint at = unit.at;
  const core::MapPoint way = at - seen->from;
  if (unit.alive() && std::abs(way.x) + std::abs(way.y) < JUMP) at = seen->from + way * interpolation;
  return toVec(at) + seen->drawn;
}

Vec UnitRenderer::placeAt(core::MapPoint at) const {
  for (const Seen& one : memory)
    if (one.drawn.x != 0 || one.drawn.y != 0)
      if (const Unit* unit = battle.units().find(one.id); unit && unit->at == at) return place(*unit);
  return toVec(at);
}

// Planes that attack targets on the ground are drawn in formation. Scouts, fighters and planes that drop units
// are drawn at their true position.
static bool inFormation(const battle::Plane& plane) {
  return !plane.scout && !plane.fighter && plane.type->carries.empty();
}

// The simulation stops at the end of a battle, but planes fly on.
Vec UnitRenderer::flownOn(const battle::Plane& plane) const {
  if (plane.chasing) return toVec(plane.lastStep) * (endedMs / float(battle::STEP_MS));
  return (toVec(plane.to) - toVec(plane.from)) * (endedMs / std::max(1.f, plane.legMs));
}

// The planes of a raid would overlap, because their targets are usually close together. So they are drawn as
// a wedge that flies to the first plane's target. Only a plane whose own target lies far to the side keeps
// its own course.
Vec UnitRenderer::shadow(const battle::Plane& plane) const {
  const Vec on = endedMs > 0 ? flownOn(plane) : Vec{};
  if (!inFormation(plane)) return toVec(plane.at) + on;
  constexpr int FAR = 4;  // cells
  core::MapPoint at = plane.at;
  if (std::abs(plane.abreast.x) + std::abs(plane.abreast.y) <= FAR)
    at = {at.x + float(plane.abreast.x) * core::TILE, at.y + float(plane.abreast.y) * core::TILE};
  constexpr float BESIDE = 120, BEHIND = 60;
  const int place = int(plane.id.index % 5) - 2;
  const float beside = float(place) * BESIDE, behind = float(std::abs(place)) * BEHIND;
  const bool left = plane.heading == 2 || plane.heading == 3, up = plane.heading > 2;
  return toVec(at) + on + Vec{left == up ? -beside : beside, beside / 2} +
         Vec{left ? behind : -behind, (up ? behind : -behind) / 2};
}

Vec UnitRenderer::place(const battle::Plane& plane) const {
  const auto drawn = [this](const battle::Plane& one) { return shadow(one) - Vec{0, one.height}; };
  const Vec now = drawn(plane);
  for (const battle::Plane& before : flying)
    if (before.id == plane.id && endedMs <= 0) {
      const Vec then = drawn(before);
      return then + (now - then) * interpolation;
    }
  return now;
}

std::optional<Vec> UnitRenderer::lastPlace(battle::PlaneId id) const {
  for (const battle::Plane& before : flying)
    if (before.id == id) return shadow(before) - Vec{0, before.height};
  return {};
}

UnitRenderer::Muzzle UnitRenderer::muzzle(const Unit& unit, int barrel, bool upward) const {
  const UnitSprite& sprite = this->sprite(*unit.type);
  const Vec at = place(unit);
  if (unit.type->mount == battle::UnitType::Mount::turret && barrel >= 0) {
    const int facing = barrel ? unit.secondTurret.facing() : unit.turret.facing();
    if (upward && std::size_t(facing) <= sprite.upperMuzzles.size()) {
      const float angle =
          std::size_t(facing) <= sprite.angles.size() ? sprite.angles[std::size_t(facing - 1)] : -60;
      return {at + sprite.upperMuzzles[std::size_t(facing - 1)] * sprite.scale, angle};
    }
    const Vec size = sprite.sheet->frameSize(unit.type->family == battle::Family::train ? 5 : 17);
    const Vec barrelEnd = onEllipse(facing, size.x / 2, size.y / 2);
    return {at + (sprite.pivotOf(unit.hull.facing(), barrel) + barrelEnd) * sprite.scale, flashAngle(facing)};
  }
  const int facing = unit.type->infantry() ? unit.pictureFacing() : unit.hull.facing();
  std::size_t index = std::size_t(facing - 1) + (unit.type->infantry() && unit.lying ? 8 : 0);
  Muzzle muzzle{at, flashAngle(unit.hull.facing())};
  if (index < sprite.muzzles.size()) muzzle.at = at + sprite.muzzles[index];
  if (unit.type->longRange && std::size_t(facing) <= sprite.angles.size())
    muzzle.angle = sprite.angles[std::size_t(facing - 1)];
  return muzzle;
}

const Unit* UnitRenderer::under(Vec point, float besideEnemies) const {
  const Unit* best = nullptr;
  float least = 1;
  for (const Unit& unit : battle.units()) {
    if (unit.isInside() || !unit.tappable || unit.type->family == battle::Family::decoration) continue;
    if (unit.side == Side::own ? !unit.selectable() : !shows(unit)) continue;
    const Vec at = place(unit);
    const Vec size = sprite(*unit.type).sheet->frameSize(1);
    // Soldiers are smaller than a finger, so they can be tapped well beyond their outline.
    const float reachX = unit.type->infantry() ? 34 : std::max(45.f, size.x * 0.42f);
    const float reachY = unit.type->infantry() ? 38 : std::max(38.f, size.y * 0.5f);
    // While units are selected, a tap beside one of the player's units usually means the ground there. So the
    // player has to tap their own units more exactly then. This doesn't apply to ships.
    const bool isBeside = unit.side == Side::own && !selection.units.empty() && !unit.type->ship;
    const bool isOther = std::ranges::find(selection.units, unit.id) == selection.units.end();
    const float part = !isBeside ? 1 : selection.squadAwaitsOrder && isOther ? 0.3f : 0.65f;
    const float more = unit.side == Side::own ? 0 : besideEnemies;
    const float x = (point.x - at.x) / (reachX * part + more),
                y = (point.y - at.y + 6) / (reachY * part + more);
    const float away = x * x + y * y;
    if (away < least) {
      least = away;
      best = &unit;
    }
  }
  return best;
}

float UnitRenderer::barHeight(const Unit& unit) const {
  return unit.type->infantry() ? 36 : sprite(*unit.type).height + 14;
}

void UnitRenderer::showFlame(UnitId id) { seen(id).flameMs = FLAME_MS; }
void UnitRenderer::pulse(UnitId id) { seen(id).pulseMs = PULSE_MS; }
void UnitRenderer::target(UnitId id, double ms) { seen(id).targetMs = float(ms); }

bool UnitRenderer::inView(Vec at, const engine::Rect& view, float margin) const {
  return at.x > view.left - margin && at.x < view.right() + margin && at.y > view.top - margin &&
         at.y < view.bottom() + margin;
}

int UnitRenderer::loopFrame(const SpriteImage& animation, double loopMs, std::uint32_t ahead) const {
  return 1 + int(time / loopMs * animation.frames() + ahead) % animation.frames();
}

template <class Draw>
void UnitRenderer::eachSeen(const engine::Rect& view, Draw draw) {
  for (const Unit& unit : battle.units()) {
    const Seen* seen = find(unit.id);
    if (!seen || seen->visible <= 0 || unit.isInside()) continue;
    if (const Vec at = place(unit); inView(at, view)) draw(unit, *seen, at);
  }
}

void UnitRenderer::drawLow(SpriteLayer& layer, const engine::Rect& view) {
  for (const battle::Mine& one : battle.mines().all()) {
    if (one.side != Side::own && one.armed()) continue;
    const Vec at = toVec(one.at);
    if (!inView(at, view)) continue;
    const float glow = float(0.5 + 0.5 * std::sin(time / 640));
    layer.draw({.image = &mineGlow, .at = at, .scale = {0.5f, 0.5f}, .alpha = glow});
    layer.draw({.image = &mine, .at = at, .scale = {0.5f, 0.5f}});
    if (std::fmod(time, 3000) < 2000 || !one.armed())
      layer.draw({.image = &mineLed, .at = at - Vec{0, 3}, .scale = {0.5f, 0.5f}});
  }
  for (const Remains& one : remains)
    if (one.type->infantry() && !one.type->burnsUp() && one.visible > 0 && inView(one.at, view))
      layer.draw({.image = sprite(*one.type).sheet,
                  .frame = one.frames.body,
                  .at = one.at,
                  .alpha = one.visible * (one.deadMs > 500 ? 0.75f : 1.f)});
  eachSeen(view, [&](const Unit& unit, const Seen& seen, Vec at) {
    if (unit.dug)
      layer.draw({.image = &trench,
                  .frame = unit.hull.facing(),
                  .at = at,
                  .scale = {unit.type->trenchScale, unit.type->trenchScale},
                  .alpha = seen.visible});
    else
      drawShadow(layer, unit, sprite(*unit.type), time + double(unit.id.index) * 137, at, seen.visible,
                 endedMs > 0);
  });
}

void UnitRenderer::drawRings(SpriteLayer& layer, const engine::Rect& view) {
  eachSeen(view, [&](const Unit& unit, const Seen& seen, Vec at) { drawRing(layer, unit, seen, at); });
}

// Rings are green for selected units, red for enemies, and thick and pulsing for the target of an attack. An
// enemy on a cell that the player doesn't see has a pale ring, because most units attack it only when they
// are ordered to. In dark fog, the fog itself makes the ring pale.
void UnitRenderer::drawRing(SpriteLayer& layer, const Unit& unit, const Seen& seen, Vec at) {
  const bool isTarget = seen.targetMs > 0, isEnemy = unit.side == Side::enemy;
  if (!seen.isSelected && !isTarget && !isEnemy) return;
  const bool isRim = !seen.isSelected && !isTarget, soldier = unit.type->infantry();
  const bool isUnseen = isEnemy && !battle.over() && !battle.vision().sees(Side::own, unit.cell) &&
                        !(isDark && isDark(unit.cell));
  const float size = soldier ? isRim ? 0.36f : 0.42f : sprite(*unit.type).ring;
  const float swell = isTarget ? 1 + 0.12f * float(std::sin(time / 70)) : 1 + seen.pulseMs / PULSE_MS * 0.4f;
  const Vec ground = at + Vec{0, soldier ? 20.f : 4.f}, scale{size * swell, size * swell / 2};
  if (!isTarget && !isRim)
    layer.draw({.image = soldier ? &soldierRingEdge : &ringEdge, .at = ground, .scale = scale});
  layer.draw({.image = isTarget  ? &targetRing
                       : isRim   ? soldier ? &enemySoldierRing : &enemyRing
                       : soldier ? &soldierRing
                                 : &ring,
              .at = ground,
              .scale = scale,
              .alpha = isTarget ? std::min(1.f, seen.targetMs / 300)
                       : isRim  ? (isUnseen ? 0.4f : 0.85f) * seen.visible
                                : 1});
}

void UnitRenderer::drawWrecks(SpriteLayer& layer, const engine::Rect& view) {
  for (const Remains& one : remains)
    if (!one.type->infantry() && !one.type->pic.empty() && one.visible > 0 && inView(one.at, view))
      drawWreck(layer, one);
}

void UnitRenderer::drawWreck(SpriteLayer& layer, const Remains& one) {
  const UnitSprite& sprite = this->sprite(*one.type);
  if (sprite.wreck && !battle.rules().plainUnits) {
    const float scorched = sprite.sheet->frameSize(1).x / (one.type->vehicle() ? 190.f : 260.f);
    layer.draw({.image = &burntSoil,
                .at = one.at + Vec{0, 6},
                .scale = {scorched, scorched},
                .alpha = one.visible * 0.7f,
                .look = &SCORCHED});
    layer.draw({.image = sprite.wreck,
                .frame = sprite.wrecks[std::size_t(one.facing - 1) / 2],
                .at = one.at,
                .scale = {sprite.scale, sprite.scale},
                .alpha = one.visible,
                .look = &BARE});
    return;
  }
  const float sunk = one.type->ship ? std::min(1.f, one.deadMs / SINKS_MS) : 0;
  const Vec lies = one.at + Vec{0, 16 * sunk};
  const float alpha = one.visible * (1 - 0.7f * sunk);  // a sunken hull is still seen through the water
  layer.draw({.image = sprite.sheet, .frame = one.frames.body, .at = lies, .alpha = alpha, .look = &BURNT});
  if (one.frames.turret && one.keepsTurret)
    layer.draw({.image = sprite.sheet,
                .frame = one.frames.turret,
                .at = lies + sprite.pivotOf(one.facing) + Vec{4, 3},
                .rotation = 6,
                .alpha = alpha,
                .look = &BURNT});
}

void UnitRenderer::drawUnit(SpriteLayer& layer, const Unit& unit, const Seen& seen, Vec at) {
  const UnitSprite& sprite = this->sprite(*unit.type);
  const float depth = at.y + (unit.inTrench ? -20.f : 0.f);
  const float grown = sprite.scale * (1 + seen.pulseMs / PULSE_MS * 0.05f);

  if (unit.type->ship && unit.action == battle::Action::moving) {
    const auto& waves = core::unitKind(unit.type->id).waves;
    const Vec size = sprite.sheet->frameSize(1);
    const int astern = battle::wrapFacing(unit.hull.facing() + 8);
    const float wide = waves.scale > 0 ? waves.scale : 1;
    layer.draw({.image = &wake,
                .frame = loopFrame(wake, 1500),
                .at = at + onEllipse(astern, size.x / 2 + waves.x, size.y / 2),
                .scale = {wide, wide / 2},
                .rotation = flashAngle(astern) - 90,
                .alpha = seen.visible,
                .anchor = {0.5f, 0},
                .depth = depth - 1});
  }

  Vec body = at;
  // Vehicles tremble while they drive.
  if (unit.action == battle::Action::moving && unit.type->vehicle() && !unit.type->ship)
    body.y += 0.7f * float(std::sin(time / 23 + unit.id.index));
  // The animation of each unit starts at another time, so that squads don't march in step.
  drawBody(layer, unit, sprite, time + double(unit.id.index) * 137,
           {.at = body, .scale = {grown, grown}, .alpha = seen.visible, .depth = depth}, seen.turret,
           endedMs > 0);

  if (unit.layingMs > 0) {
    const SpriteImage& team = unit.type->id == core::unit::MINE_HALFTRACK ? repairU : repair;
    layer.draw({.image = &team,
                .frame = loopFrame(team, 1000),
                .at = at + Vec{25, 25},
                .alpha = seen.visible,
                .depth = depth + 25});
  }
  if (seen.flameMs > 0) {
    const Muzzle from = muzzle(unit, unit.type->gun.munition == battle::Munition::flame ? 0 : -1);
    const float length = std::min({1.f, seen.flameAge / 500, seen.flameMs / 120});
    layer.draw({.image = &flame,
                .frame = loopFrame(flame, 700),
                .at = from.at,
                .scale = {std::max(0.2f, length), length},
                .rotation = from.angle + 90,
                .anchor = {0.5f, 1},
                .depth = depth + (unit.hull.facing() <= 8 ? 1.f : -1.f)});
  }
}

void UnitRenderer::drawSorted(SpriteLayer& layer, const engine::Rect& view) {
  eachSeen(view, [&](const Unit& unit, const Seen& seen, Vec at) {
    if (!unit.type->pic.empty()) drawUnit(layer, unit, seen, at);
  });
  drawFires(layer, view);
}

// Fires are sorted among units and houses, which can hide them.
void UnitRenderer::drawFires(SpriteLayer& layer, const engine::Rect& view) {
  const auto burning = [&](Vec at, std::uint32_t who, float size, float alpha, float depth) {
    if (!inView(at, view)) return;
    layer.draw({.image = &fire,
                .frame = loopFrame(fire, 2000, who * 7),
                .at = at,
                .scale = {size, size},
                .alpha = alpha,
                .depth = depth});
  };
  for (const Remains& one : remains) {
    const float dry = one.type->ship ? std::max(0.f, 1 - one.deadMs / SINKS_MS) : 1;
    if (battle.rules().plainUnits || !one.type->vehicle() || one.visible <= 0 || dry <= 0) continue;
    const float size = std::clamp(1.1f - one.deadMs / 20000, 0.6f, 1.f);  // the fire burns down slowly
    const Vec column = one.at - Vec{0, 128};
    if (inView(column, view))
      layer.draw({.image = &smoke,
                  .frame = loopFrame(smoke, 3000, one.id.index * 23),
                  .at = column,
                  .scale = {1.3f, 1.15f},
                  .alpha = one.visible * dry * std::min(0.9f, one.deadMs / 2500),
                  .look = &SOOT,
                  .depth = one.at.y});
    burning(one.at - Vec{0, 85 * size}, one.id.index, size,
            one.visible * dry * std::min(1.f, one.deadMs / 600), one.at.y + 1);
  }
  for (const Unit& unit : battle.units())
    if (const Seen* seen = find(unit.id); seen && unit.paralysedMs > 0 && seen->visible > 0)
      burning(place(unit) - Vec{0, 55}, unit.id.index, 0.7f, seen->visible, place(unit).y + 1);
}

void UnitRenderer::drawBars(SpriteLayer& layer, const engine::Rect& view) {
  for (const Unit& unit : battle.units()) {
    const Seen* seen = find(unit.id);
    if (!seen || seen->visible < 0.5f || unit.isInside()) continue;
    const Vec at = place(unit);
    if (!inView(at, view, 60)) continue;
    const bool soldier = unit.type->infantry();
    if (unit.clockMs() > 0 && (unit.side == Side::own || unit.paralysedMs > 0))
      layer.draw({.image = &clock,
                  .frame = loopFrame(clock, 2000),
                  .at = at + Vec{-44, -22},
                  .scale = {0.42f, 0.42f}});
    if ((!seen->isSelected && seen->barMs <= 0) || unit.hp <= 0) continue;
    const float share = std::clamp(unit.hp / std::max(1.f, unit.type->hp), 0.f, 1.f);
    const float size = (soldier ? 0.45f : 0.8f) * (1 + seen->pulseMs / PULSE_MS * 0.3f);
    layer.draw({.image = &bar,
                .frame = std::max(1, int(std::ceil(share * 10))),
                .at = at - Vec{0, barHeight(unit)},
                .scale = {size, size},
                .alpha = seen->isSelected ? 1 : std::min(1.f, seen->barMs / 300)});
    if (showsPins)
      layer.draw({.image = unit.side == Side::own ? &pinGreen : &pinRed,
                  .at = at - Vec{52 * size, barHeight(unit) - 1},
                  .scale = {0.6f * size, 0.6f * size}});
    if (unit.side == Side::own && unit.damageFactor >= 1.5f)
      layer.draw({.image = unit.damageFactor >= 2 ? &boost2 : &boost15, .at = at + Vec{55, -45}});
  }
}

}
