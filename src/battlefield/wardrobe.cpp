#include "battlefield/wardrobe.h"

#include <algorithm>
#include <cmath>

#include "core/units.h"
#include "store/dictionary.h"
#include "store/unit_sheet.h"

namespace battlefield {

Vec Dress::pivotOf(int facing, bool second) const {
  const float along = second ? secondPivot : pivot;
  return onEllipse(facing, along, along / 2) + Vec{0, second ? secondPivotY : pivotY};
}

void printBody(Canvas& canvas, const battle::Unit& unit, const Dress& dress, double ms, const Print& body,
               int turret, bool rests) {
  Frames frames = framesOf(unit, dress.strips, ms, bool(unit.plane), rests);
  if (frames.turret && turret) frames.turret += turret - unit.turret.facing();
  const int facing = unit.hull.facing();
  const auto print = [&](int frame, Vec from) {
    if (!frame) return;
    Print part = body;
    part.stamp = dress.sheet;
    part.frame = frame;
    part.at = body.at + from * body.scale.x;
    canvas.print(part);
  };
  print(frames.body, {});
  if (facing > 8) print(frames.secondTurret, dress.pivotOf(facing, true));
  print(frames.turret, dress.pivotOf(facing));
  if (facing <= 8) print(frames.secondTurret, dress.pivotOf(facing, true));
}

void printShadow(Canvas& canvas, const battle::Unit& unit, const Dress& dress, double ms, Vec at,
                 float visible, bool rests) {
  static const engine::Look SHADE{.saturation = 0, .exposure = -10};
  if (unit.type->pic.empty() || unit.type->ship || unit.inTrench) return;
  const int frame = framesOf(unit, dress.strips, ms, false, rests).body;
  if (unit.type->infantry()) {
    constexpr float FEET = 17;  // below the middle of their pictures
    canvas.print({.stamp = dress.sheet,
                  .frame = frame,
                  .at = at + Vec{0, FEET},
                  .scale = {dress.scale * 0.8f, dress.scale * 0.85f},
                  .rotation = unit.lying ? 0.f : 72.f,
                  .alpha = visible * 0.38f,
                  .anchor = {0.5f, 0.5f + FEET / dress.sheet->frameSize(frame).y},
                  .look = &SHADE});
    return;
  }
  for (float far : {7.f, 14.f})
    canvas.print({.stamp = dress.sheet,
                  .frame = frame,
                  .at = at + Vec{far, -far / 7},
                  .scale = {dress.scale, dress.scale * 0.92f},
                  .alpha = visible * 0.24f,
                  .look = &SHADE});
}

Wardrobe::Wardrobe(const store::Dictionary& dictionary, Stamps& stamps)
    : dictionary(dictionary), stamps(stamps), dresses(std::size_t(dictionary.units.size()) + 1) {}

const Dress& Wardrobe::of(const battle::UnitType& type) {
  auto& dress = dresses[std::size_t(type.id)];
  if (dress) return *dress;
  const store::dict::Unit& row = dictionary.units[type.id];
  const Stamp& sheet = stamps.sheet(row.pic.empty() ? "" : store::unitSheet(row.pic));
  dress = std::make_unique<Dress>(Dress{.sheet = &sheet, .strips = Strips(*sheet.sheet)});
  dress->pivot = row.tower_position;
  dress->pivotY = row.tower_offset_y;
  for (const auto& point : row.machine_gun_rotation_positions) dress->muzzles.push_back({point.x, point.y});
  for (const auto& point : row.machine_gun_rotation_positions_upper)
    dress->upperMuzzles.push_back({point.x, point.y});
  for (int angle : row.machine_gun_rotation_angles) dress->angles.push_back(float(angle));
  if (type.secondTurret && dress->angles.size() >= 2)
    dress->secondPivot = dress->angles[0], dress->secondPivotY = dress->angles[1];
  dress->flash = row.gun_animation_type == 2 ? 2 : 1;
  dress->height = type.infantry() ? 26
                  : type.mount == battle::UnitType::Mount::turret
                      ? std::min(70.f, sheet.frameSize(1).y * 0.32f + 16)
                      : std::min(60.f, sheet.frameSize(1).y * 0.36f);
  if ((type.vehicle() || type.artillery()) && !type.ship && !row.pic.empty()) {
    dress->wreck = &stamps.sheet("vehicles/wrecked/" + row.pic);
    for (std::size_t i = 0; i < dress->wrecks.size(); ++i)
      dress->wrecks[i] = dress->wreck->sheet->find(row.pic + "-" + std::to_string(i + 1));
  }
  if (type.id == core::unit::AA_GUN_37MM) dress->scale = 0.8f;
  dress->room = type.infantry() ? 10 : 38;  // a gun's crew kneels around it
  for (const core::MapPoint corner : type.outline[0])
    if (!type.infantry()) dress->room = std::max(dress->room, 1.2f * std::hypot(corner.x, corner.y));
  // From the side a hull is longest, and a locomotive is in each of its four pictures. Guns are wider with their crews.
  const auto& frames = sheet.sheet->frames;
  float longest = 0;
  for (const std::size_t side : {0, 14})
    if (side < frames.size()) longest = std::max(longest, frames[side].stored.width);
  dress->ring = std::clamp(longest * 0.0112f, type.artillery() ? 1.f : 0.5f, 2.2f);
  return *dress;
}

}
