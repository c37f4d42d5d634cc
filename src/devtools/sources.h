// Writes cells into the tables of content/dictionary and rebuilds the dictionary from them.
#pragma once
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace devtools {

// The tables only exist if the game runs in its source tree.
class Sources {
 public:
  explicit Sources(std::filesystem::path root);  // root: the folder that contains content/
  bool exist() const;

  struct Cell {
    // If `text` is empty, the dictionary gets the value that was measured on the picture, or a default.
    std::string column, text;
  };
  // Sets these cells in every row with `value` in the column `key`. Returns the error, if any; then nothing
  // has changed.
  std::string save(std::string_view table, std::string_view key, std::string_view value,
                   const std::vector<Cell>&) const;

 private:
  std::filesystem::path root;
};

}
