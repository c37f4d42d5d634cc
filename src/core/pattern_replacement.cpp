/*
 * Searches the map for each pattern and overwrites every match in place. The order of the patterns
 * matters, because each one works on the result of those before it.
 */
#include "core/pattern_replacement.h"

namespace core {

namespace {

bool matchesAt(std::string_view piece, const std::vector<std::string>& map, std::size_t y, std::size_t x) {
  // Rows below the map never match, so a pattern of three rows can't be found from the last two
  // rows on.
  return y < map.size() && x <= map[y].size() && std::string_view(map[y]).substr(x, piece.size()) == piece;
}

}

void replacePatterns(std::vector<std::string>& map, std::span<const PatternReplacement> replacements) {
  for (const PatternReplacement& replacement : replacements)
    for (std::size_t y = 0; y < map.size(); ++y) {
      const std::size_t first = map[y].find('X');
      if (first == std::string::npos) continue;
      for (std::size_t x = first; x + replacement.find[0].size() <= map[y].size(); ++x) {
        bool isFound = true;
        for (std::size_t row = 0; row < replacement.find.size() && isFound; ++row)
          isFound = matchesAt(replacement.find[row], map, y + row, x);
        if (!isFound) continue;
        // Rows of `put` that would lie below the map are left out. Pieces as long as those in
        // `find` keep the width of the rows.
        for (std::size_t row = 0; row < replacement.put.size() && y + row < map.size(); ++row)
          map[y + row].replace(x, replacement.put[row].size(), replacement.put[row]);
      }
    }
}

}
