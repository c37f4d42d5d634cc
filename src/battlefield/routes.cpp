#include "battlefield/routes.h"

#include <algorithm>

#include "battle/units.h"
#include "battlefield/cell_marks.h"

namespace battlefield {

using battle::Unit;

namespace {
const engine::Colour WHITE{1, 1, 1, 0.9f}, RED{1, 0.1f, 0.1f, 0.7f}, GREEN{0, 1, 0, 0.8f},
    BLUE{0, 0, 1, 0.8f};
constexpr float WAY = 3, TARGET = 8;
constexpr Vec LOOKED_AT{10, 10}, END{20, 20};
constexpr float READABLE = 1;  // smallest zoom at which the cells' costs can be read
constexpr float FIGURES = 9;
}

Routes::Routes(engine::Parent parent, Field& field, bool isThorough)
    : Group(parent), field(field), isThorough(isThorough) {}

void Routes::showAll() {
  clear();
  for (const Unit& unit : field.battle.units()) {
    addWay(*this, unit);
    if (const Unit* target = field.battle.units().alive(unit.target); target)
      add<engine::Line>(std::vector{toVec(unit.at), toVec(target->at)}, engine::Stroke{RED, TARGET});
  }
}

void Routes::hear(const battle::Event& event) {
  if (const auto* search = std::get_if<battle::event::PathSearched>(&event)) addSearch(*search);
  const auto* out = std::get_if<battle::event::SetOut>(&event);
  const Unit* unit = out ? field.battle.units().alive(out->unit) : nullptr;
  if (unit && !searches.empty() && searches.back().first == unit->id && searches.back().second)
    addWay(*searches.back().second, *unit);
}

void Routes::addSearch(const battle::event::PathSearched& search) {
  std::erase_if(searches, [&](const auto& old) {
    const bool goes = !isThorough && old.first == search.unit;
    if (goes && old.second) old.second->remove();
    return goes || !old.second;
  });
  auto& drawing = add<engine::Group>();
  searches.emplace_back(search.unit, drawing);
  auto& mesh = drawing.add<engine::Mesh>();  // one mesh, because a long search visits thousands of cells
  const auto cells = field.battle.pathQueue().finder.openedCells();
  for (const auto& looked : cells) addDiamond(mesh, looked.cell, LOOKED_AT, RED);
  addDiamond(mesh, search.from, END, GREEN);
  addDiamond(mesh, search.to, END, BLUE);
  if (!isThorough || cells.empty()) return;
  if (figures) figures->remove();
  figures = drawing.add<CellLabels>(field, READABLE, FIGURES, [cells](core::Cell cell) {
    const auto found = std::ranges::find(cells, cell, &battle::PathFinder::OpenedCell::cell);
    if (found == cells.end()) return std::string();
    return std::to_string(found->total) + "\n" + std::to_string(found->walked) + "+" +
           std::to_string(found->total - found->walked);
  });
}

void Routes::addWay(engine::Group& drawing, const Unit& unit) {
  if (!unit.path || unit.path->done()) return;
  std::vector<Vec> points{toVec(unit.at)};
  for (std::size_t i = std::max(unit.path->next, unit.path->aim); i < unit.path->cells.size(); ++i)
    points.push_back(toVec(core::centre(unit.path->cells[i])));
  drawing.add<engine::Line>(std::move(points), engine::Stroke{WHITE, WAY});
}

}
