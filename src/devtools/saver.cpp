/*
 * Collects changed cells until `save` writes them through `Sources` and gives the player a newly
 * loaded dictionary. An editor calls `changeCell` or `clearCells` as often as it needs, then
 * `save` once for a table row. Each outcome goes to the log and to a line on the screen that
 * fades.
 */
#include "devtools/saver.h"

#include "player/player.h"
#include "store/dictionary.h"

namespace devtools {

Saver::Saver(engine::Group& controls, kit::Context& context)
    : controls(controls), context(context), sources(controls.app().ports().folders.resources) {}

void Saver::print(const std::string& title, const std::string& text) const {
  controls.app().log(title.empty() ? text : title + "\t" + text);
}

void Saver::changeCell(std::string column, const nlohmann::json& before, const nlohmann::json& after) {
  // A string is stored as it is, because `dump` would put quotes around it. Other values are
  // stored as JSON text, so the number 12 becomes 12.
  if (before != after)
    cells.push_back({std::move(column), after.is_string() ? after.get<std::string>() : after.dump()});
}

void Saver::clearCells(std::initializer_list<const char*> columns) {
  for (const char* column : columns) cells.push_back({column, ""});
}

bool Saver::save(std::string_view table, std::string_view key, std::string_view value) {
  // The list is emptied before the checks, so that cells of a failed save don't slip into the next
  // one, which may concern another table.
  const std::vector<Sources::Cell> changed = std::exchange(cells, {});
  if (!sources.exist()) {
    show("There are no sources here: the values are only printed");
    return false;
  }
  if (!context.changesSources) {
    show("Without a window the values are only printed; save=1 behind the scene allows it to save");
    return false;
  }
  if (changed.empty()) {
    show("Nothing has changed");
    // Having nothing to write counts as success.
    return true;
  }
  const std::string problem = sources.save(table, key, value, changed);
  if (!problem.empty()) {
    show(problem, engine::Level::warning);
    return false;
  }
  // This comes after the save has succeeded, so a rejected change leaves the running game with its
  // old dictionary.
  context.player.replaceDictionary(
      store::Dictionary(controls.app().ports().folders.resources / "data/main.db", context.player.edition,
                        context.texts.language));
  std::string columns;
  for (const auto& cell : changed) columns += ' ' + cell.column;
  show("Saved in " + std::string(table) + ":" + columns);
  return true;
}

void Saver::show(const std::string& text, engine::Level level) {
  controls.app().log(text, level);
  const engine::Colour colour = level == engine::Level::info ? engine::Colour{} : engine::rgb(0xff6050);
  const auto& stage = controls.app().stage();
  auto& line = controls.add<engine::Text>(
      text,
      engine::TextStyle{.size = 22, .colour = colour, .width = stage.width - 400, .shadow = engine::rgb(0)});
  line.place({stage.width / 2, 130});
  // Both lines would stand in the same place, so the earlier one goes at once.
  if (message) message->remove();
  message = line;
  // The line stays for 5 seconds, fades for half a second and is then removed.
  line.to({.alpha = 0}, {.time = 500, .delay = 5000}, [&line] { line.remove(); });
}

}
