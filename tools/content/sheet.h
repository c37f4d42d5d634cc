#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "problems.h"

namespace content {

// A table as people write it: a line of column names, then a line for each row, cells parted by tabs. There
// is no quoting, so a cell holds neither tab nor line break.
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

std::string readFile(const std::filesystem::path&);
// Writes only what has changed, so that builds which look at file times have nothing to do.
bool writeFile(const std::filesystem::path&, const std::string& content);

}
