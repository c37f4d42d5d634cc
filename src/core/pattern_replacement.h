// Pattern replacement on a grid of letters. Battles smooth the edges of the fog with it.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace core {

// Wherever the map contains `find`, `put` replaces it. "X" is fog, "O" is clear; other letters are fog with
// one corner cut off.
struct PatternReplacement {
  std::vector<std::string_view> find, put;  // one to three rows of equal length
};

// Applies the patterns one after another to the whole map. In each row, the search begins at the first "X".
// Rows without an "X" are skipped.
void replacePatterns(std::vector<std::string>& map, std::span<const PatternReplacement>);

}
