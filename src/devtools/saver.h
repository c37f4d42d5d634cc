// What SAVE does in every editor: it prints the values in the form of the tables' cells, and writes those
// that have changed into the sources, so that this game and the next start play with them. In a game without
// sources, or without a window, it only prints: a drive that taps at random must not change the sources.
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
  Saver(engine::Group& controls, kit::Context&);  // tells there how it went
  void print(const std::string& title, const std::string& text) const;

  // Cells for the next save. An untouched value must stay out: a cell of the table holds over what the art
  // tools measured, so a new model would keep the old one's muzzles.
  void change(std::string column, const nlohmann::json& before, const nlohmann::json& now);
  void empty(std::initializer_list<const char*> columns);  // the measured values hold again
  // Into all rows with this value in the column `key`. False: something is wrong, and nothing has changed.
  bool save(std::string_view table, std::string_view key, std::string_view value);

 private:
  void show(const std::string& text, engine::Colour);
  engine::Group& controls;
  kit::Context& context;
  const Sources sources;
  std::vector<Sources::Cell> cells;
  engine::Ref<engine::Text> told;
};

}
