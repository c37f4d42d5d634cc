/*
 * Turns what a developer types into a LevelChoice and hands it to the callback. Missions are
 * looked up in the dictionary at once, while online maps go through a fetch that answers with a
 * file name. In both cases, a level that can't be found leads to a hint instead of the callback.
 */
#include "devtools/level_fields.h"

#include <algorithm>
#include <cstdlib>

#include "battlefield/load_battle.h"
#include "devtools/editor_page.h"
#include "kit/overlays.h"
#include "player/player.h"

namespace devtools {

namespace {
constexpr engine::Ms HINT = 3000;
}

std::string LevelChoice::name(const store::Dictionary& dictionary) const {
  if (!map.empty()) return map;
  const std::string& file = dictionary.missionsOf(isPacked)[mission].map_id;
  return file.empty() ? "mission " + std::to_string(mission) : file;
}

bool LevelChoice::exists(const store::Dictionary& dictionary) const {
  // A named map counts as existing without a lookup; a mission has to be in the dictionary.
  return !map.empty() || dictionary.missionsOf(isPacked).find(mission);
}

bool LevelChoice::isOnlineMap() const {
  // Besides the prefix, a name of digits alone counts, such as "20415". The check for "" is needed
  // because all_of is true for an empty range.
  return map.starts_with("multiplayer") ||
         (!map.empty() && std::ranges::all_of(map, [](char c) { return c >= '0' && c <= '9'; }));
}

LevelChoice levelFrom(const core::StartOptions& options) {
  return {options.text("map"), options.number("mission", 1), options.number("pack") == 1};
}

LevelFields::LevelFields(engine::Parent parent, kit::Context& context, const LevelChoice& shown,
                         std::function<void(const LevelChoice&)> chosen)
    : Group(parent),
      context(context),
      chosen(std::move(chosen)),
      kind(!shown.map.empty() ? 3
           : shown.isPacked   ? 2
                              : 1) {
  addField(*this, {0, 0}, "ID уровня", "", [this](const std::string& text) { choose(text); }, 180);
  addField(
      *this, {0, 66}, "1 - об. / 2 - пак / 3 - мульти", std::to_string(kind),
      [this](const std::string& text) { kind = std::atoi(text.c_str()); }, 180);
}

void LevelFields::choose(const std::string& level) {
  if (level.empty()) return;
  // Copies the level's name, as the answer to a fetch may come after the caller's string is gone.
  const auto refuse = [this, level] {
    app().stage().add<kit::Hint>(context, "There is no map " + level, HINT);
  };
  if (kind != 3) {
    // Text that isn't a number becomes mission 0, and each kind other than 2 and 3 is treated as
    // an ordinary mission.
    const LevelChoice choice{.mission = std::atoi(level.c_str()), .isPacked = kind == 2};
    return choice.exists(context.player.dict) ? chosen(choice) : refuse();
  }
  battlefield::fetchOnlineLevel(*this, context, level, [this, refuse](const std::string& file) {
    if (file.empty())
      refuse();
    else
      chosen({.map = file});
  });
}

}
