#include "battlefield/effects.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battlefield/plane_renderer.h"
#include "battlefield/shot_sounds.h"

namespace battlefield {

using battle::Munition, battle::Side, battle::Unit;
namespace is = battle::event;

namespace {
constexpr float DEGREE = std::numbers::pi_v<float> / 180;
// Least time between two starts of the same sound. Several at once would be too loud.
constexpr double SAME_SOUND_MS = 90;
constexpr float TRAIL_MS = 55;                // between two puffs of smoke behind a rocket
constexpr float NUMBER_MS = 1000, RISE = 50;  // how long a damage number is shown, and how far it rises
constexpr float HEARD = 500;                  // sounds are heard this far beyond the screen's edge

float angleOf(Vec way) { return std::atan2(way.y, way.x) / DEGREE; }

bool leavesSmoke(Munition munition) {
  return munition == Munition::grenade || munition == Munition::heavyRocket ||
         munition == Munition::salvoRocket;
}
}

Effects::Effects(const battle::Battle& battle, const UnitPlaces& unitPlaces, UnitSprites& unitSprites,
                 SpriteImages& images, kit::Sounds& sounds)
    : battle(battle),
      unitPlaces(unitPlaces),
      unitSprites(unitSprites),
      sounds(sounds),
      dice(battle.setup().seed),
      gunFlash(images.sheet("particles/shot1")),
      smallFlash(images.sheet("particles/shot2")),
      blast(images.sheet("particles/exp2")),
      wreckBlast(images.sheet("particles/exp7")),
      planeBlast(images.sheet("particles/expl4")),
      burnBlast(images.sheet("particles/expl5")),
      sparks(images.sheet("particles/metal")),
      dust(images.sheet("particles/pulemet")),
      cloud(images.sheet("particles/shot-cloud")),
      salvo(images.sheet("particles/bm13-expl")),
      greySmoke(images.picture("particles/shot-smoke")),
      fierySmoke(images.picture("particles/shot-fire")),
      streak(images.picture("particles/bullet")),
      grenade(images.picture("particles/faust")),
      ball(images.picture("bullet")),
      rocket(images.picture("bm13rocket")),
      bomb(images.picture("bomb")) {
  for (char digit = '0'; digit <= '9'; ++digit) digits.push_back(&images.text(std::string(1, digit)));
}

bool Effects::seen(Vec at) const {
  return !battle.rules().fog || battle.vision().sees(Side::own, core::cellAt(toMapPoint(at)));
}

void Effects::play(std::string_view sound, Vec at) {
  if (sound.empty() || at.x < view.left - HEARD || at.x > view.right() + HEARD || at.y < view.top - HEARD ||
      at.y > view.bottom() + HEARD)
    return;
  auto last = lastPlayed.find(sound);
  if (last == lastPlayed.end()) last = lastPlayed.emplace(std::string(sound), -1e9).first;
  if (time - last->second < SAME_SOUND_MS) return;
  last->second = time;
  // The sound of each shot and explosion exists in three pitches.
  constexpr std::string_view RECORDINGS[] = {"", "-b", "-c"};
  sounds.play(std::string(sound).append(RECORDINGS[dice.whole(0, 2)]));
}

// --- parts of the effects

Effects::Puff& Effects::puff(const SpriteImage& image, Vec at, float lasts, float size) {
  return puffs.emplace_back(Puff{
      .image = &image, .count = image.frames(), .lasts = lasts, .at = at, .scale = size, .scaleTo = size});
}

void Effects::explode(const SpriteImage& image, Vec at, float lasts, float depth, float size) {
  puff(image, at, lasts, size).depth = depth;
}

void Effects::smoke(const SpriteImage& image, Vec at, float lasts, float depth, float size) {
  Puff& drift = puff(image, at, lasts, 0.2f * size);
  drift.scaleTo = 2 * size;
  drift.rotation = random(-30, 30), drift.rotationTo = random(-180, 180);
  drift.alpha = 0.8f, drift.alphaTo = 0;
  drift.travel = {random(-6, 6), random(-26, -12)};
  drift.depth = depth;
}

// The flame begins at the muzzle. In the pictures, that is a little to the left of the middle.
Effects::Puff& Effects::flame(const SpriteImage& image, const UnitPlaces::Muzzle& muzzle, float lasts,
                              float size) {
  constexpr Vec MIDDLE{7, 1.5f};
  const float turn = muzzle.angle * DEGREE, ahead = std::cos(turn), aside = std::sin(turn);
  const Vec turned{MIDDLE.x * ahead - MIDDLE.y * aside, MIDDLE.x * aside + MIDDLE.y * ahead};
  Puff& flame = puff(image, muzzle.at + turned * size, lasts, size);
  flame.rotation = flame.rotationTo = muzzle.angle;
  return flame;
}

void Effects::flash(const UnitPlaces::Muzzle& muzzle, bool small, float depth, float size) {
  Puff& light = small ? flame(smallFlash, muzzle, 160, 0.75f) : flame(gunFlash, muzzle, 400, 1.1f * size);
  if (small) {
    light.first = 5;
    light.count = 3;
  }
  light.depth = depth;
}

// A streak from the muzzle to the target shows who fires at whom.
void Effects::tracer(Vec from, Vec to, bool heavy) {
  const Vec way = to - from;
  const float length = std::hypot(way.x, way.y);
  if (length < 40) return;
  const Vec head = way * (14 / length);
  Puff& light = puff(streak, from + head, length / (heavy ? 3.2f : 2.4f), heavy ? 1.5f : 0.8f);
  light.rotation = light.rotationTo = angleOf(way) + 90;
  light.alpha = 0.95f, light.alphaTo = 0.8f;
  light.travel = way - head * 2;
  light.upper = true;
}

// The bomb falls from the attacking plane that is nearest to the target, or from above if no plane is near.
void Effects::dropBomb(Vec to, float flightMs) {
  constexpr float NEAR = 260;
  Vec from = to - Vec{0, 100};
  float least = NEAR;
  for (const battle::Plane& plane : battle.air().planes()) {
    const Vec away = toVec(plane.at) - to;
    if (const float far = std::hypot(away.x, away.y * 2); far < least && plane.attacking()) {
      least = far;
      from = unitPlaces.of(plane);
    }
  }
  shells.push_back({Munition::bomb, from, to, flightMs});
}

// Soldiers in a house aren't visible. Their shots start at a window that faces the target.
UnitPlaces::Muzzle Effects::window(const is::Shot& shot) {
  const auto& house = battle.map().building(shot.building);
  const int side = battle::sideToward(core::cellAt(shot.from), core::cellAt(shot.to));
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

// --- events

void Effects::hear(const battle::Event& event, const engine::Rect& seenNow) {
  view = seenNow;
  std::visit([this](const auto& one) { on(one); }, event);
}

void Effects::on(const is::Shot& shot) {
  if (const battle::Plane* plane = battle.air().find(shot.byPlane)) return strafe(*plane, toVec(shot.to));
  const battle::Plane* target = battle.air().find(shot.atPlane);
  const Vec to = target ? unitPlaces.of(*target) : unitPlaces.at(shot.to);
  if (shot.munition == Munition::bomb) return dropBomb(to, shot.flightMs);

  const Unit* unit = battle.units().find(shot.by);
  const bool small = shot.munition == Munition::bullets || shot.munition == Munition::aimedBullet;
  UnitPlaces::Muzzle from{toVec(shot.from)};
  bool visible = true;
  if (shot.building) {
    from = window(shot);  // visible in the fog, too: nothing else shows who fires
  } else if (unit) {
    from = unitPlaces.muzzle(*unit, small ? -1 : shot.barrel, bool(target));
    visible = unitPlaces.shows(*unit);
  }
  const unsigned any = unsigned(dice.next() >> 40);
  const std::string_view own = unit ? unitSprites.of(*unit->type).sound : std::string_view();
  play(shotSound(shot.munition, unit ? unit->type : nullptr, own, bool(shot.building), any), from.at);

  // A tank's machine gun is in the front of its hull. The turret can hide its flash.
  const bool isBelowTurret = small && unit && unit->type->mount == battle::UnitType::Mount::turret;
  const float depth =
      !unit || shot.building ? from.at.y + 72 : unitPlaces.of(*unit).y + (isBelowTurret ? ABOVE_HULL / 2 : 2);
  if (shot.flightMs > 0) {
    shells.push_back({shot.munition, from.at, to, shot.flightMs});
    if (!visible || shot.munition == Munition::charge) return;
    if (shot.munition == Munition::salvoRocket) return explode(salvo, from.at, 2500, depth);
    return flash(from, shot.munition != Munition::barrageShell, depth);
  }
  if (!visible) return;
  if (shot.munition == Munition::flame) return;  // UnitRenderer draws the flame
  const float heavy = unit && unitSprites.of(*unit->type).flash == 2 ? 1.5f : 1;
  flash(from, small, depth, heavy);
  if (!small) smoke(greySmoke, from.at, 1400, depth + 1, 0.8f * heavy);
  tracer(from.at, to - Vec{0, small ? 8.f : 14.f}, !small);
}

void Effects::strafe(const battle::Plane& plane, Vec to) {
  constexpr float AHEAD = 58,
                  ASIDE = 60;  // the guns in the wings, seen from the middle of the plane's picture
  constexpr float ANGLES[] = {30, 150, 210, 330}, LASTS = 300;
  const int facing = 4 * plane.heading - 3;
  const float scale = scaleOf(plane, unitSprites.of(*plane.type));
  const Vec at = unitPlaces.of(plane), ahead = onEllipse(facing, AHEAD, AHEAD / 2);
  for (const int side : {-4, 4}) {
    const Vec gun = at + (ahead + onEllipse(facing + side, ASIDE, ASIDE / 2)) * scale;
    Puff& light = flame(smallFlash, {gun, ANGLES[plane.heading - 1]}, LASTS, 1);
    light.travel = UnitPlaces::flightOf(plane, LASTS);
    light.upper = true;
    tracer(gun, to, true);
  }
  play("shot-pulemet-2", at);
}

void Effects::on(const is::Burst& burst) {
  const Vec at = unitPlaces.at(burst.at);
  const bool isMine = burst.munition == Munition::mine;
  const float size = isMine ? 2.2f : burst.radius >= 100 || burst.munition == Munition::bomb ? 1.4f : 1;
  // The explosion is drawn in front of the building that was hit, also if the shell has hit its back.
  const Vec front =
      burst.building ? toVec(core::centre(battle.map().building(burst.building).level->corner)) : at;
  explode(blast, at - Vec{0, 40 * size}, 1000, front.y + 22, size);
  play(dice.whole(0, 1) ? "boom1" : "boom2", at);
  if (shaken && burst.radius >= 100) shaken(at, isMine ? 8.f : 4.f);
}

void Effects::on(const is::UnitHit& hit) {
  const Unit* unit = battle.units().find(hit.unit);
  if (!unit || unit->isInside() || !unitPlaces.shows(*unit)) return;
  const auto same = [&](const Number& number) {
    return number.of == hit.unit && number.damage == 0 && number.age < 700;
  };
  if (hit.damage == 0 && std::any_of(numbers.begin(), numbers.end(), same)) return;
  for (Number& number : numbers)
    if (number.of == hit.unit && number.age < 500 && number.damage > 0) {
      number.damage += hit.damage;
      return;
    }
  if (const auto at = placeForNumber(
          unitPlaces.of(*unit) - Vec{random(-8, 8), unitSprites.of(*unit->type).barHeight + 15}, hit.damage))
    numbers.push_back({*at, hit.damage, 0, hit.unit});
}

// If three numbers are already near `at`, the new one replaces the smallest of them or isn't shown.
std::optional<Vec> Effects::placeForNumber(Vec at, float damage) {
  constexpr float CROWD = 60, WIDE = 74, HIGH = 24;
  const auto now = [](const Number& number) { return number.at - Vec{0, RISE * number.age / NUMBER_MS}; };
  std::vector<Number>::iterator least = numbers.end();
  int near = 0;
  for (auto number = numbers.begin(); number != numbers.end(); ++number) {
    const Vec away = now(*number) - at;
    if (std::hypot(away.x, away.y) > CROWD) continue;
    ++near;
    if (least == numbers.end() || number->damage < least->damage) least = number;
  }
  if (near >= 3) {
    if (least->damage >= damage) return {};
    numbers.erase(least);
  }
  for (const Vec aside :
       {Vec{}, Vec{0, HIGH}, Vec{0, -HIGH}, Vec{WIDE, 0}, Vec{-WIDE, 0}, Vec{WIDE, HIGH}, Vec{-WIDE, HIGH}}) {
    const auto covers = [&](const Number& number) {
      const Vec away = now(number) - at - aside;
      return std::abs(away.x) < WIDE && std::abs(away.y) < HIGH;
    };
    if (std::none_of(numbers.begin(), numbers.end(), covers)) return at + aside;
  }
  return {};
}

void Effects::on(const is::Sparks& hit) {
  const Unit* unit = battle.units().find(hit.on);
  if (!unit) return;
  Vec at = unitPlaces.of(*unit) + Vec{random(-10, 10), random(-22, -2)};
  if (unit->building) {
    const auto& base = battle.map().building(unit->building).level->base;
    if (!base.empty()) at = toVec(core::centre(dice.pick(base))) - Vec{0, 40};
  }
  if (!seen(at)) return;
  Puff& light = hit.house ? puff(dust, at, 350, 0.5f) : puff(sparks, at, 200, random(0.25f, 0.5f));
  if (!hit.house) light.rotation = light.rotationTo = random(0, 360);
  light.upper = true;
}

void Effects::on(const is::UnitDied& death) {
  const Unit* unit = battle.units().find(death.unit);
  if (!unit) return;
  const Vec at = unitPlaces.of(*unit);
  const bool isVisible = seen(at) || unitPlaces.opacity(unit->id) > 0;  // as UnitRenderer shows the wreck
  if (unit->type->burnsUp()) {
    if (isVisible) explode(burnBlast, at - Vec{0, 40}, 1000, at.y + 10);
    return play("grenade", at);
  }
  if ((!unit->type->vehicle() && !unit->type->artillery()) || battle.rules().plainUnits) return;
  if (isVisible) explode(wreckBlast, at - Vec{0, 40}, 1500, at.y + 60, unit->type->vehicle() ? 0.8f : 0.6f);
  play("expl-2", at);
  if (shaken) shaken(at, 5);
}

void Effects::on(const is::BuildingStageChanged& change) {
  const auto& house = battle.map().building(change.building);
  const Vec at{house.level->at.x, house.level->at.y - 48};
  for (int i = 0; i < 4; ++i)
    smoke(greySmoke, at + Vec{random(-50, 50), random(-60, 0)}, 1600, at.y + 60, 1.6f);
  if (change.stage < house.type->stages) return;
  // The explosion of the house is drawn in front of the explosion of the shell.
  explode(wreckBlast, at - Vec{0, 50}, 1500, at.y + 160, 1.5f);
  play("expl-2", at);
  if (shaken) shaken(at, 6);
}

void Effects::on(const is::PlaneComing& coming) {
  const auto isEnemy = [](const battle::Plane& plane) { return plane.side == Side::enemy; };
  const auto& planes = battle.air().planes();
  // No alarm if an earlier enemy plane is still in the battle.
  const auto first = std::ranges::find_if(planes, isEnemy);
  if (first == planes.end() || first->id != coming.plane) return;
  sounds.play("air-alarm");
  if (alarmed) alarmed();
}

void Effects::on(const is::PlaneHit& hit) {
  const battle::Plane* plane = battle.air().find(hit.plane);
  if (plane) puff(cloud, unitPlaces.of(*plane) + Vec{random(-100, 100), random(-100, 100)}, 700).upper = true;
}

void Effects::on(const is::PlaneGone& gone) {
  if (!gone.shotDown) return;
  const Vec at = unitPlaces.lastOf(gone.plane).value_or(toVec(gone.at) - Vec{0, 250});
  puff(planeBlast, at, 1000, 2.8f).upper = true;
  play("boom2", at);
}

void Effects::steam() {
  constexpr Vec CHIMNEY[] = {{88, -6}, {-86, -6}, {-86, -92}, {88, -92}};
  for (const Unit& unit : battle.units()) {
    if (!unit.type->locomotive || unit.action != battle::Action::moving || !unitPlaces.shows(unit)) continue;
    const Vec at = unitPlaces.of(unit);
    smoke(greySmoke, at + CHIMNEY[unit.pictureFacing() - 1], 4000, at.y + 60);
    puffs.back().travel = {random(-10, 10), -100};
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
  std::erase_if(numbers, [&](Number& number) { return (number.age += passed) >= NUMBER_MS; });
  for (Shell& shell : shells) {
    shell.age += passed;
    if (!leavesSmoke(shell.munition) || shell.age >= shell.lasts) continue;
    for (shell.trailMs += passed; shell.trailMs >= TRAIL_MS; shell.trailMs -= TRAIL_MS)
      smoke(shell.munition == Munition::salvoRocket ? greySmoke : fierySmoke,
            place(shell, shell.age - shell.trailMs), 1500, shell.to.y, 0.8f);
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

void Effects::draw(SpriteLayer& layer, bool upper) const {
  for (const Puff& puff : puffs) {
    if (puff.upper != upper) continue;
    const float part = puff.age / puff.lasts;
    const float scale = puff.scale + (puff.scaleTo - puff.scale) * part;
    layer.draw({.image = puff.image,
                .frame = puff.first + std::min(puff.count - 1, int(part * float(puff.count))),
                .at = puff.at + puff.travel * part,
                .scale = {scale, scale},
                .rotation = puff.rotation + (puff.rotationTo - puff.rotation) * part,
                .alpha = puff.alpha + (puff.alphaTo - puff.alpha) * part,
                .depth = puff.depth});
  }
}
void Effects::drawSorted(SpriteLayer& layer) const { draw(layer, false); }

void Effects::drawUpper(SpriteLayer& layer) const {
  for (const Shell& shell : shells) {
    const Vec at = place(shell, shell.age), next = place(shell, shell.age + 16);
    const float turn = angleOf(next - at);
    SpriteInstance draw{.image = &ball, .at = at};
    switch (shell.munition) {
      case Munition::aimedBullet:
        draw.image = &streak;
        draw.rotation = turn + 90;
        break;
      case Munition::grenade:
        draw.image = &grenade;
        draw.rotation = turn - 90;
        break;
      case Munition::heavyRocket:
        continue;  // only its smoke is visible
      case Munition::salvoRocket:
        draw.image = &rocket;
        draw.rotation = turn + 180;
        break;
      case Munition::bomb:
        draw.image = &bomb;
        draw.scale = {0.35f, 0.35f};
        break;
      case Munition::charge:
        draw.scale = {0.5f, 0.5f};
        break;
      default:
        break;
    }
    layer.draw(draw);
  }
  draw(layer, true);
}

void Effects::drawNumbers(SpriteLayer& layer) const {
  for (const Effects::Number& number : numbers) {
    const std::string text = std::to_string(number.damage > 0 ? std::max(int(number.damage), 1) : 0);
    const float part = number.age / NUMBER_MS, size = number.damage >= 100 ? 0.85f
                                                      : number.damage > 0  ? 0.62f
                                                                           : 0.5f;
    const auto stampOf = [this](char digit) { return digits[std::size_t(digit - '0')]; };
    float width = 0;
    for (const char digit : text) width += stampOf(digit)->size.x * size;
    Vec at = number.at - Vec{width / 2, RISE * part};
    for (const char digit : text) {
      const SpriteImage* image = stampOf(digit);
      layer.draw(
          {.image = image, .at = at, .scale = {size, size}, .alpha = 1 - part * part, .anchor = {0, 0.8f}});
      at.x += image->size.x * size;
    }
  }
}

}
