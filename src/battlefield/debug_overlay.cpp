#include "battlefield/debug_overlay.h"

#include "battlefield/cell_marks.h"
#include "battlefield/routes.h"
#include "kit/press.h"

namespace battlefield {

DebugOverlay::DebugOverlay(engine::Parent parent, Field& field, const Names& wanted)
    : Group(parent), battle(field.battle) {
  if (wanted.contains("cells")) add<CellMarks>(field);
  if (wanted.contains("routes")) routes = &add<Routes>(field, true);
  if (wanted.contains("hulls")) {
    hulls = &add<engine::Mesh>();
    eachFrame([this](engine::Ms) { showHulls(); });
  }
  if (wanted.contains("mark")) {
    auto& mark = add<engine::Picture>("gui/battle/aim");
    after(0, [&mark, &field] { mark.place(field.camera().centre()); });
    kit::makeMovable(mark);
  }
}

DebugOverlay::Names DebugOverlay::read(std::string_view words) {
  Names names;
  while (!words.empty()) {
    const std::size_t comma = std::min(words.find(','), words.size());
    if (comma > 0) names.emplace(words.substr(0, comma));
    words.remove_prefix(std::min(comma + 1, words.size()));
  }
  return names;
}

void DebugOverlay::hear(const battle::Event& event) {
  if (routes) routes->hear(event);
}

void DebugOverlay::showHulls() {
  constexpr engine::Colour YELLOW{1, 0.9f, 0, 0.9f};
  constexpr Vec DOT{10, 10};
  hulls->corners.clear();
  hulls->triangles.clear();
  for (const battle::Unit& unit : battle.units())
    if (!unit.isInside())
      for (const core::MapPoint corner : unit.type->outline[std::size_t(unit.hull.facing() - 1)])
        addDiamond(*hulls, toVec(unit.at + corner), DOT, YELLOW);
}

}
