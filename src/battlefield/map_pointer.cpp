#include "battlefield/map_pointer.h"

namespace battlefield {

namespace {
struct PointerRest {
  float x, y, scale;
};
constexpr PointerRest FAR[2] = {{-230, -5, 0.52f}, {-222, -15, 0.52f}},
                      NEAR[2] = {{-27, -5, 1}, {-26, -5, 1}};
}

MapPointer::MapPointer(engine::Parent parent) : Group(parent) {
  add<engine::Picture>("gui/battle/point", engine::Vec{33, 27});
  auto& ground = add<Group>();  // they lie on the map, not on the screen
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

void MapPointer::run(bool inwards) {
  for (int i = 0; i < 2; ++i) {
    const PointerRest& goal = inwards ? NEAR[i] : FAR[i];
    arrows[i]->to({.x = goal.x, .y = goal.y, .xScale = goal.scale}, {1000, 0, engine::ease::inOutCubic},
                  i ? std::function<void()>([this, inwards] { run(!inwards); }) : nullptr);
  }
}

}
