#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace content {

// Mistakes in the sources, each with the line where it can be corrected.
class Problems {
 public:
  void add(const std::filesystem::path& file, int line, std::string_view column, std::string_view what);
  // For checks of the finished tables: finds the line of the row in its source file.
  void row(std::string_view table, int id, std::string_view column, std::string_view what);
  void table(std::string_view table, std::string_view what) { row(table, 0, {}, what); }

  void remember(std::string_view table, const std::filesystem::path& file, const std::vector<int>& lines);

  const std::vector<std::string>& all() const { return found; }
  bool none() const { return found.empty(); }

 private:
  struct Place {
    std::filesystem::path file;
    std::vector<int> lines;
  };
  std::map<std::string, Place, std::less<>> places;
  std::vector<std::string> found;
};

}
