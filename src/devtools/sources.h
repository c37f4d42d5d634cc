#pragma once
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace devtools {

// The tables of content/dictionary, which are there only when the game runs in its source tree. An editor's
// SAVE writes cells into them and builds the dictionary anew: the next start plays with them.
class Sources {
 public:
  explicit Sources(std::filesystem::path root);  // app().ports().folders.resources
  bool areThere() const;

  struct Cell {
    std::string column, text;  // an empty text: the row has the measured or usual value again
  };
  // Sets these cells in every row that has `value` in the column `key`. Answers what is wrong; then nothing
  // has changed.
  std::string save(std::string_view table, std::string_view key, std::string_view value,
                   const std::vector<Cell>&) const;

 private:
  std::string build() const;
  std::filesystem::path root;
};

}
