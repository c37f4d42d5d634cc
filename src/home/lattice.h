#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ports.h"

namespace home {

using engine::Vec;

// The base stands on a lattice of its own: columns 32 apart, rows 32 apart,
// even columns half a cell higher. Cells are diamonds of 64 x 32 that touch their
// neighbours in the two columns beside them. Saved games write a cell as "19-5".
struct BaseCell {
  int column = 0, row = 0;
  bool operator==(const BaseCell&) const = default;
  auto operator<=>(const BaseCell&) const = default;
};

// In this order every search looks around, so it decides which of two equally long roads is built.
enum class Way { upLeft, downLeft, upRight, downRight };
constexpr Way WAYS[] = {Way::upLeft, Way::downLeft, Way::upRight, Way::downRight};

BaseCell neighbour(BaseCell, Way);
std::optional<Way> wayTo(BaseCell from, BaseCell to);  // nothing unless they are neighbours
Vec centre(BaseCell);
std::string text(BaseCell);
std::optional<BaseCell> parseCell(std::string_view);

// A building of w x h cells: w lines, each one step down-left of the last, of h cells running down-right.
std::vector<BaseCell> footprint(BaseCell top, int w, int h);
Vec footprintCentre(BaseCell top, int w, int h);

// The cells of the fence round a base of this size. Gaps stay open where the fixed roads pass.
std::vector<BaseCell> fence(int baseSize);

}
