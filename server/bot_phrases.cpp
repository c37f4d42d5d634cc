#include "server/bot_phrases.h"

#include <nlohmann/json.hpp>

#include "api/text.h"
#include "core/texts.h"
#include "engine/files.h"

namespace server {

const std::vector<std::string>& BotPhrases::in(std::string_view language) {
  const bool isKnown = std::ranges::find(core::LANGUAGES, language) != std::end(core::LANGUAGES);
  const std::string name(isKnown ? language : "en");
  const auto [phrases, isNew] = byLanguage.try_emplace(name);
  const auto file = isNew ? engine::readFile(folder / (name + ".json")) : std::nullopt;
  if (const auto texts = file ? api::parseJson(*file, 4 << 20) : std::nullopt;
      texts && texts->is_object() && texts->contains("commanders_say"))
    api::read((*texts)["commanders_say"], phrases->second);
  // The texts of a language may not be complete.
  return phrases->second.empty() && name != "en" ? in("en") : phrases->second;
}

}
