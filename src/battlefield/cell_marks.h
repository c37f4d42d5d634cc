#pragma once
#include <functional>
#include <string>

#include "battlefield/field.h"

// For engineers: what the cells of a battle's map are.
namespace battlefield {

void addDiamond(engine::Mesh&, Vec at, Vec size, engine::Colour);
inline void addDiamond(engine::Mesh& mesh, core::Cell cell, Vec size, engine::Colour colour) {
  addDiamond(mesh, toVec(core::centre(cell)), size, colour);
}
constexpr Vec WHOLE_CELL{64, 32};

// Words on the cells in view, from that zoom on in which they can be read.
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

// Each cell's column and row, the cells under things that break (yellow), and from where soldiers enter
// houses (blue).
class CellMarks : public engine::Group {
 public:
  CellMarks(engine::Parent, Field&);

 private:
  void show();
  Field& field;
  engine::Mesh& mesh;
};

}
