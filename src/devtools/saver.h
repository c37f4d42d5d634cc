// Saves the values of all editors. It logs them as table cells, and writes the changed ones into the sources,
// so that this game and the next start use them. Without sources it only logs them, and also without a
// window unless save=1 is given: scripts that tap at random must not change the sources.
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

  // Adds a cell to the next save if its value has changed. A saved value replaces the one that the art tools
  // measure, even if the picture changes later.
  void change(std::string column, const nlohmann::json& before, const nlohmann::json& now);
  void empty(std::initializer_list<const char*> columns);  // uses the measured values again
  // Writes to all rows with this value in the column `key`. Returns false if the cells couldn't be written.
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
