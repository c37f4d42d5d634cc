#include "battlefield/plane_renderer.h"

#include <algorithm>
#include <cmath>

#include "battle/setup.h"

namespace battlefield {

namespace {
const engine::Look BLACK{.saturation = 0, .exposure = -10};
}

// Diving planes are farther from the camera and look smaller.
float scaleOf(const battle::Plane& plane, const UnitSprite& sprite) {
  if (plane.scout || plane.fighter) return 0.75f;
  constexpr float IN_FORMATION = 0.8f;
  const store::dict::FlightScale& scale = sprite.flightScale;
  return IN_FORMATION *
         (scale.low + (scale.high - scale.low) * std::clamp((plane.height - 100) / 100, 0.f, 1.f));
}

// The planes of a raid enter and leave the battle in sight, at the map's edges. There they fade in and out.
static float opacityOf(const battle::Plane& plane) {
  constexpr float FADE_MS = 400;
  const float since = plane.next > 1 ? FADE_MS : plane.flownMs;
  const float left = plane.next < plane.legs.size() ? FADE_MS : plane.legMs - plane.flownMs;
  return plane.legs.empty() ? 1 : std::clamp(std::min(since, left) / FADE_MS, 0.f, 1.f);
}

PlaneRenderer::PlaneRenderer(const battle::Battle& battle, const UnitPlaces& unitPlaces,
                             UnitSprites& unitSprites, SpriteImages& images)
    : battle(battle),
      unitPlaces(unitPlaces),
      unitSprites(unitSprites),
      images(images),
      tank(images.picture("vehicles/tank-des")),
      pinGreen(images.picture("gui/battle/pin-green")),
      pinRed(images.picture("gui/battle/pin-red")) {}

void PlaneRenderer::draw(SpriteLayer& layer) const {
  // Sprite sheets of paratroopers, by country. They are large, so a country's sheet is only loaded when one of
  // its soldiers jumps.
  constexpr const char* MEN[] = {"vehicles/paratrooper-r", "vehicles/paratrooper-n",
                                 "vehicles/paratrooper-u"};
  const auto& planes = battle.air().planes();
  for (const battle::Plane& plane : planes) {
    if (plane.waitMs > 0) continue;
    const UnitSprite& sprite = unitSprites.of(*plane.type);
    const float size = scaleOf(plane, sprite) * 0.9f;
    layer.draw({.image = sprite.sheet,
                .frame = 18 * (plane.heading - 1) + 7,  // the outline of a plane in level flight
                .at = unitPlaces.shadowOf(plane) +
                      Vec{0.8f, -0.2f} * plane.height,  // the sun stands on the left, as in drawShadow()
                .scale = {size, size},
                .alpha = 0.15f * opacityOf(plane),  // faint, because the shadows of several planes overlap
                .look = &BLACK});
  }

  for (const battle::Parachute& one : battle.air().parachutes()) {
    const battle::UnitType* type = battle.setup().catalogue->unit(one.kind);
    const bool isTank = type && !type->infantry();
    const int country = type ? std::clamp(type->country, 1, 3) : 1;
    const float fallenMs = std::min(one.fallenMs + unitPlaces.sinceEnd(), battle::Parachute::FALL_MS);
    const float part = fallenMs / battle::Parachute::FALL_MS;
    // The pictures end their fall in the size and at the place of the unit that will stand there.
    const float size = std::min(1.f, 0.1f + fallenMs / 700) * (isTank ? 0.6f : 0.8f);
    const Vec from = toVec(one.from) - Vec{0, 250}, to = toVec(one.to) + Vec{0, isTank ? 46.f : 48.f};
    layer.draw({.image = isTank ? &tank : &images.sheet(MEN[country - 1]),
                .frame = 1 + int(fallenMs / 2000 * 26) % 26,
                .at = from + (to - from) * part,
                .scale = {size, size},
                .rotation = isTank ? 2 * std::sin(fallenMs / 540) : 0,
                .anchor = {0.5f, 1}});
  }

  for (const battle::Plane& plane : planes) {
    if (plane.waitMs > 0) continue;
    // The bank angle depends on the cube of `sway`, so that the plane stays level for longer.
    const double sway = std::sin(time / 1700 + plane.id.index * 2.1);
    const int bank = std::clamp(3 + int(std::lround(sway * sway * sway * 2.6)), 1, 6);
    const UnitSprite& sprite = unitSprites.of(*plane.type);
    const float size = scaleOf(plane, sprite);
    layer.draw({.image = sprite.sheet,
                .frame = 18 * (plane.heading - 1) + 3 * (bank - 1) + 1 + int(time / 50) % 3,
                .at = unitPlaces.of(plane),
                .scale = {size, size},
                .alpha = opacityOf(plane)});
    if (showsPins)
      layer.draw({.image = plane.side == battle::Side::own ? &pinGreen : &pinRed,
                  .at = unitPlaces.of(plane) - Vec{0, 55 * size},
                  .scale = {0.6f, 0.6f}});
  }
}

}
