// Small battles for tests. A map is a few lines of text, one character a cell:
//   .    open
//   #    wall, stops shells, too
//   x    closed to vehicles and ships
//   w    closed to all units, but shells pass
//   f    fence
//   s    spawn zone
//   1-9  zone
//   =    trench; T: trench in zone 9
//   ^    hill: hides itself and the cells behind it from viewers more than 2 cells away
//   d    dock
//   l    shore where units board and leave ships
//   H    the 2 x 2 cells up and left of this cell are a house; B: a bridge
// The map is written as a level file and read back, so that the tests use the game's own parser.
#pragma once
#include <stdexcept>
#include <string>
#include <vector>

#include "battle/battle.h"
#include "battle/referee.h"
#include "battle/setup.h"
#include "battle/unit_type.h"
#include "battle/units.h"
#include "store/dict_units.h"

namespace battle {
struct BattleInternals {
  static World& of(Battle& battle) { return battle.world(); }
};
}

namespace field {

struct Placed {
  int kind, side;
  core::Cell cell;
};

struct Garrison {
  int kind = 0, count = 0, side = 2;
};

inline std::string levelText(const std::vector<std::string>& rows, const std::vector<Placed>& units = {},
                             Garrison garrison = {}) {
  auto layer = [&](const char* name, auto tileOf) {
    std::string text = std::string("{ name = \"") + name +
                       "\", type = \"tilelayer\", width = " + std::to_string(rows[0].size()) +
                       ", height = " + std::to_string(rows.size()) + ", data = {";
    for (const auto& row : rows)
      for (char cell : row) text += std::to_string(tileOf(cell)) + ",";
    return text + "} },\n";
  };
  auto any = [](std::string_view marks) {
    return [marks](char cell) { return marks.find(cell) != std::string_view::npos ? 1 : 0; };
  };
  std::string text = "return { properties = { }, tilesets = { { firstgid = 1, tiles = { { id = 0 },";
  for (int zone = 1; zone <= 9; ++zone)
    text += "{ id = " + std::to_string(zone) + ", properties = { eventID = " + std::to_string(zone) + " } },";
  text +=
      "{ id = 10, properties = { type = 1 } }, { id = 11, properties = { type = 2 } },"
      "{ id = 12, properties = { minDistance = 2 } } } }, { firstgid = 1001, tiles = {";
  for (int unit = 1; unit <= 173; ++unit)
    for (int side = 1; side <= 2; ++side)
      text += "{ id = " + std::to_string(2 * unit + side - 1) +
              ", properties = { unit_dict_id = " + std::to_string(unit) +
              ", player_side = " + std::to_string(side) + " } },";
  text +=
      "} }, { firstgid = 3001, tiles = { { id = 0, image = \"assets/images/buildings/hut1-1.png\", width = "
      "128,"
      " height = 128, properties = { isBuilding = true } }, { id = 1, image = \"assets/images/fence.png\","
      " width = 64, height = 32, properties = { isDestructible = true, pathToImg = \"fence-broken.png\" } },"
      " { id = 2, image = \"assets/images/buildings/hut1-1.png\", width = 128, height = 128,"
      " properties = { isBridge = true } } } } },"
      " layers = {\n";
  text += layer("NoWay", any("#w")) + layer("spawn_zone", any("s")) + layer("ballistics_layer", any("#")) +
          layer("NoTanks", any("x")) + layer("height_layer", [](char cell) { return cell == '^' ? 13 : 0; }) +
          layer("event_layer",
                [](char cell) {
                  return cell == 'T' ? 10 : cell >= '1' && cell <= '9' ? cell - '0' + 1 : 0;
                }) +
          layer("trench_layer", any("=T")) + layer("sea_way", [](char cell) {
            return cell == 'd' ? 11 : cell == 'l' ? 12 : 0;
          });
  auto object = [](int tile, core::Cell cell, int height, const std::string& properties) {
    return "{ gid = " + std::to_string(tile) + ", x = " + std::to_string(32 * cell.x) +
           ", y = " + std::to_string(32 * cell.y) +
           ", rotation = 0, name = \"\", height = " + std::to_string(height) + ", properties = {" +
           properties + "} },";
  };
  text += "{ name = \"Ob\", type = \"objectgroup\", objects = {";
  for (int y = 0; y < int(rows.size()); ++y)
    for (int x = 0; x < int(rows[0].size()); ++x) {
      if (rows[y][x] == 'H')
        text += object(3001, {x + 1, y + 1}, 192,
                       "unitDictID = " + std::to_string(garrison.kind) +
                           ", unitsNumber = " + std::to_string(garrison.count) +
                           ", playerSide = " + std::to_string(garrison.side));
      if (rows[y][x] == 'f') text += object(3002, {x + 1, y + 1}, 32, "");
      if (rows[y][x] == 'B') text += object(3003, {x + 1, y + 1}, 192, "");
    }
  text += "} }, { name = \"enemy_layer\", type = \"objectgroup\", objects = {";
  for (const auto& unit : units) text += object(1001 + 2 * unit.kind + unit.side - 1, unit.cell, 0, "");
  return text + "} } } }";
}

// Unit kinds for tests. The values are ids of the dictionary table `units`.
enum Kind {
  RECRUIT = 9,
  TANK = 1,
  SLOW_TANK = 2,
  FIELD_GUN = 10,
  HOWITZER = 27,
  LAUNCHER = 33,
  FLAK = 13,
  TRACTOR = 86,
  BOMBER = 45,
  TRANSPORT = 66,
  SHIP = 111,
  MINER = 47
};

inline battle::UnitType unitType(int id, int type, float hp, float armour, float speed, battle::Gun gun,
                                 battle::Gun machineGun = {}, const char* roles = "",
                                 std::vector<int> passengers = {}) {
  store::dict::Unit row;
  row.id = id;
  row.type = type;
  row.hp = hp;
  row.armor = armour;
  row.speed = speed;
  row.rotation_speed = 12;
  row.tower_rotation_speed = 120;
  row.vision = 9;
  row.towing_distance = 40;
  row.gun_type = !gun.damage ? 0 : row.family() == core::Family::vehicle ? 2 : 1;
  row.fire_damage = gun.damage, row.fire_distance = gun.range, row.fire_delay = gun.delayMs;
  row.machine_gun_type = machineGun.damage > 0;
  row.machine_gun_damage = machineGun.damage, row.machine_gun_distance = machineGun.range;
  row.machine_gun_fire_delay = machineGun.delayMs;
  row.roles = roles;
  row.passengers = std::move(passengers);
  return battle::fromDictionary(row);
}

inline std::shared_ptr<const battle::Catalogue> catalogue() {
  auto all = std::make_shared<battle::Catalogue>();
  auto add = [&](auto... figures) { all->add(std::make_shared<battle::UnitType>(unitType(figures...))); };
  using battle::Gun;
  Gun rifle{{}, 50, 400, 900}, machineGun{{}, 60, 400, 500};
  for (int soldier : {9, 24, 28, 29, 30, 31}) add(soldier, 21, 350.f, 10.f, 35.f, Gun{}, rifle);
  add(TANK, 11, 1250.f, 120.f, 60.f, Gun{{}, 300, 550, 4000}, machineGun);
  add(SLOW_TANK, 12, 1900.f, 190.f, 45.f, Gun{{}, 430, 600, 4500}, machineGun);
  add(FIELD_GUN, 31, 900.f, 60.f, 25.f, Gun{{}, 650, 800, 6000});
  add(40, 31, 900.f, 60.f, 25.f, Gun{{}, 650, 800, 6000});
  add(HOWITZER, 33, 800.f, 40.f, 20.f, Gun{{}, 1050, 2500, 12000}, Gun{}, "long_range");
  add(LAUNCHER, 33, 800.f, 40.f, 45.f, Gun{{}, 400, 2200, 20000}, Gun{}, "rocket_launcher");
  add(FLAK, 32, 900.f, 60.f, 25.f, Gun{{}, 200, 900, 1200}, Gun{}, "anti_air towable");
  add(TRACTOR, 19, 900.f, 60.f, 60.f, Gun{}, Gun{}, "tow");
  add(MINER, 19, 900.f, 60.f, 60.f, Gun{}, Gun{}, "miner");
  battle::UnitType bomber = unitType(BOMBER, 41, 1100, 0, 22, {{}, 850, 600, 1000});
  bomber.raid = battle::planOf(core::RaidKind::bombs);
  all->add(std::make_shared<battle::UnitType>(bomber));
  add(TRANSPORT, 42, 1100.f, 0.f, 22.f, Gun{}, Gun{}, "", std::vector{31, 29, 30, 28, 24});
  add(SHIP, 81, 2000.f, 100.f, 40.f, Gun{});
  add(63, 62, 1.f, 0.f, 0.f, Gun{{}, 2000, 0, 0});
  battle::BuildingType hut{.id = 1, .pic = "buildings/hut1", .hp = 300, .width = 2, .height = 2};
  hut.anchor = {0, 64};
  hut.stages = 4;
  hut.room = 4;
  for (auto& side : hut.firePoints) side = {{0, 0}};
  all->add(hut);
  return all;
}

// Reads the level from `text`, so that a test can use another catalogue or change what `levelText` wrote.
inline battle::BattleSetup setup(std::shared_ptr<const battle::Catalogue> catalogue,
                                 const std::string& text) {
  auto read = battle::readLevel(text, "test");
  if (!read) throw std::runtime_error(read.problem);
  auto map = battle::buildLevelMap(std::make_shared<battle::LevelFile>(std::move(read.value)), catalogue);
  if (!map) throw std::runtime_error(map.problem);
  if (!map.value->warnings.empty()) throw std::runtime_error(map.value->warnings.front());
  battle::BattleSetup setup;
  setup.catalogue = std::move(catalogue);
  setup.level = map.value;
  return setup;
}

inline battle::BattleSetup setup(const std::vector<std::string>& rows, const std::vector<Placed>& units = {},
                                 Garrison garrison = {}) {
  return setup(catalogue(), levelText(rows, units, garrison));
}

inline std::shared_ptr<const battle::LevelMap> level(const std::vector<std::string>& rows,
                                                     const std::vector<Placed>& units = {},
                                                     Garrison garrison = {}) {
  return setup(rows, units, garrison).level;
}

// Runs until the battle is over or the time is up.
inline void run(battle::Battle& battle, double seconds) {
  for (double end = battle.time() + seconds * 1000; battle.time() < end && !battle.over();) battle.step();
}

inline const battle::Unit* unitOf(const battle::Battle& battle, int kind,
                                  battle::Side side = battle::Side::own) {
  for (const battle::Unit& unit : battle.units())
    if (unit.type->id == kind && unit.side == side) return &unit;
  return nullptr;
}

inline std::vector<std::string> openField(int width, int height, char cell = '.') {
  return std::vector<std::string>(std::size_t(height), std::string(std::size_t(width), cell));
}

}
