#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace core {

// Rewrites a map of letters by patterns: wherever the rows of `find` stand,
// `put` is written over them. Battles soften the edges of the fog with it,
// from "X" (fog) and "O" (clear) to the letters of the edge pictures.
struct Scheme {
  std::vector<std::string_view> find, put;  // one to three rows of equal length
};

// Earlier schemes come first over the whole map.
// A row is searched from its first "X" on. No scheme may create an "X".
void matrixReplace(std::vector<std::string>& map, std::span<const Scheme>);

}
