#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "problems.h"

namespace content {

// A table in a text file: a line of column names, then a line for each row, with tabs between the cells.
// There is no quoting, so a cell can't contain tabs or line breaks.
struct Sheet {
  struct Line {
    int number = 0;  // in the file, from 1
    std::vector<std::string> cells;
  };
  std::filesystem::path file;
  std::vector<std::string> columns;
  std::vector<Line> lines;
};

Sheet readSheet(const std::filesystem::path& root, const std::filesystem::path& file, Problems&);

}
