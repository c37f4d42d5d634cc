/*
 * Supplies the shapes of units and buildings: muzzles, turret angles and outlines. Geometry reads
 * the measured values from JSON files and hands them out by table and picture. completeShape later
 * fills the lists that neither a picture nor a cell has given, by turning a simple box through the
 * facings with at().
 */
#include <cmath>
#include <numbers>

#include "engine/files.h"
#include "geometry.h"

namespace content {

using core::Role;
using nlohmann::json;
using store::dict::Point;
using store::dict::Points;

Geometry::Geometry(const std::filesystem::path& root, const std::filesystem::path& folder,
                   Problems& problems) {
  const auto read = [&](const char* name) {
    const auto file = folder / name;
    // A file that doesn't exist counts as empty and isn't a mistake. One that can't be read or
    // parsed is reported and then counts as empty, too.
    if (!std::filesystem::exists(root / file)) return json::object();
    json content = json::parse(engine::readFile(root / file).value_or(""), nullptr, false);
    if (!content.is_object()) {
      problems.add(file, 0, {}, "isn't a JSON object");
      return json::object();
    }
    return content;
  };
  byTable = {{"units", read("unit_geometry.json")},
             {"buildings_ingame", read("buildings_ingame_geometry.json")},
             {"missions", read("briefing_animations.json")}};
}

// The pointer leads into byTable and is valid only as long as this Geometry.
const json* Geometry::find(std::string_view table, const std::string& pic) const {
  const auto pictures = byTable.find(table);
  if (pictures == byTable.end()) return nullptr;
  const auto found = pictures->second.find(pic);
  return found == pictures->second.end() ? nullptr : &*found;
}

std::vector<std::string> Geometry::buildings() const {
  std::vector<std::string> pictures;
  for (const auto& [pic, values] : byTable.at("buildings_ingame").items()) pictures.push_back(pic);
  return pictures;
}

namespace {

// Returns scene coordinates. `facing`: 1 to 16, in steps of 22.5 degrees on the map.
Point at(int facing, double forward, double right, double up) {
  // Facing 1 is heading 0 and facing 5 is 90 degrees, where a point 10 forward lands at x = 0, y =
  // 10 on the map. The height is subtracted after the projection, because y grows downwards in the
  // scene.
  const double heading = (facing - 1) * std::numbers::pi / 8;
  const double x = forward * std::cos(heading) - right * std::sin(heading),
               y = forward * std::sin(heading) + right * std::cos(heading);
  const core::ScenePoint scene = core::toScene({float(x), float(y)});
  return {std::round(scene.x), std::round(scene.y - float(up))};
}

}

bool aimsInEightSteps(const store::dict::Unit& unit) {
  return unit.is(Role::mortar) || (unit.family() == core::Family::infantry && unit.munition == "grenade");
}

void completeShape(store::dict::Unit& unit) {
  const bool isSoldier = unit.family() == core::Family::infantry;
  // These are half sizes, because the outline runs from -length to length. A common vehicle is 52
  // long and 26 * 0.55 * 2 = 28.6 wide.
  const double length = isSoldier ? 8 : unit.family() == core::Family::train ? 45 : 26, width = length * 0.55;

  if (unit.machine_gun_rotation_positions.empty() && unit.family() != core::Family::decoration) {
    if (isSoldier) {
      // Gives 16 entries: 0 to 7 are the standing muzzles, 8 to 15 the lying ones. Soldiers have
      // eight directions, so only the odd facings 1 to 15 are used.
      for (const double up : {22.0, 6.0})  // standing, then lying
        for (int direction = 0; direction < 8; ++direction)
          unit.machine_gun_rotation_positions.push_back(at(direction * 2 + 1, 12, 0, up));
    } else {
      for (int facing = 1; facing <= 16; ++facing)
        unit.machine_gun_rotation_positions.push_back(at(facing, length + 6, 0, 16));
    }
  }
  if (unit.machine_gun_rotation_positions_upper.empty() && unit.is(Role::antiAir))
    for (int facing = 1; facing <= 16; ++facing)
      unit.machine_gun_rotation_positions_upper.push_back(at(facing, length * 0.7, 0, 45));
  if (unit.machine_gun_rotation_angles.empty()) {
    const int steps = unit.is(Role::longRange) || unit.is(Role::antiAir) ? 16
                      : aimsInEightSteps(unit)                           ? 8
                                                                         : 0;
    // With 8 steps, the facings are 1, 3, 5 and so on. With 0 steps the loop doesn't run, so
    // nothing is divided by 0.
    for (int step = 0; step < steps; ++step) {
      // The angle is measured in the scene after the projection, so it isn't simply 22.5 degrees a
      // step. A point as far away as 100 keeps the error from rounding small.
      const Point to = at(step * (16 / steps) + 1, 100, 0, 0);
      const double degrees = std::atan2(to.y, to.x) * 180 / std::numbers::pi;
      // atan2 gives -180 to 180 degrees, and this moves them to 0 to 359: -90 becomes 270.
      unit.machine_gun_rotation_angles.push_back((int(std::lround(degrees)) + 360) % 360);
    }
    // For two turrets the column holds a point and not angles, so this replaces whatever the loop
    // has added.
    if (unit.is(Role::twoTurrets)) unit.machine_gun_rotation_angles = {-30, -10};
  }
  if (unit.body_dimension_points.empty() && !isSoldier && unit.family() != core::Family::aircraft &&
      !unit.pic.empty())
    for (int facing = 1; facing <= 16; ++facing)
      unit.body_dimension_points.push_back({at(facing, length, width, 0), at(facing, -length, width, 0),
                                            at(facing, -length, -width, 0), at(facing, length, -width, 0)});
}

}
