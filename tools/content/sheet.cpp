/*
 * Reads a text file into a Sheet and reports bad lines to Problems without stopping. The first
 * line that isn't empty gives the columns, and the others become rows of equal width.
 */
#include <fstream>

#include "sheet.h"

namespace content {

namespace {

std::vector<std::string> split(const std::string& line) {
  std::vector<std::string> cells;
  std::size_t start = 0;
  for (std::size_t tab; (tab = line.find('\t', start)) != std::string::npos; start = tab + 1)
    cells.push_back(line.substr(start, tab - start));
  // The rest after the last tab is a cell too, even if it is empty, so a line with two tabs has
  // three cells.
  cells.push_back(line.substr(start));
  return cells;
}

}

Sheet readSheet(const std::filesystem::path& root, const std::filesystem::path& file, Problems& problems) {
  Sheet sheet{file, {}, {}};
  std::ifstream in(root / file);
  if (!in) {
    problems.add(file, 0, {}, "cannot be read");
    return sheet;
  }
  int number = 0;
  for (std::string line; std::getline(in, line);) {
    // Some spreadsheets write a mark before the first line, and another character at the end of each.
    if (++number == 1 && line.starts_with("\xef\xbb\xbf")) line.erase(0, 3);
    if (!line.empty() && line.back() == '\r') line.pop_back();
    // The line has been counted already, so the numbers in messages still match the file.
    if (line.empty()) continue;
    std::vector<std::string> cells = split(line);
    if (sheet.columns.empty()) {
      sheet.columns = std::move(cells);
    } else if (cells.size() > sheet.columns.size()) {
      problems.add(file, number, {}, "more cells than columns");
    } else {
      // After this, each row has a cell for each column, so readers can use a column's index
      // without a test.
      cells.resize(sheet.columns.size());  // empty cells at the end may be missing
      sheet.lines.push_back({number, std::move(cells)});
    }
  }
  if (sheet.columns.empty()) problems.add(file, 1, {}, "no line of column names");
  return sheet;
}

}
