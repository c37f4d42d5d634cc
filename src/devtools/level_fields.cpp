#include "devtools/level_fields.h"

#include <algorithm>
#include <cstdlib>

#include "battlefield/opening.h"
#include "devtools/editor_page.h"
#include "player/player.h"

namespace devtools {

std::string LevelChoice::name(const store::Dictionary& dictionary) const {
  return map.empty() ? dictionary.missionsOf(isPacked)[mission].map_id : map;
}

LevelChoice levelFrom(const core::StartWords& words) {
  return {words.text("map"), words.number("mission", 1), words.number("pack") == 1};
}

LevelFields::LevelFields(engine::Parent parent, kit::Context& context,
                         std::function<void(const LevelChoice&)> chosen)
    : Group(parent), context(context), chosen(std::move(chosen)) {
  addField(*this, {0, 0}, "ID уровня", "", [this](const std::string& text) { choose(text); }, 180);
  addField(
      *this, {0, 66}, "1 - об. / 2 - пак / 3 - мульти", "",
      [this](const std::string& text) { kind = std::atoi(text.c_str()); }, 180);
}

void LevelFields::choose(const std::string& level) {
  if (level.empty()) return;
  if (kind != 3) return chosen({.mission = std::max(1, std::atoi(level.c_str())), .isPacked = kind == 2});
  battlefield::fetchOnlineLevel(*this, context, level, [this, level](const std::string& file) {
    if (file.empty()) return app().log("There is no online map \"" + level + "\"", engine::Level::warning);
    chosen({.map = file});
  });
}

}
