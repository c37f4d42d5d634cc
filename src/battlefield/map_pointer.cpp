#include "battlefield/map_pointer.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace battlefield {

namespace {
struct PointerRest {
  float x, y, scale;
};
constexpr PointerRest FAR[2] = {{-230, -5, 0.52f}, {-222, -15, 0.52f}},
                      NEAR[2] = {{-27, -5, 1}, {-26, -5, 1}};
}

MapPointer::MapPointer(engine::Parent parent)
    : Group(parent),
      arrowsAtPlace(add<Group>()),
      arrowAtEdge(add<Group>()),
      medal(add<engine::Picture>("gui/missions/medal-big", engine::Vec{38, 39})) {
  medal.visible = false;
  auto& arrow = arrowAtEdge.add<engine::Picture>("gui/missions/front1", engine::Vec{130, 46});
  arrow.anchor = {1, 0.5f};
  arrowAtEdge.visible = false;
  arrowsAtPlace.add<engine::Picture>("gui/battle/point", engine::Vec{33, 27});
  auto& ground = arrowsAtPlace.add<Group>();  // flattened, as the arrows lie on the ground
  ground.yScale = 0.5f;
  for (int i = 0; i < 2; ++i) {
    auto& lane = ground.add<Group>();
    lane.rotation = i ? 30.f : -30.f;
    arrows[i] = &lane.add<engine::Picture>("gui/missions/front1", engine::Vec{425, 83});
    arrows[i]->anchor = {1, 0.5f};
    arrows[i]->place({FAR[i].x, FAR[i].y});
    arrows[i]->xScale = FAR[i].scale;
    arrows[i]->yScale = 0.9f;
  }
  run(true);
}

void MapPointer::update(const engine::Rect& view) {
  // Room for the buttons at the edges. A player who taps the arrow's end mustn't press one.
  constexpr float BESIDE = 215, BELOW = 140;
  const engine::Vec middle = view.centre(), way = engine::Vec{x, y} - middle;
  const float beyond =
      std::max(std::abs(way.x) / (view.width / 2 - BESIDE), std::abs(way.y) / (view.height / 2 - BELOW));
  arrowsAtPlace.visible = beyond <= 1;
  arrowAtEdge.visible = !arrowsAtPlace.visible;
  medal.place({0, 48});  // below the enemy, so that the player sees him
  if (arrowsAtPlace.visible) return;
  arrowAtEdge.place(way * (1 / beyond) - way);
  constexpr float LENGTH = 130;  // the medal is at the arrow's end
  medal.place(way * (1 / beyond - LENGTH / std::hypot(way.x, way.y)) - way);
  arrowAtEdge.rotation = std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>;
}

bool MapPointer::covers(engine::Vec at) const {
  constexpr float HALF = 30;   // margin for the unit's size and the arrow's width
  constexpr float SHOWN = 45;  // units this near to the shown place don't count as covered
  const engine::Rect area =
      arrowsAtPlace.visible ? engine::Rect{-390, -120, 400, 240} : arrowAtEdge.boundsInParent();
  const engine::Vec away = at - engine::Vec{x, y};
  if (std::hypot(away.x, away.y) < SHOWN) return false;
  return away.x > area.left - HALF && away.x < area.right() + HALF && away.y > area.top - HALF &&
         away.y < area.bottom() + HALF;
}

void MapPointer::setFaint(bool is) {
  // The arrow at the edge is small. If it were as faint as the others, nobody would see it in a fight.
  constexpr float FAINT = 0.25f, FAINT_AT_EDGE = 0.5f;
  const float strength = !is ? 1 : isAtEdge() ? FAINT_AT_EDGE : FAINT;
  if (std::exchange(shownStrength, strength) != strength) to({.alpha = strength}, {300});
}

void MapPointer::run(bool inwards) {
  for (int i = 0; i < 2; ++i) {
    const PointerRest& goal = inwards ? NEAR[i] : FAR[i];
    arrows[i]->to({.x = goal.x, .y = goal.y, .xScale = goal.scale}, {1000, 0, engine::ease::inOutCubic},
                  i ? std::function<void()>([this, inwards] { run(!inwards); }) : nullptr);
  }
}

}
