/*
 * Edits tab-separated tables as text. `Sources::save` reads a table, lets `withCells` replace
 * cells in the matching rows, writes the file and rebuilds the dictionary from the folder. If the
 * rebuild reports problems, the former text is written back. The helpers address a cell by its
 * column number, which they find in the first line, the titles.
 */
#include "devtools/sources.h"

#include <algorithm>

#include "content/dictionary_update.h"
#include "engine/files.h"

namespace devtools {

namespace {

// The start and length of a cell in a line. Missing tabs at the end of a short line are added.
std::pair<std::size_t, std::size_t> cellIn(std::string& line, std::size_t number) {
  // For the line "a", tab, "b" and number 3, the start moves to 2, then to 4 and 5 as two tabs are
  // added. The result is an empty cell at 5. The line really grows, so the caller can write there.
  std::size_t start = 0;
  for (; number > 0; --number) {
    const std::size_t tab = line.find('\t', start);
    if (tab == std::string::npos) line += '\t';
    start = tab == std::string::npos ? line.size() : tab + 1;
  }
  // The last cell has no tab after it. `find` then returns `npos`, and `min` makes the cell end
  // with the line.
  return {start, std::min(line.find('\t', start), line.size()) - start};
}

// Returns the number of the named column. A missing one is added at the end of the titles: with
// two columns there, the new one gets number 2.
std::size_t columnOf(std::string& titles, std::string_view name) {
  const auto count = std::size_t(std::ranges::count(titles, '\t')) + 1;
  for (std::size_t number = 0; number < count; ++number) {
    const auto [start, length] = cellIn(titles, number);
    if (titles.compare(start, length, name) == 0) return number;
  }
  titles += '\t' + std::string(name);
  return count;
}

std::vector<std::string> linesOf(const std::string& text) {
  std::vector<std::string> lines;
  // The `<=` keeps an empty last line when the text ends in a line break, so joining the lines
  // restores that break. It also gives one empty line for an empty text, so `lines.front()`
  // exists.
  for (std::size_t start = 0, end; start <= text.size(); start = end + 1) {
    end = std::min(text.find('\n', start), text.size());
    lines.push_back(text.substr(start, end - start));
  }
  return lines;
}

// Returns the table with these cells in every row that has `value` in the column `key`, or "" if none has it.
std::string withCells(const std::string& table, std::string_view key, std::string_view value,
                      const std::vector<Sources::Cell>& cells) {
  std::vector<std::string> lines = linesOf(table);
  const std::size_t named = columnOf(lines.front(), key);
  bool isFound = false;
  for (std::size_t row = 1; row < lines.size(); ++row) {
    if (lines[row].empty()) continue;
    // `cellIn` may add tabs, so it works on a copy. Rows that don't match keep their exact text.
    std::string line = lines[row];
    const auto [start, length] = cellIn(line, named);
    if (line.compare(start, length, value) != 0) continue;
    isFound = true;
    for (const Sources::Cell& cell : cells) {
      // The position is found anew for each cell, because the previous replacement may have
      // shifted what follows. `columnOf` may also add a title here.
      const auto [from, count] = cellIn(line, columnOf(lines.front(), cell.column));
      line.replace(from, count, cell.text);
    }
    lines[row] = line;
  }
  std::string changed;
  for (const std::string& line : lines) changed += (changed.empty() ? "" : "\n") + line;
  return isFound ? changed : "";
}

}

Sources::Sources(std::filesystem::path root) : root(std::move(root)) {}
bool Sources::exist() const { return std::filesystem::exists(root / "content/dictionary"); }

std::string Sources::save(std::string_view table, std::string_view key, std::string_view value,
                          const std::vector<Cell>& cells) const {
  const auto file = root / "content/dictionary" / std::string(table).append(".tsv");
  if (!std::filesystem::exists(file)) return file.filename().string() + " isn't there";
  // Such a character would split the cell into two columns or rows. This is checked before
  // anything is written.
  for (const Cell& cell : cells)
    if (cell.text.find_first_of("\t\n\r") != std::string::npos) return cell.column + ": a tab or line break";

  // An unreadable file counts as empty. It has no rows, so the save ends below with the "no row"
  // message and writes nothing.
  const std::string before = engine::readFile(file).value_or("");
  const std::string after = withCells(before, key, value, cells);
  if (after.empty()) return "no row has " + std::string(value) + " as " + std::string(key);
  if (!engine::writeFile(file, after)) return "Can't write " + file.string();
  content::Problems problems;
  content::Translations translations(root, "content/dictionary/translations", problems);
  // The rebuild reads the tables from the folder, so the new text has to be on disk before it can
  // be checked.
  content::updateDictionary(root, false, translations, problems);
  if (problems.none()) return {};
  const bool isRestored = engine::writeFile(file, before);
  return problems.all().front() + (isRestored ? "" : "; and " + file.string() + " can't be restored");
}

}
