// The coordinates of the home base's cells.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ports.h"

namespace home {

using engine::Vec;

// The base has a grid of its own. Its columns and rows are 32 screen units apart, and even columns lie half a
// cell higher. Cells are diamonds of 64 × 32 that touch their neighbours in the next columns. Saved games
// write a cell as "19-5".
struct BaseCell {
  int column = 0, row = 0;
  bool operator==(const BaseCell&) const = default;
  auto operator<=>(const BaseCell&) const = default;
};

// The order in which searches try the neighbours. It decides between roads of equal length.
enum class Way { upLeft, downLeft, upRight, downRight };
constexpr Way WAYS[] = {Way::upLeft, Way::downLeft, Way::upRight, Way::downRight};

BaseCell neighbour(BaseCell, Way);
std::optional<Way> wayTo(BaseCell from, BaseCell to);  // nothing unless they are neighbours
Vec centre(BaseCell);
std::string text(BaseCell);
std::optional<BaseCell> parseCell(std::string_view);

// The cells under a building of w × h cells: w counts from the top cell down-left, h down-right.
std::vector<BaseCell> footprint(BaseCell top, int w, int h);
Vec footprintCentre(BaseCell top, int w, int h);

// The cells of the fence around a base of this size. It has gaps for the fixed roads.
std::vector<BaseCell> fence(int baseSize);

}
