#include "battlefield/routes.h"

#include "battle/paths.h"
#include "battle/units.h"
#include "battlefield/camera.h"
#include "engine/drawn.h"

namespace battlefield {

using battle::Unit;

namespace {
const engine::Colour WHITE{1, 1, 1, 0.9f}, RED{1, 0.1f, 0.1f, 0.7f};
constexpr float WAY = 3, TARGET = 8, LOOKED_AT = 10;
}

Routes::Routes(engine::Parent parent, const battle::Battle& battle) : Group(parent), battle(battle) {}

void Routes::showAll() {
  clear();
  for (const Unit& unit : battle.units()) {
    addWay(unit);
    if (const Unit* target = battle.units().alive(unit.target); target)
      add<engine::Line>(std::vector{toVec(unit.at), toVec(target->at)}, engine::Stroke{RED, TARGET});
  }
}

void Routes::show(battle::UnitId id) {
  const Unit* unit = battle.units().alive(id);
  if (!unit) return;
  auto& dots = add<engine::Mesh>();  // thousands of them in a long search
  for (const core::Cell cell : battle.paths().finder.lookedAt()) {
    const Vec at = toVec(core::centre(cell));
    const auto first = std::uint32_t(dots.corners.size());
    for (const Vec corner :
         {Vec{0, -LOOKED_AT / 2}, {LOOKED_AT / 2, 0}, {0, LOOKED_AT / 2}, {-LOOKED_AT / 2, 0}})
      dots.corners.push_back({at + corner, RED});
    for (const std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) dots.triangles.push_back(first + i);
  }
  addWay(*unit);
}

void Routes::addWay(const Unit& unit) {
  if (!unit.way || unit.way->done()) return;
  std::vector<Vec> points{toVec(unit.at)};
  for (std::size_t i = std::max(unit.way->next, unit.way->aim); i < unit.way->cells.size(); ++i)
    points.push_back(toVec(core::centre(unit.way->cells[i])));
  add<engine::Line>(std::move(points), engine::Stroke{WHITE, WAY});
}

}
