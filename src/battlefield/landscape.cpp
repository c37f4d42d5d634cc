#include "battlefield/landscape.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "battle/blast.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battlefield/ground.h"

namespace battlefield {

using battle::MapObject, battle::Side;

namespace {
constexpr float HOUSE_BAR_MS = 5000, FILL_MS = 3000, HOUSE_PULSE_MS = 220, GLASS = 0.45f, LEAVES = 0.28f;
constexpr int WOODS = 20;                // the woods continue this many cells beyond the map's edge
const engine::Look ALLIES{.hue = -100};  // turns the green pin blue, like the rings of allied units
}

Landscape::Landscape(const battle::Battle& battle, SpriteImages& images, engine::Group& ground)
    : battle(battle),
      images(images),
      houses(battle.map().buildings().size()),
      water(layGround(battle, ground)),
      crater(images.picture("buildings/env/crater4")),
      bar(images.sheet("gui/battle/level-bar")),
      pinGreen(images.picture("gui/battle/pin-green")),
      pinRed(images.picture("gui/battle/pin-red")),
      enemyRing(images.enemyRing()),
      crests(images.picture("terrain/crests")) {
  for (const MapObject& object : battle.map().level().objects) {
    const bool changes = object.building >= 0 || object.fence >= 0;
    if (object.layer == MapObject::Layer::sorted)
      standing.push_back(thing(object));
    else if (object.layer == MapObject::Layer::upper)
      high.push_back(thing(object));
    else if (changes)
      flat.push_back(thing(object));
  }
  growWoodsBeyondMap();
}

// Continues the woods beyond the map: mirrors the trees at its edge, except behind water and roads.
void Landscape::growWoodsBeyondMap() {
  const auto& level = battle.map().level();
  std::set<core::Cell> open;  // cells at the edge behind which nothing grows
  for (const MapObject& object : level.objects) {
    if (const core::Cell way = wayOut(object, level); way.x || way.y)
      for (int i = -1; i <= 1; ++i) open.insert({object.cell.x + i * way.y, object.cell.y + i * way.x});
    if (object.tile->image.find("ground-water") != std::string::npos ||
        object.tile->image.find("ground-ice") != std::string::npos)
      for (int x = 0; x < BLOCK; ++x)
        for (int y = 0; y < BLOCK; ++y) open.insert({object.cell.x - x, object.cell.y - y});
  }
  const auto mirrored = [](int at, int last) {
    std::vector<int> places{at};
    if (at <= WOODS) places.push_back(1 - at);
    if (last - at < WOODS) places.push_back(2 * last + 1 - at);
    return places;
  };
  for (std::size_t i = 0, count = standing.size(); i < count; ++i) {
    const Thing tree = standing[i];
    const std::string& image = tree.object->tile->image;
    if (image.find("env/tree") == std::string::npos && image.find("env/bush") == std::string::npos) continue;
    for (int x : mirrored(tree.object->cell.x, level.width))
      for (int y : mirrored(tree.object->cell.y, level.height)) {
        if (core::Cell{x, y} == tree.object->cell ||
            open.count({std::clamp(x, 1, level.width), std::clamp(y, 1, level.height)}))
          continue;
        Thing& copy = standing.emplace_back(tree);
        copy.at = toVec(core::centre({x, y})) + Vec{0, 16};
        copy.depth += copy.at.y - tree.at.y;
      }
  }
}

Landscape::Thing Landscape::thing(const MapObject& object) {
  Thing thing;
  thing.object = &object;
  const auto* house =
      object.building < 0 ? nullptr : &battle.map().level().buildings[std::size_t(object.building)];
  std::string pic = house ? house->type.pic : "", name = pictureOf(object.tile->image);
  if (house && house->isPillbox() && battle.map().level().file->trenchType == "winter") {
    pic += "-w";
    name = pic + "-1";
  }
  thing.whole = &images.picture(name);
  thing.at = {object.at.x, object.at.y + 16};
  if (thing.whole->size.x > 0 && thing.whole->size.y > 0)
    thing.scale = {object.tile->width / thing.whole->size.x * (object.flippedX ? -1.f : 1.f),
                   object.tile->height / thing.whole->size.y};
  thing.hides = object.tile->height >= 100 && name.find("env/pole") == std::string::npos;
  const float foot = thing.at.y;
  thing.depth = object.tile->sortedByFoot ? foot : foot - std::min(object.tile->height / 2, 24.f);
  if (object.fence >= 0 && !object.tile->ruin.empty())
    thing.broken = &images.picture(pictureOf(object.tile->ruin));
  if (!house) return thing;

  // Sorts a house by the middle of its base, so that units in front of its walls are drawn over it.
  thing.depth = foot - 32 - 8 * float(house->type.width + house->type.height);
  for (int stage = 2; stage <= house->type.stages; ++stage)
    thing.stages.push_back(&images.picture(pic + "-" + std::to_string(stage)));
  if (house->isTower)
    for (const char* country : {"r", "n", "u"})
      thing.garrisons.push_back(&images.picture(pic + "-1" + country));
  return thing;
}

const SpriteImage& Landscape::imageOf(const Thing& thing) const {
  const MapObject& object = *thing.object;
  if (object.fence >= 0 && thing.broken && battle.map().fenceBroken(object.fence)) return *thing.broken;
  if (object.building < 0) return *thing.whole;
  const battle::Building& house = battle.map().buildings()[std::size_t(object.building)];
  if (house.stage > 1 && house.stage - 2 < int(thing.stages.size()))
    return *thing.stages[std::size_t(house.stage - 2)];
  if (!thing.garrisons.empty() && !house.garrison.empty())
    if (const battle::Unit* unit = battle.units().find(house.garrison.front()))
      return *thing.garrisons[std::size_t(std::clamp(unit->type->country, 1, 3) - 1)];
  return *thing.whole;
}

bool Landscape::inView(const Thing& thing, const engine::Rect& view) const {
  const auto& tile = *thing.object->tile;
  return thing.at.x > view.left - tile.width / 2 && thing.at.x < view.right() + tile.width / 2 &&
         thing.at.y > view.top && thing.at.y < view.bottom() + tile.height;
}

void Landscape::draw(SpriteLayer& layer, const Thing& thing) const {
  const MapObject& object = *thing.object;
  Vec scale = thing.scale;
  if (object.building >= 0) {
    const float pulse = houses[std::size_t(object.building)].pulseMs / HOUSE_PULSE_MS;
    scale = scale * (1 - 0.03f * float(std::sin(pulse * 3.14f)));
  }
  layer.draw({.image = &imageOf(thing),
              .at = thing.at,
              .scale = scale,
              .rotation = object.rotation,
              .alpha = thing.alpha,
              .anchor = {0.5f, 1},
              .depth = thing.depth});
}

const battle::Unit* Landscape::knownHolder(const battle::Building& house) const {
  const battle::Unit* unit = house.garrison.empty() ? nullptr : battle.units().alive(house.garrison.front());
  return unit && battle.vision().shows(Side::own, *unit) ? unit : nullptr;
}

void Landscape::hear(const battle::Event& event) {
  if (auto hit = std::get_if<battle::event::BuildingHit>(&event))
    houses[hit->building.index].barMs = HOUSE_BAR_MS;
  if (auto changed = std::get_if<battle::event::GarrisonChanged>(&event))
    if (battle.vision().sees(Side::own, battle.map().building(changed->building).level->cell))
      houses[changed->building.index].barMs = HOUSE_BAR_MS;
  if (auto sparks = std::get_if<battle::event::Sparks>(&event)) {
    const battle::Unit* unit = battle.units().find(sparks->on);
    if (unit && unit->building) houses[unit->building.index].barMs = HOUSE_BAR_MS;
  }
}

void Landscape::step(double ms) {
  time += ms;
  for (House& house : houses) {
    house.barMs = std::max(0.f, house.barMs - float(ms));
    house.pulseMs = std::max(0.f, house.pulseMs - float(ms));
  }
  for (const battle::Building& building : battle.map().buildings()) {
    const battle::Unit* holder = knownHolder(building);
    const bool shows = holder && holder->pillbox && holder->side == Side::enemy;
    House& house = houses[building.id.index];
    house.rim = std::clamp(house.rim + float(shows ? ms : -ms) / 250, 0.f, 1.f);
  }
  for (Hole& hole : holes) hole.alpha -= float(ms) / FILL_MS;
  for (const core::MapPoint crater : battle.blasts().craters()) {
    const Vec at = toVec(crater);
    if (isWater(at)) continue;  // a ship was hit
    const auto hole =
        std::find_if(holes.begin(), holes.end(), [at](const Hole& one) { return one.at == at; });
    if (hole == holes.end())
      holes.push_back({at});
    else
      hole->alpha = 1;
  }
  std::erase_if(holes, [](const Hole& hole) { return hole.alpha <= 0; });
  for (Thing& thing : standing)
    if (thing.alpha != thing.alphaTo)
      thing.alpha += std::clamp(thing.alphaTo - thing.alpha, -float(ms) / 250, float(ms) / 250);
}

bool Landscape::isWater(Vec at) const {
  constexpr float HALF_BLOCK =
      80;  // half the height of a block of 5 x 5 cells, which is twice as wide as high
  return std::ranges::any_of(water, [&](Vec middle) {
    return std::abs(at.x - middle.x) / 2 + std::abs(at.y - middle.y) < HALF_BLOCK;
  });
}

void Landscape::lookThrough(const std::vector<Body>& bodies, const engine::Rect& view) {
  for (Thing& thing : standing) {
    if (!thing.hides || !inView(thing, view)) continue;
    const auto& tile = *thing.object->tile;
    const bool isTree = thing.object->building < 0;
    const auto isHidden = [&](const Body& body) {
      if (body.at.y >= thing.depth - 4) return false;
      if (!isTree) {
        // A ruin is lower than its house was.
        const bool isRuin = battle.map().buildings()[std::size_t(thing.object->building)].isDestroyed;
        return isInOutline(thing, body.at - Vec{0, isRuin ? tile.height * 0.15f : 0});
      }
      return body.at.y > thing.at.y - tile.height * 0.9f &&
             std::abs(body.at.x - thing.at.x) < tile.width * 0.3f + body.reach;
    };
    constexpr int STAYS = 10;  // calls, which are two seconds
    thing.looksThrough = std::ranges::any_of(bodies, isHidden) ? STAYS : std::max(0, thing.looksThrough - 1);
    // Trees are more transparent, because often several stand behind each other.
    thing.alphaTo = thing.looksThrough == 0 ? 1 : isTree ? LEAVES : GLASS;
  }
}

// Light reflections on the water: each drifts, fades, and appears again nearby.
void Landscape::drawWater(SpriteLayer& layer, const engine::Rect& view) const {
  constexpr double LASTS = 6500;
  constexpr Vec DRIFT{-40, 13}, ASIDE{36, 15};
  for (std::size_t i = 0; i < water.size(); ++i) {
    const double age = time / LASTS + double(i) * 0.618;
    const float part = float(age - std::floor(age)), turn = float(std::floor(age)) * 2.4f + float(i);
    const Vec at =
        water[i] + DRIFT * (part - 0.5f) + Vec{ASIDE.x * std::sin(turn), ASIDE.y * std::cos(turn * 1.7f)};
    if (at.x < view.left - 120 || at.x > view.right() + 120 || at.y < view.top - 60 ||
        at.y > view.bottom() + 60)
      continue;
    layer.draw({.image = &crests, .at = at, .alpha = 0.55f * std::sin(part * 3.14f)});
  }
}

void Landscape::drawLow(SpriteLayer& layer, const engine::Rect& view) {
  drawWater(layer, view);
  for (const Thing& thing : flat)
    if (inView(thing, view)) draw(layer, thing);
  for (const Hole& hole : holes)
    layer.draw({.image = &crater, .at = hole.at, .scale = {0.55f, 0.55f}, .alpha = hole.alpha});
  for (const Thing& thing : standing) {
    if (thing.broken && battle.map().fenceBroken(thing.object->fence) && inView(thing, view))
      draw(layer, thing);
    if (const int house = thing.object->building; house >= 0 && houses[std::size_t(house)].rim > 0)
      layer.draw({.image = &enemyRing,
                  .at = {thing.at.x, thing.depth},
                  .scale = {1.15f, 0.57f},
                  .alpha = 0.75f * houses[std::size_t(house)].rim});
  }
}

void Landscape::drawSorted(SpriteLayer& layer, const engine::Rect& view) {
  for (const Thing& thing : standing)
    if (!(thing.broken && battle.map().fenceBroken(thing.object->fence)) && inView(thing, view))
      draw(layer, thing);
}

void Landscape::drawUpper(SpriteLayer& layer, const engine::Rect& view) {
  for (const Thing& thing : high)
    if (inView(thing, view)) draw(layer, thing);
}

void Landscape::drawBars(SpriteLayer& layer, const engine::Rect& view) {
  const auto frame = [](float part) { return std::clamp(int(std::ceil(part * 10)), 1, 10); };
  const auto draw = [&](const Thing& thing) {
    if (thing.object->building < 0 || !inView(thing, view)) return;
    const battle::Building& house = battle.map().buildings()[std::size_t(thing.object->building)];
    const battle::Unit* holder = knownHolder(house);
    const bool own = holder && holder->side == Side::own;
    const float left = houses[std::size_t(thing.object->building)].barMs;
    if (house.isDestroyed || house.hp <= 0 || (!own && left <= 0)) return;
    const Vec at = thing.at - Vec{0, thing.object->tile->height * 0.92f};
    const float alpha = own ? 1 : std::min(1.f, left / 300);
    layer.draw(
        {.image = &bar, .frame = frame(house.hp / std::max(1.f, house.type->hp)), .at = at, .alpha = alpha});
    if (!holder) return;
    const bool isPlayers = std::ranges::any_of(house.garrison, [this](battle::UnitId id) {
      const battle::Unit* unit = battle.units().alive(id);
      return unit && unit->obeysPlayer();
    });
    layer.draw({.image = own ? &pinGreen : &pinRed,
                .at = at - Vec{52, -1},
                .scale = {0.6f, 0.6f},
                .alpha = alpha,
                .look = own && !isPlayers ? &ALLIES : nullptr});
    float row = 22;
    for (battle::UnitId id : house.garrison)
      if (const battle::Unit* unit = battle.units().alive(id)) {
        layer.draw({.image = &bar,
                    .frame = frame(unit->hp / std::max(1.f, unit->type->hp)),
                    .at = at - Vec{0, row},
                    .scale = {0.6f, 0.6f},
                    .alpha = alpha});
        row += 15;
      }
  };
  for (const Thing& thing : standing) draw(thing);
  for (const Thing& bridge : flat) draw(bridge);
}

void Landscape::pulse(battle::BuildingId id) { houses[id.index].pulseMs = HOUSE_PULSE_MS; }

battle::BuildingId Landscape::buildingUnder(Vec point) const {
  battle::BuildingId best;
  float depth = -1e9f;
  // The player can see the ground behind a ruin. If units can go there, a tap there isn't for the ruin.
  const bool isFree = battle.map().passable(core::cellAt(toMapPoint(point)));
  for (const Thing& thing : standing) {
    if (thing.object->building < 0 || thing.depth < depth) continue;
    const battle::Building& house = battle.map().buildings()[std::size_t(thing.object->building)];
    if ((house.isDestroyed && isFree) || !isInOutline(thing, point)) continue;
    best = house.id;
    depth = thing.depth;
  }
  return best;
}

bool Landscape::isInOutline(const Thing& house, Vec point) const {
  const battle::BuildingType& type = *battle.map().buildings()[std::size_t(house.object->building)].type;
  const Vec at =
      point - Vec{house.at.x + type.anchor.x, house.at.y + type.anchor.y - house.object->tile->height};
  const auto& outline = type.outline;
  if (outline.size() < 3) return false;
  bool inside = false;
  for (std::size_t i = 0, j = outline.size() - 1; i < outline.size(); j = i++) {
    const auto a = outline[i], b = outline[j];
    if ((a.y > at.y) != (b.y > at.y) && at.x < (b.x - a.x) * (at.y - a.y) / (b.y - a.y) + a.x)
      inside = !inside;
  }
  return inside;
}

}
