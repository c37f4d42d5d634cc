#include "campaign/placement_map.h"

#include <algorithm>
#include <cmath>

#include "battle/line_up.h"
#include "battle/map.h"
#include "battle/setup.h"
#include "battlefield/unit_frames.h"
#include "player/player.h"

namespace campaign {

using battlefield::toVec, engine::Vec;

namespace {
constexpr float DRAG = 10, DARKNESS = 0.5f;
constexpr int MARGIN = 34;  // the darkness continues this many cells beyond the map's edge
}

PlacementMap::PlacementMap(engine::Parent parent, kit::Context& context,
                           std::unique_ptr<battle::Battle> mapBattle)
    : Group(parent),
      battle(std::move(mapBattle)),
      map(add<Group>()),
      ground(map.add<Group>()),
      hiddenPictures(map.add<Group>()),
      images(hiddenPictures),
      layer(map.add<battlefield::SpriteLayer>()),
      shade(map.add<Group>()),
      landscape(*battle, images, ground),
      unitSprites(context.player.dict, images),
      camera(map, battle->map().width(), battle->map().height()) {
  addShade();
  if (!spawn().empty()) camera.jumpTo(middle());
  onTouch([this](const engine::Touch& touch) {
    const engine::Ms now = app().now();
    const bool isDrag = std::max(std::abs(touch.travel.x), std::abs(touch.travel.y)) > DRAG;
    const auto cell = [&] { return core::cellAt(battlefield::toMapPoint(map.toLocal(touch.at))); };
    if (touch.phase == engine::Touch::began) {
      dragging = false;
      fingers.insert(touch.id);
      camera.stop();
    } else if (!fingers.contains(touch.id)) {
      // It came down on a card or a button. Or a lesson has asked for this tap, and lets only its end through.
      if (touch.phase == engine::Touch::ended) isDrag ? tappedOutside() : tap(cell());
    } else if (touch.phase == engine::Touch::moved) {
      if (!dragging && isDrag) {
        dragging = true;
        app().input.focus(touch.id, *this);
      }
      if (dragging) camera.drag(touch.step, now);
    } else if (touch.phase == engine::Touch::ended) {
      if (dragging) camera.release(now);
      if (!dragging && !isDrag) tap(cell());
      // After a pinch, the finger that is lifted last taps nothing, either. It may have stayed in place.
      if (app().input.fingers() == 1) dragging = false;
    }
    if (touch.phase == engine::Touch::ended || touch.phase == engine::Touch::cancelled)
      fingers.erase(touch.id);
    return true;
  });
}

void PlacementMap::tap(core::Cell cell) {
  constexpr float BESIDE = 3;  // taps up to this many cells beside the spawn zone still count
  constexpr float EDGE = 150;  // the cards and buttons cover this much at the edges of the screen
  if (spawn().empty()) return;
  const core::Cell nearest = nearestPlace(cell);
  if (std::hypot(float(nearest.x - cell.x), float(nearest.y - cell.y)) <= BESIDE) return tapped(nearest);
  // Perhaps the player can't find the spawn zone.
  const Vec bright = middleNear(nearest);
  const engine::Rect view = camera.view();
  if (!engine::Rect{view.left + EDGE, view.top + EDGE, view.width - 2 * EDGE, view.height - 2 * EDGE}
           .contains(bright))
    camera.glideTo(bright);
  tappedOutside();
}

core::Cell PlacementMap::nearestPlace(core::Cell cell) const {
  const auto nearest = std::ranges::min_element(spawn(), {}, [cell](core::Cell open) {
    return std::hypot(float(open.x - cell.x), float(open.y - cell.y));
  });
  return nearest == spawn().end() ? cell : *nearest;
}

const std::vector<core::Cell>& PlacementMap::spawn() const { return battle->map().level().spawn; }

// A unit that had to make room for others keeps its new place when the others are removed.
void PlacementMap::show(std::vector<battle::PlacedUnit>& army) {
  battle::BattleSetup setup;
  setup.catalogue = battle->setup().catalogue;
  setup.level = battle->setup().level;
  setup.army = army;
  battle::lineUp(setup);
  shownUnits = std::move(setup.army);
  for (std::size_t i = 0; i < army.size(); ++i)
    if (shownUnits[i].cell != core::Cell{}) {
      army[i].cell = shownUnits[i].cell;
      army[i].facing = shownUnits[i].facing;
    }
}

std::optional<std::size_t> PlacementMap::unitAt(core::Cell cell) const {
  constexpr float REACH = 1.5f;  // cells
  float least = REACH;
  std::optional<std::size_t> found;
  for (std::size_t i = 0; i < shownUnits.size(); ++i) {
    if (!isOnMap(shownUnits[i])) continue;
    const float away = std::hypot(float(shownUnits[i].cell.x - cell.x), float(shownUnits[i].cell.y - cell.y));
    if (away <= least) {
      least = away;
      found = i;
    }
  }
  return found;
}

bool PlacementMap::isOnMap(const battle::PlacedUnit& placed) const {
  const battle::UnitType* type = battle->setup().catalogue->unit(placed.kind);
  return type && type->family != battle::Family::aircraft && placed.cell != core::Cell{};
}

Vec PlacementMap::middle() const {
  Vec sum;
  for (core::Cell cell : spawn()) sum = sum + toVec(core::centre(cell));
  return sum * (1.f / float(spawn().size()));
}

// A large spawn zone doesn't fit on the screen, and some armies start from both sides of a river.
Vec PlacementMap::middleNear(core::Cell place) const {
  constexpr float NEAR = 12;  // cells
  Vec sum;
  float count = 0;
  for (core::Cell cell : spawn())
    if (std::hypot(float(cell.x - place.x), float(cell.y - place.y)) <= NEAR) {
      sum = sum + toVec(core::centre(cell));
      ++count;
    }
  return sum * (1 / count);
}

engine::Rect PlacementMap::spawnOnScreen() const {
  Vec low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (const core::Cell& cell : spawn()) {
    const Vec at = map.toScreen(toVec(core::centre(cell)));
    low = {std::min(low.x, at.x), std::min(low.y, at.y)};
    high = {std::max(high.x, at.x), std::max(high.y, at.y)};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void PlacementMap::pointAtFreeCell() {
  const core::Cell* best = nullptr;
  float least = 0;
  const Vec centre = middle();
  for (const core::Cell& cell : spawn()) {
    if (std::ranges::find(shownUnits, cell, &battle::PlacedUnit::cell) != shownUnits.end()) continue;
    const Vec way = toVec(core::centre(cell)) - centre;
    float far = std::hypot(way.x, 2 * way.y);
    for (const battle::PlacedUnit& unit : shownUnits)  // cells beside a unit are the last choice
      if (std::abs(unit.cell.x - cell.x) <= 1 && std::abs(unit.cell.y - cell.y) <= 1) far += 1000;
    if (!best || far < least) {
      best = &cell;
      least = far;
    }
  }
  if (!best) return hidePointer();
  if (!pointer) pointer = map.add<battlefield::MapPointer>();
  pointer->place(toVec(core::centre(*best)));
}

void PlacementMap::hidePointer() {
  if (pointer) pointer->remove();
}

void PlacementMap::addShade() {
  const int columns = battle->map().width() + 2 * MARGIN, rows = battle->map().height() + 2 * MARGIN;
  core::Grid<std::uint8_t> open(columns, rows);
  // Where the mesh has corners. Far from the spawn zone all is equally dark, so a few large triangles are enough
  // there. One for each cell would delay the first frame.
  std::set<int> xs{0, columns}, ys{0, rows};
  for (core::Cell cell : spawn()) {
    open[{cell.x + MARGIN, cell.y + MARGIN}] = 1;
    for (int beside = -2; beside <= 1; ++beside) {
      xs.insert(cell.x + MARGIN + beside);
      ys.insert(cell.y + MARGIN + beside);
    }
  }

  // Corner (x, y) is where four cells meet. Its darkness is their average.
  auto& mesh = shade.add<engine::Mesh>();
  for (int y : ys) {
    for (int x : xs) {
      int clear = 0;
      for (const core::Cell near : {core::Cell{x, y}, {x + 1, y}, {x, y + 1}, {x + 1, y + 1}})
        clear += open.at(near);
      const core::MapPoint at{(x - MARGIN + 0.5f) * core::TILE, (y - MARGIN + 0.5f) * core::TILE};
      mesh.corners.push_back({toVec(at), {0.02f, 0.03f, 0.02f, DARKNESS * float(4 - clear) / 4}});
    }
  }
  const std::uint32_t across = std::uint32_t(xs.size());
  for (std::uint32_t a = 0; a + across < mesh.corners.size(); ++a) {
    if (a % across == across - 1) continue;  // the end of a line
    const std::uint32_t b = a + 1, c = a + across, d = c + 1;
    for (std::uint32_t corner : {a, b, d, a, d, c}) mesh.triangles.push_back(corner);
  }
  shade.cached = true;
}

void PlacementMap::step(engine::Ms elapsed) {
  camera.step(elapsed);
  landscape.step(elapsed);
  if (pointer) pointer->update(camera.view());
  drawFrame();
}

void PlacementMap::drawFrame() {
  const engine::Rect view = camera.view();
  layer.clear();
  landscape.drawLow(layer, view);
  const auto eachUnit = [this](auto draw) {
    for (const battle::PlacedUnit& placed : shownUnits) {
      if (!isOnMap(placed)) continue;
      battle::Unit unit;
      unit.type = battle->setup().catalogue->unit(placed.kind);
      unit.hull.set(placed.facing);
      unit.turret.set(placed.facing);
      unit.deployed = unit.type->deployable();
      draw(unit, unitSprites.of(*unit.type), toVec(core::centre(placed.cell)));
    }
  };
  eachUnit([&](const battle::Unit& unit, const battlefield::UnitSprite& sprite, Vec at) {
    battlefield::drawShadow(layer, unit, sprite, 0, at, 1);
  });
  const std::size_t sorted = layer.size();
  landscape.drawSorted(layer, view);
  eachUnit([&](const battle::Unit& unit, const battlefield::UnitSprite& sprite, Vec at) {
    battlefield::drawBody(layer, unit, sprite, 0,
                          {.at = at, .scale = {sprite.scale, sprite.scale}, .depth = at.y});
  });
  layer.sortFrom(sorted);
  landscape.drawUpper(layer, view);
}

}
