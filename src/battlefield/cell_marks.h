// Debug drawings on the cells of a battle's map: text and coloured diamonds.
#pragma once
#include <functional>
#include <string>

#include "battlefield/field.h"

namespace battlefield {

void addDiamond(engine::Mesh&, Vec at, Vec size, engine::Colour);
inline void addDiamond(engine::Mesh& mesh, core::Cell cell, Vec size, engine::Colour colour) {
  addDiamond(mesh, toVec(core::centre(cell)), size, colour);
}
constexpr Vec WHOLE_CELL{64, 32};

// Writes the text from `label` on each cell. Hidden while the zoom is less than `leastZoom`.
class CellLabels : public engine::Group {
 public:
  CellLabels(engine::Parent, Field&, float leastZoom, float letters,
             std::function<std::string(core::Cell)> label);

 private:
  void show();
  Field& field;
  const float leastZoom, letters;
  const std::function<std::string(core::Cell)> label;
  engine::Rect built{};
};

// Shows each cell's column and row, cells with fences and other things that break (yellow), and cells from
// which soldiers enter houses (blue).
class CellMarks : public engine::Group {
 public:
  CellMarks(engine::Parent, Field&);

 private:
  void show();
  Field& field;
  engine::Mesh& mesh;
};

}
