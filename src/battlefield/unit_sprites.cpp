#include "battlefield/unit_sprites.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "store/dictionary.h"
#include "store/unit_sheet.h"

namespace battlefield {

Vec UnitSprite::pivotOf(int facing, bool second) const {
  const float along = second ? secondPivot : pivot;
  return onEllipse(facing, along, along / 2) + Vec{0, second ? secondPivotY : pivotY};
}

void drawBody(SpriteLayer& layer, const battle::Unit& unit, const UnitSprite& sprite, double ms,
              const SpriteInstance& body, int turret, bool rests) {
  Frames frames = framesOf(unit, sprite.strips, ms, bool(unit.plane), rests, turret);
  if (frames.turret && turret) frames.turret += turret - unit.turret.facing();
  const int facing = unit.hull.facing();
  SpriteInstance part = body;
  part.image = sprite.sheet;
  const auto draw = [&](int frame, Vec from) {
    if (!frame) return;
    part.frame = frame;
    part.at = body.at + from * body.scale.x;
    layer.draw(part);
  };
  draw(frames.body, {});
  part.depth += ABOVE_HULL;
  if (facing > 8) draw(frames.secondTurret, sprite.pivotOf(facing, true));
  draw(frames.turret, sprite.pivotOf(facing));
  if (facing <= 8) draw(frames.secondTurret, sprite.pivotOf(facing, true));
}

void drawShadow(SpriteLayer& layer, const battle::Unit& unit, const UnitSprite& sprite, double ms, Vec at,
                float visible, bool rests, int barrel) {
  static const engine::Look SHADE{.saturation = 0, .exposure = -10};
  if (unit.type->pic.empty() || unit.type->ship || unit.inTrench) return;
  const int frame = framesOf(unit, sprite.strips, ms, false, rests, barrel).body;
  if (unit.type->infantry() && !unit.lying) {
    constexpr float FEET = 17;  // distance of the feet from the middle of a soldier's picture
    layer.draw({.image = sprite.sheet,
                .frame = frame,
                .at = at + Vec{0, FEET},
                .scale = {sprite.scale * 0.8f, sprite.scale * 0.85f},
                .rotation = 72,
                .alpha = visible * 0.38f,
                .anchor = {0.5f, 0.5f + FEET / sprite.sheet->frameSize(frame).y},
                .look = &SHADE});
    return;
  }
  const float length = unit.lying ? 3 : 7;
  for (float far : {length, 2 * length})
    layer.draw({.image = sprite.sheet,
                .frame = frame,
                .at = at + Vec{far, -far / 7},
                .scale = {sprite.scale, sprite.scale * 0.92f},
                .alpha = visible * 0.24f,
                .look = &SHADE});
}

UnitSprites::UnitSprites(const store::Dictionary& dictionary, SpriteImages& images)
    : dictionary(dictionary), images(images), sprites(std::size_t(dictionary.units.size()) + 1) {}

const UnitSprite& UnitSprites::of(const battle::UnitType& type) {
  auto& sprite = sprites[std::size_t(type.id)];
  if (sprite) return *sprite;
  const store::dict::Unit& row = dictionary.units[type.id];
  const SpriteImage& sheet = images.sheet(row.pic.empty() ? "" : store::unitSheet(row.pic));
  sprite = std::make_unique<UnitSprite>(UnitSprite{.sheet = &sheet, .strips = Strips(*sheet.sheet)});
  sprite->pivot = row.tower_position;
  sprite->pivotY = row.tower_offset_y;
  for (const auto& point : row.machine_gun_rotation_positions) sprite->muzzles.push_back({point.x, point.y});
  for (const auto& point : row.machine_gun_rotation_positions_upper)
    sprite->upperMuzzles.push_back({point.x, point.y});
  for (int angle : row.machine_gun_rotation_angles) sprite->angles.push_back(float(angle));
  if (type.secondTurret && sprite->angles.size() >= 2) {
    sprite->secondPivot = sprite->angles[0];
    sprite->secondPivotY = sprite->angles[1];
  }
  sprite->flash = row.gun_animation_type == 2 ? 2 : 1;
  const float high = sheet.frameSize(1).y;
  sprite->barHeight = type.infantry()                                 ? 36
                      : type.mount == battle::UnitType::Mount::turret ? std::min(70.f, high * 0.32f + 16) + 14
                                                                      : std::min(60.f, high * 0.36f) + 14;
  if (const std::string wreck = "vehicles/wrecked/" + row.pic; images.has(wreck)) {
    sprite->wreck = &images.sheet(wreck);
    for (std::size_t i = 0; i < sprite->wrecks.size(); ++i)
      sprite->wrecks[i] = sprite->wreck->sheet->find(row.pic + "-" + std::to_string(i + 1));
  }
  sprite->scale = row.scale;
  sprite->wake = row.wake;
  sprite->flightScale = row.flight_scale;
  sprite->sound = row.sound;
  sprite->roomRadius = type.infantry() ? 10 : 38;  // radius; 38 covers a gun and its kneeling crew
  for (const core::MapPoint corner : type.outline[0])
    if (!type.infantry())
      sprite->roomRadius = std::max(sprite->roomRadius, 1.2f * std::hypot(corner.x, corner.y));
  const auto& frames = sheet.sheet->frames;
  for (const engine::Frame& frame : frames | std::views::take(16))  // the body from all sides
    sprite->size = {std::max(sprite->size.x, frame.stored.width),
                    std::max(sprite->size.y, frame.stored.height)};
  // The longer the unit, the larger the ring under it. `frames[14]` shows a vehicle from the side. Railway wagons
  // have only four frames, so the first one is measured. A gun's ring has room for the crew.
  float longest = 0;
  for (const std::size_t side : {0, 14})
    if (side < frames.size()) longest = std::max(longest, frames[side].stored.width);
  sprite->ringScale = std::clamp(longest * 0.0112f, type.artillery() ? 1.f : 0.5f, 2.2f);
  return *sprite;
}

}
