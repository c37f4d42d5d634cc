/*
 * Builds the map of a battle from a parsed level file and the catalogue. Builder works in a fixed
 * order: layers() sizes the grids and marks the cells, trenches() groups the cells marked as
 * trench, and objects() places units, pictures and buildings on the grid. A layer that is missing
 * or of the wrong size ends the build with a problem, while a bad object only adds a warning. The
 * finished LevelMap answers questions about zones from the lists of cells gathered on the way.
 */
#include "battle/level_map.h"

#include <cmath>

#include "core/units.h"

namespace battle {

namespace {
constexpr std::string_view IMAGES = "assets/images/";
const std::vector<core::Cell> NO_CELLS;

// Rounds up, so a position on a border belongs to the cell before it: x = 32 gives 1, x = 33 gives
// 2, and x = 0 gives 0.
core::Cell cellOfObject(float x, float y) {  // in a level file, cell 1 reaches from 0 to 32
  return {int(std::ceil(x / core::TILE)), int(std::ceil(y / core::TILE))};
}

// Makes the name under which the catalogue knows a picture. With `stage`, a final dash and single
// digit go, too: "assets/images/buildings/house-2.png" gives "buildings/house", otherwise
// "buildings/house-2". The result points into `image` and must not outlive it.
std::string_view withoutEnding(std::string_view image, bool stage) {
  if (image.starts_with(IMAGES)) image.remove_prefix(IMAGES.size());
  if (image.ends_with(".png")) image.remove_suffix(4);
  if (stage && image.size() > 2 && std::isdigit((unsigned char)image.back()) &&
      image[image.size() - 2] == '-')
    image.remove_suffix(2);
  return image;
}

// Holds references only, so file, catalogue, rules and map must outlive it.
struct Builder {
  const LevelFile& file;
  const Catalogue& catalogue;
  const BattleRules& rules;
  LevelMap& map;

  // Returns the problem, or an empty text if all is well.
  std::string layers() {
    struct Plain {
      const char* name;
      CellMark mark;
      bool needed;
    };
    // A layer with a mark sets it on each cell that isn't empty. With CellMark(0), the properties
    // of the cell's tile decide in mark() instead.
    static constexpr Plain PLAIN[] = {{"NoWay", CLOSED, true},
                                      {"spawn_zone", SPAWN, true},
                                      {"ballistics_layer", BLOCKS_FIRE, true},
                                      {"NoTanks", NO_TANKS, true},
                                      {"height_layer", CellMark(0), true},
                                      {"event_layer", CellMark(0), true},
                                      {"trench_layer", TRENCH, false},
                                      {"sea_way", CellMark(0), false}};
    // The layer of this name. If the file has none, its first layer.
    const auto find = [&](const char* name) {
      auto layer = file.layer(name);
      return layer || file.layers.empty() ? layer : &file.layers.front();
    };
    // "NoWay" sets the size of the map, and the other layers must match it.
    auto size = find("NoWay");
    if (!size || size->isObjects) return "layer \"NoWay\" is missing";
    map.width = size->width;
    map.height = size->height;
    map.marks = map.zone = core::Grid<std::uint8_t>(map.width, map.height);
    map.sightLimit = core::Grid<std::uint8_t>(map.width, map.height, 255);
    for (const auto& plain : PLAIN) {
      auto layer = plain.needed ? find(plain.name) : file.layer(plain.name);
      if (!layer && !plain.needed) continue;
      if (!layer || layer->isObjects) return std::string("layer \"") + plain.name + "\" is missing";
      if (layer->width != map.width || layer->height != map.height)
        return std::string("layer \"") + plain.name + "\" is not as large as the map";
      // readLayer() has made sure that `data` has width times height entries, so after the size
      // check each index is a cell of the grid.
      for (int index = 0; index < int(layer->data.size()); ++index)
        if (auto id = layer->data[index]) mark(plain.name, plain.mark, map.marks.cell(index), id);
    }
    return {};
  }

  void mark(std::string_view layer, CellMark mark, core::Cell cell, std::uint32_t id) {
    map.marks[cell] |= mark;
    auto tile = file.tile(id);
    // A spawn cell counts even if its tile is unknown. If several cells are the start of one side,
    // the last one read stays.
    if (mark == SPAWN) {
      map.spawn.push_back(cell);
      if (tile && tile->startOf) map.start[std::size_t(tile->startOf)] = cell;
    } else if (!tile || mark) {
      return;
    } else if (layer == "sea_way") {
      if (tile->seaWay == 1) map.docks.push_back(cell);
      if (tile->seaWay == 2) map.landings.push_back(cell);
    } else if (layer == "height_layer") {
      // Cells without a known tile keep the 255 that layers() filled in.
      map.sightLimit[cell] = std::uint8_t(tile->sightLimit);
      if (tile->noArtillery) map.marks[cell] |= NO_ARTILLERY;
    } else if (tile->zone) {
      map.zone[cell] = std::uint8_t(tile->zone);
      // The zone's number is its index. If zone 3 comes first, the list grows to four entries, and
      // 0 to 2 are empty until cells arrive. Entry 0 stays empty because 0 means no zone.
      if (int(map.zones.size()) <= tile->zone) map.zones.resize(std::size_t(tile->zone) + 1);
      map.zones[std::size_t(tile->zone)].push_back(cell);
    }
  }

  // Lists the cells of a trench in the order in which soldiers fill them: a depth-first search.
  void dig(core::Cell first, core::Grid<std::uint8_t>& used) {
    std::vector<core::Cell> ahead{first};
    while (!ahead.empty()) {
      const core::Cell cell = ahead.back();
      ahead.pop_back();
      // A cell can wait in `ahead` several times, added by different neighbours before its turn
      // comes, so it's checked again here.
      if (used[cell]) continue;
      used[cell] = 1;
      map.trenches.back().push_back(cell);
      // The neighbour at (-1, -1) is added last and so comes first, then (0, -1), and so on.
      for (int y = 1; y >= -1; --y)  // the cell that is added last is visited first
        for (int x = 1; x >= -1; --x) {
          const auto next = cell + core::Cell{x, y};
          if (map.marks.holds(next) && map.marks[next] & TRENCH && !used[next]) ahead.push_back(next);
        }
    }
  }

  // Trench cells that touch, even at a corner, belong to the same trench.
  void trenches() {
    // Shared by all calls of dig(), so each trench cell ends up in exactly one trench.
    core::Grid<std::uint8_t> used(map.width, map.height);
    for (int index = 0; index < map.width * map.height; ++index) {
      auto first = map.marks.cell(index);
      if (!(map.marks[first] & TRENCH) || used[first]) continue;
      map.trenches.emplace_back();
      dig(first, used);
    }
  }

  void unit(const LevelObject& object) {
    auto tile = file.tile(object.tile);
    LevelUnit unit;
    // Units and things share one count. An object that is dropped with a warning keeps its number,
    // so there can be gaps.
    unit.fileOrder = fileOrder;
    unit.at = {object.x, object.y};
    unit.cell = cellOfObject(object.x, object.y);
    if (!tile || !tile->unitKind || !tile->side || !map.marks.holds(unit.cell))
      return warn("a unit is off the map or of no kind", unit.cell);
    unit.kind = tile->unitKind;
    if (!catalogue.unit(unit.kind)) return warn("no unit " + std::to_string(unit.kind), unit.cell);
    unit.side = Side(tile->side);
    // readObject() allows -3600 to 3600, so the sum is never negative and the result lies from 0
    // up to 360: -90 gives 3510, then 270.
    unit.rotation = std::fmod(object.rotation + 3600, 360.f);
    unit.trainHeading = object.trainHeading;
    unit.cars = object.cars;
    map.units.push_back(std::move(unit));
  }

  void thing(const LevelObject& object, MapObject::Layer layer) {
    auto tile = file.tile(object.tile);
    if (!tile) return warn("an object has no picture", cellOfObject(object.x, object.y));
    MapObject thing;
    thing.layer = layer;
    // Points into the level file; LevelMap keeps the file alive through its `file` member.
    thing.tile = tile;
    thing.at = core::toScene({object.x, object.y});
    thing.rotation = object.rotation;
    thing.flippedX = object.flippedX;
    thing.flippedY = object.flippedY;
    thing.cell = cellOfObject(object.x, object.y);
    // A fence or wall blocks the cell under the middle of its picture, so half the height is taken
    // off y. The catalogue's offset replaces the tile's own if the catalogue has an entry for
    // exactly this picture, including its stage digit.
    if (tile->isDestructible) {
      auto row = catalogue.building(withoutEnding(tile->image, false));
      thing.cell = row ? cellOfObject(object.x + row->tile.x, object.y - tile->height / 2 + row->tile.y)
                       : cellOfObject(object.x + tile->offsetX, object.y - tile->height / 2);
    }
    if (!map.marks.holds(thing.cell)) return warn("an object is off the map", thing.cell);
    if (tile->isDestructible) {
      // Numbers rise from 0 without gaps, because things off the map have already left the method.
      thing.fence = fences++;
      map.marks[thing.cell] |= FENCE;
    }
    // Without towers in the rules, a tower tile is a mere picture, unless it's also a building or
    // a bridge.
    const bool tower = tile->isTower && rules.towers;
    // Overrides the depth that objects() derived from the layer's name.
    if (tile->isBridge) thing.layer = MapObject::Layer::bridge;
    if (tile->isBuilding || tile->isBridge || tower) {
      // An unknown building is still drawn as an object; it just has no entry in `map.buildings`.
      auto type = catalogue.building(withoutEnding(tile->image, true));
      if (!type)
        warn("no building for picture " + tile->image, thing.cell);
      else
        thing.building = building(object, thing, *type, tower);
    }
    // Must come after building(), which stores the present size of `map.objects` as the index that
    // this thing is about to get.
    map.objects.push_back(thing);
  }

  // Adds the building and returns its index, so object and building refer to each other.
  int building(const LevelObject& object, const MapObject& thing, const BuildingType& type, bool tower) {
    LevelBuilding house;
    house.fileOrder = fileOrder;
    house.type = type;
    house.object = int(map.objects.size());
    house.cell = thing.cell;
    house.at = thing.at;
    house.isBridge = thing.tile->isBridge;
    house.isTower = tower;
    auto corner = core::cellAt(
        core::toMap({thing.at.x + type.anchor.x, thing.at.y + type.anchor.y - object.height / 2}));
    // The base extends from the corner towards smaller x and y: corner (10, 8) with width 2 and
    // height 3 covers x 9 to 10 and y 6 to 8. Cells off the map are left out, so `base` can be
    // smaller than width times height.
    for (int x = 0; x < type.width; ++x)
      for (int y = 0; y < type.height; ++y) {
        const core::Cell cell{corner.x - x, corner.y - y};
        if (map.marks.holds(cell)) house.base.push_back(cell);
      }
    house.corner = corner;
    if (house.isPillbox()) {  // always one enemy gunner, whatever the level says
      house.garrisonUnit = core::unit::ANTI_TANK_RIFLEMAN;
      house.garrisonCount = 1;
      house.garrisonSide = Side::enemy;
    } else if (object.garrisonUnit && object.garrisonCount && object.garrisonSide) {
      if (!catalogue.unit(object.garrisonUnit)) {
        warn("no unit " + std::to_string(object.garrisonUnit) + " for a garrison", thing.cell);
      } else {
        house.garrisonUnit = object.garrisonUnit;
        // Limited to the room, but at least one soldier gets in: 10 soldiers with room for 4
        // become 4, and with room 0 one remains.
        house.garrisonCount = std::min(object.garrisonCount, std::max(type.room, 1));
        house.garrisonSide = Side(object.garrisonSide);
      }
    }
    map.buildings.push_back(std::move(house));
    return int(map.buildings.size()) - 1;
  }

  void objects() {
    for (const auto& layer : file.layers) {
      if (!layer.isObjects) continue;
      // Compared before the check for "enemy_layer", so the units layer of these rules may have
      // such a name itself. Other layers with that beginning are skipped and don't advance
      // `fileOrder`.
      if (layer.name == rules.unitsLayer) {
        for (const auto& object : layer.objects) {
          ++fileOrder;
          unit(object);
        }
      } else if (!layer.name.starts_with("enemy_layer")) {
        auto depth = layer.name == "Ob"            ? MapObject::Layer::sorted
                     : layer.name == "down_layer"  ? MapObject::Layer::terrain
                     : layer.name == "upper_layer" ? MapObject::Layer::upper
                     : layer.name == "roads" || layer.name == "dust" || layer.name == "terrain"
                         ? MapObject::Layer::baked
                         : MapObject::Layer::ground;
        for (const auto& object : layer.objects) {
          ++fileOrder;
          thing(object, depth);
        }
      }
    }
  }

  void warn(const std::string& reason, core::Cell cell) {
    map.warnings.push_back(file.name + ": " + reason + " at (" + std::to_string(cell.x) + ", " +
                           std::to_string(cell.y) + ")");
  }

  int fences = 0, fileOrder = 0;
};
}

// Zone 0, negative numbers and unknown zones give the shared empty list, so the reference is valid
// in these cases, too.
const std::vector<core::Cell>& LevelMap::cellsOf(int zone) const {
  return zone > 0 && zone < int(zones.size()) ? zones[std::size_t(zone)] : NO_CELLS;
}

// Both corners belong to the rectangle: cells (3, 4) and (5, 2) give (3, 2) to (5, 4).
std::optional<CellRectangle> LevelMap::boundsOf(int zone) const {
  const std::vector<core::Cell>& cells = cellsOf(zone);
  if (cells.empty()) return {};
  core::Cell low = cells.front(), high = low;
  for (const core::Cell cell : cells) {
    low = {std::min(low.x, cell.x), std::min(low.y, cell.y)};
    high = {std::max(high.x, cell.x), std::max(high.y, cell.y)};
  }
  return CellRectangle{low, high};
}

// Gives one cell for each connected part of the zone. A part grows from one cell: every cell in it
// pulls its neighbours out of `rest`, until none touches it.
std::vector<core::Cell> LevelMap::middlesOf(int zone) const {
  std::vector<core::Cell> rest = cellsOf(zone), middles;
  while (!rest.empty()) {
    std::vector<core::Cell> part = {rest.back()};
    rest.pop_back();
    // Counts by index and copies `part[at]`, because push_back() can move the contents of `part`
    // while the loop runs.
    for (std::size_t at = 0; at < part.size(); ++at)
      std::erase_if(rest, [&, from = part[at]](core::Cell cell) {
        const bool touches = core::cellDistance(cell, from) <= 1;
        if (touches) part.push_back(cell);
        return touches;
      });
    core::Cell sum;
    for (const core::Cell cell : part) sum = sum + cell;
    const int count = int(part.size());
    // The cell nearest to the centre, because the centre itself may lie outside the zone.
    middles.push_back(*std::ranges::min_element(part, {}, [&](core::Cell cell) {
      // Compares distances to the centre times `count`, which avoids a division and keeps ties
      // exact. For x = 1, 2, 3, 4 in one row the sum is 10, giving -6, -2, 2, 6. Cells 2 and 3
      // tie, and the smaller x wins, so the result doesn't depend on the order in `part`.
      const double x = cell.x * count - sum.x, y = cell.y * count - sum.y;
      return std::tuple(x * x + y * y, cell.y, cell.x);
    }));
  }
  return middles;
}

Read<std::shared_ptr<const LevelMap>> buildLevelMap(std::shared_ptr<const LevelFile> file,
                                                    std::shared_ptr<const Catalogue> catalogue,
                                                    const BattleRules& rules) {
  auto map = std::make_shared<LevelMap>();
  // The map shares ownership of both, since its objects point at tiles of the file.
  map->file = file;
  map->catalogue = catalogue;
  Builder build{*file, *catalogue, rules, *map};
  // Must run first: trenches() and objects() need the size and the marks of the grid.
  if (auto problem = build.layers(); !problem.empty()) return {nullptr, file->name + ": " + problem};
  build.trenches();
  build.objects();
  return {map, {}};
}

}
