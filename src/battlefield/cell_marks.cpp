#include "battlefield/cell_marks.h"

#include "battle/map.h"

namespace battlefield {

namespace {
constexpr float SPARE = 100, LETTERS = 12;
constexpr engine::Colour WORDS{1, 1, 1, 0.7f}, BREAKS{1, 0.9f, 0.2f, 0.3f}, ENTRANCE{0.2f, 0.5f, 1, 0.5f};
constexpr engine::Ms PERIOD = 1000;
}

void addDiamond(engine::Mesh& mesh, Vec at, Vec size, engine::Colour colour) {
  const auto first = std::uint32_t(mesh.corners.size());
  for (const Vec corner : {Vec{0, -size.y / 2}, {size.x / 2, 0}, {0, size.y / 2}, {-size.x / 2, 0}})
    mesh.corners.push_back({at + corner, colour});
  for (const std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) mesh.triangles.push_back(first + i);
}

CellLabels::CellLabels(engine::Parent parent, Field& field, float leastZoom, float letters,
                       std::function<std::string(core::Cell)> label)
    : Group(parent), field(field), leastZoom(leastZoom), letters(letters), label(std::move(label)) {
  eachFrame([this](engine::Ms) { show(); });
}

void CellLabels::show() {
  visible = field.camera().zoom() >= leastZoom;
  const engine::Rect view = field.camera().view();
  if (!visible || (built.contains({view.left, view.top}) && built.contains({view.right(), view.bottom()})))
    return;
  built = {view.left - SPARE, view.top - SPARE, view.width + 2 * SPARE, view.height + 2 * SPARE};
  clear();
  const battle::BattleMap& map = field.battle.map();
  for (int y = 1; y <= map.height(); ++y)
    for (int x = 1; x <= map.width(); ++x) {
      const Vec at = toVec(core::centre({x, y}));
      if (!built.contains(at)) continue;
      if (std::string words = label({x, y}); !words.empty())
        add<engine::Text>(std::move(words), engine::TextStyle{.size = letters, .colour = WORDS}).place(at);
    }
}

CellMarks::CellMarks(engine::Parent parent, Field& field)
    : Group(parent), field(field), mesh(add<engine::Mesh>()) {
  add<CellLabels>(field, 1.f, LETTERS, [](core::Cell cell) {
    return "[" + std::to_string(cell.x) + ", " + std::to_string(cell.y) + "]";
  });
  show();
  every(PERIOD, [this](int) { show(); });  // fences and houses may have been destroyed
}

void CellMarks::show() {
  mesh.corners.clear();
  mesh.triangles.clear();
  const battle::BattleMap& map = field.battle.map();
  for (int y = 1; y <= map.height(); ++y)
    for (int x = 1; x <= map.width(); ++x)
      if (map.is({x, y}, battle::FENCE)) addDiamond(mesh, core::Cell{x, y}, WHOLE_CELL, BREAKS);
  for (const battle::Building& house : map.buildings())
    if (house.type->room > 0 && !house.isDestroyed)
      for (const core::Cell cell : map.entrances(house)) addDiamond(mesh, cell, WHOLE_CELL, ENTRANCE);
}

}
