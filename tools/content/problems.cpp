/*
 * Collects mistakes as lines of text such as "units.tsv:5: pic: no text", and finds the source
 * line of a row if remember() was called for its table before.
 */
#include "problems.h"

namespace content {

void Problems::add(const std::filesystem::path& file, int line, std::string_view column,
                   std::string_view what) {
  std::string text = file.generic_string();
  if (line > 0) text.append(":").append(std::to_string(line));
  text += ": ";
  if (!column.empty()) text.append(column).append(": ");
  found.push_back(text.append(what));
}

void Problems::row(std::string_view table, int id, std::string_view column, std::string_view what) {
  const auto place = places.find(table);
  if (place == places.end()) return add(std::string(table), 0, column, what);
  const std::vector<int>& lines = place->second.lines;
  add(place->second.file, id >= 1 && id <= int(lines.size()) ? lines[id - 1] : 0, column, what);
}

void Problems::remember(std::string_view table, const std::filesystem::path& file,
                        const std::vector<int>& lines) {
  places[std::string(table)] = {file, lines};
}

}
