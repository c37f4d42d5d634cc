/*
 * Applies each scheme in turn to the whole map, row by row and from left to right. It writes into
 * the map that it is searching, so later positions and later schemes see the letters already
 * replaced.
 */
#include "core/matrix_replace.h"

namespace core {

namespace {

bool stands(std::string_view piece, const std::vector<std::string>& map, std::size_t y, std::size_t x) {
  // substr() throws if it starts beyond the end, hence the test of `x`; a piece that sticks out at
  // the right simply doesn't match.
  return y < map.size() && x <= map[y].size() && std::string_view(map[y]).substr(x, piece.size()) == piece;
}

}

void matrixReplace(std::vector<std::string>& map, std::span<const Scheme> schemes) {
  for (const Scheme& scheme : schemes)
    for (std::size_t y = 0; y < map.size(); ++y) {
      const std::size_t first = map[y].find('X');
      if (first == std::string::npos) continue;
      for (std::size_t x = first; x + scheme.find[0].size() <= map[y].size(); ++x) {
        bool isFound = true;
        for (std::size_t row = 0; row < scheme.find.size() && isFound; ++row)
          isFound = stands(scheme.find[row], map, y + row, x);
        if (!isFound) continue;
        for (std::size_t row = 0; row < scheme.put.size() && y + row < map.size(); ++row)
          map[y + row].replace(x, scheme.put[row].size(), scheme.put[row]);
      }
    }
}

}
