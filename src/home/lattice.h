// The coordinates of the home base's cells.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ports.h"

namespace home {

using engine::Vec;

// A cell is a diamond, 64 screen units wide and 32 high. Columns are 32 units apart, and rows, too. The cells
// of even columns lie 16 units higher than those of odd columns. In saved games, "19-5" is column 19, row 5.
struct BaseCell {
  int column = 0, row = 0;
  bool operator==(const BaseCell&) const = default;
  auto operator<=>(const BaseCell&) const = default;
};

// The search for a road tries the neighbours in this order. If several roads are equally short, the order
// decides which one is built.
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
