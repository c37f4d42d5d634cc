// Saves what a developer has changed in an editor: writes it into the tables of content/dictionary, and loads
// the new dictionary into the running game. With --headless, it writes only if save=1 is given, because scripts
// that tap at random must not change the tables.
#pragma once
#include <initializer_list>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "devtools/sources.h"
#include "kit/context.h"

namespace devtools {

class Saver {
 public:
  Saver(engine::Group& controls, kit::Context&);  // `controls`: where the result is shown
  void print(const std::string& title, const std::string& text) const;

  // Adds a cell of the table to the next save if its value has changed. The saved value counts from then on,
  // even if the art tools measure another one on the picture.
  void changeCell(std::string column, const nlohmann::json& before, const nlohmann::json& after);
  void clearCells(std::initializer_list<const char*> columns);  // the next save empties these cells
  // Writes the cells into every row that has `value` in the column `key`. False: nothing could be written.
  bool save(std::string_view table, std::string_view key, std::string_view value);

 private:
  void show(const std::string& text, engine::Level = engine::Level::info);
  engine::Group& controls;
  kit::Context& context;
  const Sources sources;
  std::vector<Sources::Cell> cells;
  engine::Ref<engine::Text> message;
};

}
