#include "battlefield/ground.h"

#include <algorithm>
#include <map>

#include "battle/map.h"
#include "battle/rules.h"

namespace battlefield {

using battle::MapObject;

namespace {
constexpr int AROUND = 30;  // at least this many cells of ground lie beyond the map's edge

class Ground {
 public:
  Ground(const battle::Battle& battle, engine::Group& pictures)
      : level(battle.map().level()),
        // Only the staging editor sets `bothSidesObey`. The editor can zoom out, and then more ground around
        // the map is visible.
        around(battle.rules().bothSidesObey ? 2 * AROUND : AROUND),
        pictures(pictures) {}

  // Lays more blocks around the map, with the pictures of the blocks near its edge.
  void fillBeyond() {
    std::map<core::Cell, const MapObject*> blocks;
    for (const MapObject& object : level.objects)
      if (object.layer == MapObject::Layer::ground && is(object, "terrain/ground-"))
        blocks[object.cell] = &object;
    if (blocks.empty()) return;
    const core::Cell first = blocks.begin()->first;
    const auto start = [this](int cell) { return cell % BLOCK - (around / BLOCK) * BLOCK; };
    const auto nearest = [](int at, int begin, int end) {
      return std::clamp(at, begin, end - (end - begin) % BLOCK);
    };
    for (int x = start(first.x); x < level.width + around + BLOCK; x += BLOCK)
      for (int y = start(first.y); y < level.height + around + BLOCK; y += BLOCK) {
        if (x > 0 && y > 0 && blocks.contains({x, y})) continue;
        const auto edge = blocks.find({nearest(x, first.x, level.width), nearest(y, first.y, level.height)});
        repeat(*(edge == blocks.end() ? blocks.begin() : edge)->second, {x, y});
      }
  }

  void lay(const MapObject& object) {
    auto& picture = put(*object.tile, {object.at.x, object.at.y});
    if (object.flippedX) picture.width = -picture.width;
    if (object.flippedY) picture.height = -picture.height;
    picture.rotation = object.rotation;
    if (is(object, "terrain/soft-")) prolongBorder(object);
    // Roads and railways continue beyond the edge of the map.
    if (const core::Cell way = wayOut(object, level); way.x || way.y)
      for (int i = 1; i <= around; ++i)
        repeat(object, {object.cell.x + i * way.x, object.cell.y + i * way.y});
  }

  std::vector<Vec> water;

 private:
  static bool is(const MapObject& object, const char* kind) {
    return object.tile->image.find(kind) != std::string::npos;
  }

  // If a "terrain/soft-" picture lies at the edge of the map, this repeats it beyond the edge. At an edge,
  // `cell.x` is 7 or `level.width`, or `cell.y` is 7 or `level.height`.
  void prolongBorder(const MapObject& object) {
    const auto out = [](int at, int last) { return at == last ? 1 : at == BLOCK / 2 + 5 ? -1 : 0; };
    const core::Cell way{out(object.cell.x, level.width), out(object.cell.y, level.height)};
    const int far = around / BLOCK;
    for (int i = 0; i <= (way.x ? far : 0); ++i)
      for (int j = i ? 0 : 1; j <= (way.y ? far : 0); ++j)
        repeat(object, {object.cell.x + i * BLOCK * way.x, object.cell.y + j * BLOCK * way.y});
  }

  void repeat(const MapObject& object, core::Cell cell) {
    const auto at = core::toScene(core::centre(cell));
    put(*object.tile, {at.x, at.y});
  }

  engine::Picture& put(const battle::Tile& tile, Vec at) {
    at.y += 16;
    const std::string name = pictureOf(tile.image);
    auto& picture = pictures.add<engine::Picture>(name, Vec{tile.width, tile.height});
    picture.anchor = {0.5f, 1};
    picture.place(at);
    if (name.find("terrain/ground-water") != std::string::npos) water.push_back(at - Vec{0, tile.height / 2});
    return picture;
  }

  const battle::LevelMap& level;
  const int around;
  engine::Group& pictures;
};
}

std::vector<Vec> layGround(const battle::Battle& battle, engine::Group& pictures) {
  Ground ground(battle, pictures);
  ground.fillBeyond();
  for (const auto layer : {MapObject::Layer::ground, MapObject::Layer::baked, MapObject::Layer::terrain})
    for (const MapObject& object : battle.map().level().objects)
      if (object.layer == layer && object.building < 0 && object.fence < 0) ground.lay(object);
  pictures.cached = true;
  return std::move(ground.water);
}

core::Cell wayOut(const MapObject& object, const battle::LevelMap& level) {
  const auto out = [](int at, int last) { return at == 1 ? -1 : at == last ? 1 : 0; };
  const auto is = [&](const char* name) { return object.tile->image.find(name) != std::string::npos; };
  if (is("terrain/way6") || is("terrain/rail-x")) return {out(object.cell.x, level.width), 0};
  if (is("terrain/way5") || is("terrain/rail-y")) return {0, out(object.cell.y, level.height)};
  return {};
}

std::string pictureOf(std::string_view image) {
  constexpr std::string_view IMAGES = "assets/images/";
  if (image.starts_with(IMAGES)) image.remove_prefix(IMAGES.size());
  if (image.ends_with(".png")) image.remove_suffix(4);
  return std::string(image);
}

}
