#include "battlefield/unit_renderer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/referee.h"
#include "battle/rules.h"
#include "battle/vision.h"
#include "core/edition.h"
#include "store/dictionary.h"

namespace battlefield {

using battle::Side, battle::Unit, battle::UnitId;

namespace {
constexpr float BAR_MS = 5000, APPEARS_MS = 250, FLAME_MS = 1500, PULSE_MS = 220, TARGET_MS = 1500,
                SINKS_MS = 15000;
constexpr float FALLEN_MS = 350;   // when a soldier who is killed has almost reached the ground
constexpr float CLEARED_MS = 700;  // how long removed wrecks and bodies take to fade out

const engine::Look SCORCHED{.saturation = 0.3f, .exposure = -1.2f};  // the ground below a wreck
const engine::Look BARE{.exposure = 0.3f};  // the wreck itself: brighter, to stand out from the ground
const engine::Look PALE{.saturation = 0.3f, .exposure = -0.6f};  // a dead soldier, because others lie, too
const engine::Look SOOT{.saturation = 0.2f, .exposure = -2};     // the smoke of a wreck
// Units without a picture of their wreck, such as ships and trains, are drawn like this when destroyed.
const engine::Look BURNT{.saturation = 0.15f, .exposure = -0.9f, .contrast = 1.15f, .brightness = 0.03f};
}

UnitRenderer::UnitRenderer(const battle::Battle& battle, const Selection& selection,
                           const UnitPlaces& unitPlaces, UnitSprites& unitSprites, SpriteImages& images)
    : battle(battle),
      selection(selection),
      unitPlaces(unitPlaces),
      unitSprites(unitSprites),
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
      allyRing(images.allyRing()),
      allySoldierRing(images.allyRing(9)),
      boost15(images.picture("gui/battle/x1.5.png")),
      boost2(images.picture("gui/battle/x2")),
      wake(images.sheet("particles/ship-par-add")),
      repair(images.sheet("vehicles/repair")),
      repairU(images.sheet("vehicles/repair-u")),
      mine(images.picture("particles/mine")),
      mineGlow(images.picture("particles/mine-glow")),
      mineLed(images.picture("particles/mine-led-light")),
      pinGreen(images.picture("gui/battle/pin-green")),
      pinRed(images.picture("gui/battle/pin-red")) {}

UnitRenderer::Animation& UnitRenderer::animation(UnitId id) {
  if (id.index >= animations.size()) animations.resize(id.index + 64);
  Animation& found = animations[id.index];
  if (found.id != id) found = {.id = id};
  return found;
}

bool UnitRenderer::isSelected(UnitId id) const {
  return std::ranges::find(selection.units, id) != selection.units.end();
}

void UnitRenderer::hear(const battle::Event& event) {
  if (auto shot = std::get_if<battle::event::Shot>(&event))
    if (const Unit* unit = battle.units().find(shot->by)) {
      // A gun may fire while its crew still swings it round.
      animation(unit->id).turret = unit->type->deployable() ? barrelOf(*unit) : unit->turret.facing();
      if (shot->munition == battle::Munition::flame) animation(unit->id).flameMs = FLAME_MS;
    }
  if (auto hit = std::get_if<battle::event::UnitHit>(&event)) animation(hit->unit).barMs = BAR_MS;
  if (auto healed = std::get_if<battle::event::UnitHealed>(&event)) {
    animation(healed->unit).barMs = BAR_MS;
    pulse(healed->unit);
  }
  // Store the wreck or body now: the next step may already remove the unit from the battle.
  if (std::holds_alternative<battle::event::UnitDied>(event)) stepRemains(0);
}

void UnitRenderer::step(double ms) {
  time += ms;
  const float passed = float(ms);
  for (const Unit& unit : battle.units()) {
    Animation& shown = animation(unit.id);
    for (float* left : {&shown.barMs, &shown.pulseMs, &shown.targetMs, &shown.flameMs})
      *left = std::max(0.f, *left - passed);
    shown.flameAge = shown.flameMs > 0 ? shown.flameAge + passed : 0;
    turnTurret(shown, unit, passed);
  }
  stepRemains(passed);
}

// A gun that is set up, packed or hooked faces another way at once. The drawn gun is swung round by its crew.
void UnitRenderer::turnGun(Animation& shown, int barrel, float ms) {
  constexpr float SWING_MS = 35;  // for each facing
  constexpr int AIMS = 2;         // guns that only aim turn by less, and aren't swung
  const auto gap = [&] { return battle::wrapFacing(barrel - shown.turret + 8) - 8; };
  const bool isSwinging = shown.waitsMs > 0;
  if (!shown.turret || (std::abs(gap()) <= AIMS && !isSwinging)) shown.turret = barrel;
  shown.waitsMs -= ms;
  for (; gap() && shown.waitsMs <= 0; shown.waitsMs += SWING_MS)
    shown.turret = battle::wrapFacing(shown.turret + (gap() > 0 ? 1 : -1));
  shown.waitsMs = std::max(0.f, shown.waitsMs);
}

void UnitRenderer::turnGunsAtOnce() {
  for (const Unit& unit : battle.units())
    if (unit.type->deployable()) animation(unit.id).turret = barrelOf(unit);
}

// In the simulation, the turret turns with the hull, and then back to its target. If the unit has no target
// for a moment, the turret begins to turn to the front. The drawn turret follows with a delay, so that it
// looks steady.
void UnitRenderer::turnTurret(Animation& shown, const Unit& unit, float ms) {
  // A hull that has kept its facing for TURNS_MS has probably stopped turning. Until then, the drawn turret
  // waits.
  constexpr float TURNS_MS = 200, SURE_MS = 50;
  constexpr int MOST = 2;  // facings by which the drawn turret may lag behind
  if (unit.type->deployable()) return turnGun(shown, barrelOf(unit), ms);
  const int hull = unit.hull.facing(), turret = unit.turret.facing();
  const int off = battle::wrapFacing(turret - shown.turret + 8) - 8;
  const bool looksAhead = !unit.target && !unit.plane && turret == hull && shown.turret == shown.hull;
  shown.waitsMs = hull != shown.hull ? TURNS_MS : shown.waitsMs - ms;
  if (!off) shown.waitsMs = std::max(shown.waitsMs, SURE_MS);
  shown.hull = hull;
  if (!shown.turret || looksAhead || unit.pulledBy)
    shown.turret = turret;
  else if (off && (shown.waitsMs <= 0 || std::abs(off) > MOST))
    shown.turret = battle::wrapFacing(shown.turret + (off > 0 ? 1 : -1));
}

void UnitRenderer::stepRemains(float ms) {
  for (UnitId id : battle.units().remains()) {
    const auto lies = [id](const Remains& dead) { return dead.id == id; };
    if (std::any_of(remains.begin(), remains.end(), lies)) continue;
    const Unit& unit = *battle.units().find(id);
    remains.push_back({.id = id,
                       .type = unit.type,
                       .at = unitPlaces.of(unit),
                       .facing = unit.hull.facing(),
                       .keepsTurret = unit.number % 2 != 0,  // half of the burnt wrecks lose their turret
                       .dug = unit.dug,
                       .visible = unitPlaces.opacity(id),
                       .deadMs = unit.lying ? FALLEN_MS : 0,  // a lying soldier doesn't get up to fall
                       .trench = unit.type->infantry() ? trenchEdge(unit.cell) : std::nullopt});
  }
  std::erase_if(remains, [&](Remains& dead) {
    const Unit* unit = battle.units().find(dead.id);
    dead.deadMs += ms;
    if (dead.trench) {  // the soldier falls onto the floor of the trench
      const float floor = dead.trench->at.y - 22;
      dead.at.y += (floor - dead.at.y) * (1 - std::exp(-ms / 150));
    }
    if (unit && dead.visible > 0 && !dead.type->pic.empty()) {
      dead.visible = std::min(1.f, dead.visible + ms / APPEARS_MS);
      dead.frames =
          framesOf(*unit, unitSprites.of(*dead.type).strips, dead.type->infantry() ? dead.deadMs : 0);
    }
    return !unit && (dead.visible -= ms / CLEARED_MS) <= 0;
  });
}

void UnitRenderer::pulse(UnitId id) { animation(id).pulseMs = PULSE_MS; }
void UnitRenderer::markTarget(UnitId id) { animation(id).targetMs = TARGET_MS; }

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
    const float opacity = unitPlaces.opacity(unit.id);
    if (opacity <= 0) continue;
    if (const Vec at = unitPlaces.of(unit); inView(at, view)) draw(unit, at, opacity);
  }
}

void UnitRenderer::drawLow(SpriteLayer& layer, const engine::Rect& view) {
  for (const battle::Mine& laid : battle.mines().all()) {
    if (laid.side != Side::own && laid.armed()) continue;
    const Vec at = toVec(laid.at);
    if (!inView(at, view)) continue;
    const float glow = float(0.5 + 0.5 * std::sin(time / 640));
    layer.draw({.image = &mineGlow, .at = at, .scale = {0.5f, 0.5f}, .alpha = glow});
    layer.draw({.image = &mine, .at = at, .scale = {0.5f, 0.5f}});
    if (std::fmod(time, 3000) < 2000 || !laid.armed())
      layer.draw({.image = &mineLed, .at = at - Vec{0, 3}, .scale = {0.5f, 0.5f}});
  }
  for (const Remains& dead : remains)
    if (dead.type->infantry() && !dead.type->burnsUp() && dead.visible > 0 && inView(dead.at, view))
      layer.draw({.image = unitSprites.of(*dead.type).sheet,
                  .frame = dead.frames.body,
                  .at = dead.at,
                  .alpha = dead.visible * (dead.deadMs > 500 ? 0.75f : 1.f),
                  .look = dead.deadMs > 500 ? &PALE : nullptr,
                  .hiddenBelow = dead.trench});
  const auto drawHole = [&](const battle::UnitType& type, int facing, Vec at, float alpha) {
    layer.draw({.image = &trench,
                .frame = facing,
                .at = at,
                .scale = {type.trenchScale, type.trenchScale},
                .alpha = alpha});
  };
  for (const Remains& dead : remains)
    if (dead.dug && dead.visible > 0 && inView(dead.at, view))
      drawHole(*dead.type, dead.facing, dead.at, dead.visible);
  eachSeen(view, [&](const Unit& unit, Vec at, float opacity) {
    if (unit.dug)
      drawHole(*unit.type, unit.hull.facing(), at, opacity);
    else
      drawShadow(layer, unit, unitSprites.of(*unit.type), time + double(unit.id.index) * 137, at, opacity,
                 unitPlaces.sinceEnd() > 0, animation(unit.id).turret);
  });
}

void UnitRenderer::drawRings(SpriteLayer& layer, const engine::Rect& view) {
  eachSeen(view, [&](const Unit& unit, Vec at, float opacity) { drawRing(layer, unit, at, opacity); });
}

// Rings are green for selected units, red for enemies, blue for allies (they look like the player's units, but take no
// orders), and thick and pulsing for the target of an attack. An enemy on a cell that the player doesn't see has a pale
// ring, because most units attack it only when they are ordered to. In dark fog, the fog itself makes the ring pale.
void UnitRenderer::drawRing(SpriteLayer& layer, const Unit& unit, Vec at, float opacity) {
  const Animation& shown = animation(unit.id);
  const bool isTarget = shown.targetMs > 0, isEnemy = unit.side == Side::enemy;
  const bool isRim = !isSelected(unit.id) && !isTarget;
  const bool isPlayers = !isEnemy && unit.obeysPlayer();
  if (isRim && (isPlayers || !unit.tappable)) return;  // a ring around a train would ask for a tap
  const bool soldier = unit.type->infantry();
  const bool isUnseen = isEnemy && !battle.over() && !battle.vision().sees(Side::own, unit.cell) &&
                        !(unitPlaces.isDark && unitPlaces.isDark(unit.cell));
  const float size = soldier ? isRim ? 0.36f : 0.42f : unitSprites.of(*unit.type).ringScale;
  const float swell = isTarget ? 1 + 0.12f * float(std::sin(time / 70)) : 1 + shown.pulseMs / PULSE_MS * 0.4f;
  const float foot = unit.inTrench ? -4 : soldier ? 20 : 4;
  const Vec ground = at + Vec{0, foot}, scale{size * swell, size * swell / 2};
  if (!isTarget && !isRim)
    layer.draw({.image = soldier ? &soldierRingEdge : &ringEdge, .at = ground, .scale = scale});
  const SpriteImage& rim = isEnemy   ? soldier ? enemySoldierRing : enemyRing
                           : soldier ? allySoldierRing
                                     : allyRing;
  layer.draw({.image = isTarget  ? &targetRing
                       : isRim   ? &rim
                       : soldier ? &soldierRing
                                 : &ring,
              .at = ground,
              .scale = scale,
              .alpha = isTarget ? std::min(1.f, shown.targetMs / 300)
                       : isRim  ? (isUnseen ? 0.4f : 0.85f) * opacity
                                : 1});
}

void UnitRenderer::drawWrecks(SpriteLayer& layer, const engine::Rect& view) {
  for (const Remains& dead : remains)
    if (!dead.type->infantry() && !dead.type->pic.empty() && dead.visible > 0 && inView(dead.at, view))
      drawWreck(layer, dead);
}

void UnitRenderer::drawWreck(SpriteLayer& layer, const Remains& dead) {
  const UnitSprite& sprite = unitSprites.of(*dead.type);
  if (sprite.wreck && !battle.rules().plainUnits) {
    const float scorched = sprite.sheet->frameSize(1).x / (dead.type->vehicle() ? 190.f : 260.f);
    layer.draw({.image = &burntSoil,
                .at = dead.at + Vec{0, 6},
                .scale = {scorched, scorched},
                .alpha = dead.visible * 0.7f,
                .look = &SCORCHED});
    layer.draw({.image = sprite.wreck,
                .frame = sprite.wrecks[std::size_t(dead.facing - 1) / 2],
                .at = dead.at,
                .scale = {sprite.scale, sprite.scale},
                .alpha = dead.visible,
                .look = &BARE});
    return;
  }
  const float sunk = dead.type->ship ? std::min(1.f, dead.deadMs / SINKS_MS) : 0;
  const Vec lies = dead.at + Vec{0, 16 * sunk};
  const float alpha = dead.visible * (1 - 0.7f * sunk);  // a sunken hull is still seen through the water
  layer.draw({.image = sprite.sheet, .frame = dead.frames.body, .at = lies, .alpha = alpha, .look = &BURNT});
  if (dead.frames.turret && dead.keepsTurret)
    layer.draw({.image = sprite.sheet,
                .frame = dead.frames.turret,
                .at = lies + sprite.pivotOf(dead.facing) + Vec{4, 3},
                .rotation = 6,
                .alpha = alpha,
                .look = &BURNT});
}

// The front edge of the trench at this cell hides the legs of the soldiers in it.
std::optional<Edge> UnitRenderer::trenchEdge(core::Cell cell) const {
  const auto isTrench = [this](core::Cell one) { return battle.map().is(one, battle::TRENCH); };
  if (!isTrench(cell)) return {};
  const bool left = isTrench({cell.x, cell.y + 1}), right = isTrench({cell.x + 1, cell.y});
  const Vec middle = toVec(core::centre(cell));
  if (left == right) return Edge{middle + Vec{0, left ? 14.f : 9.f}};  // the trench turns or ends here
  return Edge{middle + Vec{0, 12}, right ? 0.5f : -0.5f};
}

void UnitRenderer::drawUnit(SpriteLayer& layer, const Unit& unit, Vec at, float opacity) {
  const UnitSprite& sprite = unitSprites.of(*unit.type);
  const Animation& shown = animation(unit.id);
  const float depth = at.y + (unit.inTrench ? -20.f : 0.f);
  const float grown = sprite.scale * (1 + shown.pulseMs / PULSE_MS * 0.05f);

  if (unit.type->ship && unit.action == battle::Action::moving) {
    const Vec size = sprite.sheet->frameSize(1);
    const int astern = battle::wrapFacing(unit.hull.facing() + 8);
    layer.draw({.image = &wake,
                .frame = loopFrame(wake, 1500),
                .at = at + onEllipse(astern, size.x / 2 + sprite.wake.offset, size.y / 2),
                .scale = {sprite.wake.scale, sprite.wake.scale / 2},
                .rotation = flashAngle(astern) - 90,
                .alpha = opacity,
                .depth = depth - 1});
  }

  Vec body = at;
  // Vehicles tremble while they drive.
  if (unit.action == battle::Action::moving && unit.type->vehicle() && !unit.type->ship)
    body.y += 0.7f * float(std::sin(time / 23 + unit.id.index));
  // The animation of each unit starts at another time, so that squads don't march in step.
  drawBody(layer, unit, sprite, time + double(unit.id.index) * 137,
           {.at = body,
            .scale = {grown, grown},
            .alpha = opacity,
            .depth = depth,
            .hiddenBelow = unit.inTrench ? trenchEdge(unit.cell) : std::nullopt},
           shown.turret, unitPlaces.sinceEnd() > 0);

  if (unit.layingMs > 0) {
    const SpriteImage& team = unit.type->country == core::AMERICANS ? repairU : repair;
    layer.draw({.image = &team,
                .frame = loopFrame(team, 1000),
                .at = at + Vec{25, 25},
                .alpha = opacity,
                .depth = depth + 25});
  }
  if (shown.flameMs > 0) {
    const UnitPlaces::Muzzle from =
        unitPlaces.muzzle(unit, unit.type->gun.munition == battle::Munition::flame ? 0 : -1);
    const float length = std::min({1.f, shown.flameAge / 500, shown.flameMs / 120});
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
  eachSeen(view, [&](const Unit& unit, Vec at, float opacity) {
    if (!unit.type->pic.empty()) drawUnit(layer, unit, at, opacity);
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
  for (const Remains& dead : remains) {
    const float dry = dead.type->ship ? std::max(0.f, 1 - dead.deadMs / SINKS_MS) : 1;
    if (battle.rules().plainUnits || !dead.type->vehicle() || dead.visible <= 0 || dry <= 0) continue;
    const float size = std::clamp(1.1f - dead.deadMs / 20000, 0.6f, 1.f);  // the fire burns down slowly
    const Vec column = dead.at - Vec{0, 128};
    if (inView(column, view))
      layer.draw({.image = &smoke,
                  .frame = loopFrame(smoke, 3000, dead.id.index * 23),
                  .at = column,
                  .scale = {1.3f, 1.15f},
                  .alpha = dead.visible * dry * std::min(0.9f, dead.deadMs / 2500),
                  .look = &SOOT,
                  .depth = dead.at.y});
    burning(dead.at - Vec{0, 85 * size}, dead.id.index, size,
            dead.visible * dry * std::min(1.f, dead.deadMs / 600), dead.at.y + 1);
  }
  for (const Unit& unit : battle.units()) {
    const float opacity = unitPlaces.opacity(unit.id);
    if (unit.paralysedMs <= 0 || opacity <= 0) continue;
    const Vec at = unitPlaces.of(unit);
    burning(at - Vec{0, 55}, unit.id.index, 0.7f, opacity, at.y + 1);
  }
}

void UnitRenderer::drawBars(SpriteLayer& layer, const engine::Rect& view) {
  for (const Unit& unit : battle.units()) {
    if (unitPlaces.opacity(unit.id) < 0.5f || unit.isInside()) continue;
    const Vec at = unitPlaces.of(unit);
    if (!inView(at, view, 60)) continue;
    const bool soldier = unit.type->infantry();
    if (unit.clockMs() > 0 && (unit.side == Side::own || unit.paralysedMs > 0))
      layer.draw({.image = &clock,
                  .frame = loopFrame(clock, 2000),
                  .at = at + Vec{-44, -22},
                  .scale = {0.42f, 0.42f}});
    const Animation& shown = animation(unit.id);
    const bool isChosen = isSelected(unit.id);
    if ((!isChosen && shown.barMs <= 0) || unit.hp <= 0) continue;
    const float share = std::clamp(unit.hp / std::max(1.f, unit.type->hp), 0.f, 1.f);
    const float high = unit.lying ? 14 : unitSprites.of(*unit.type).barHeight;
    const float size = (soldier ? 0.45f : 0.8f) * (1 + shown.pulseMs / PULSE_MS * 0.3f);
    layer.draw({.image = &bar,
                .frame = std::max(1, int(std::ceil(share * 10))),
                .at = at - Vec{0, high},
                .scale = {size, size},
                .alpha = isChosen ? 1 : std::min(1.f, shown.barMs / 300)});
    if (showsPins)
      layer.draw({.image = unit.side == Side::own ? &pinGreen : &pinRed,
                  .at = at - Vec{52 * size, high - 1},
                  .scale = {0.6f * size, 0.6f * size}});
    if (unit.side == Side::own && unit.damageFactor >= 1.5f)
      layer.draw({.image = unit.damageFactor >= 2 ? &boost2 : &boost15, .at = at + Vec{55, -45}});
  }
}

}
