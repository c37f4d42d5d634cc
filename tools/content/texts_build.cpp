#include <nlohmann/json.hpp>
#include <set>

#include "core/texts.h"
#include "marks.h"
#include "sheet.h"
#include "texts_build.h"

namespace content {

using nlohmann::ordered_json;

namespace {

const std::filesystem::path FOLDER = "content/texts";

// Filled in by the game itself beside the texts.
const std::set<std::string> RESERVED = {"lang",          "langdb",  "lang_db", "lang_dialog",
                                        "lang_tutorial", "langpic", "country"};

ordered_json read(const std::filesystem::path& root, std::string_view language, Problems& problems) {
  const auto file = FOLDER / (std::string(language) + ".json");
  ordered_json texts;
  try {
    texts = ordered_json::parse(readFile(root / file));
  } catch (const std::exception& error) {
    problems.add(file, 0, {}, error.what());
    return ordered_json::object();
  }
  if (texts.is_object()) return texts;
  problems.add(file, 0, {}, "isn't a JSON object");
  return ordered_json::object();
}

void compare(const std::filesystem::path& file, const std::string& key, const ordered_json& english,
             const ordered_json& text, Problems& problems) {
  if (text.is_array() != english.is_array() || (text.is_array() && text.size() != english.size()))
    return problems.add(file, 0, key, "must be " + std::to_string(english.size()) + " texts, as in English");
  if (text.is_array()) {
    for (std::size_t i = 0; i < text.size(); ++i) compare(file, key, english[i], text[i], problems);
  } else if (!text.is_string() || text.get<std::string>().empty()) {
    problems.add(file, 0, key, "no text");
  } else if (const std::string wrong = compareMarks(english.get<std::string>(), text.get<std::string>());
             !wrong.empty()) {
    problems.add(file, 0, key, wrong);
  }
}

ordered_json inPrint(std::string_view language, ordered_json texts) {
  for (ordered_json& text : texts)
    text =
        text.is_string() ? ordered_json(typeset(language, text.get<std::string>())) : inPrint(language, text);
  return texts;
}

}

void buildTexts(const std::filesystem::path& root, bool isCheck, Translations& translations,
                Problems& problems) {
  const ordered_json english = read(root, "en", problems);
  for (const std::string_view language : core::LANGUAGES) {
    const std::string name = std::string(language) + ".json";
    const auto file = FOLDER / name;
    if (!std::filesystem::exists(root / file)) continue;  // the game shows English
    const ordered_json texts = read(root, language, problems);
    for (const auto& [key, text] : texts.items()) {
      if (RESERVED.contains(key)) problems.add(file, 0, key, "this name is taken");
      if (!english.contains(key))
        problems.add(file, 0, key, "isn't in the English texts");
      else
        compare(file, key, english[key], text, problems);
    }
    for (const auto& [key, text] : english.items())
      if (!texts.contains(key))
        translations.lacks(language, text.is_string() ? text.get<std::string>() : key);
    const auto target = root / "assets/texts" / name;
    const std::string built = inPrint(language, texts).dump(0) + "\n";
    if (!problems.none()) continue;
    if (!isCheck)
      writeFile(target, built);
    else if (readFile(target) != built)
      problems.add("assets/texts/" + name, 0, {}, "is older than its source: run tools/build-content");
  }
}

}
