/*
 * Builds one file of interface texts per language from a single source. read() parses the source,
 * compare() holds each translation against the English text, and inPrint() typesets what is
 * written. All checks come first, and nothing is written if `problems` has an entry, even one from
 * before this call. Texts that a language lacks go to Translations and not into the file.
 */
#include <algorithm>
#include <nlohmann/json.hpp>
#include <set>

#include "core/texts.h"
#include "engine/files.h"
#include "marks.h"
#include "texts_build.h"

namespace content {

using nlohmann::ordered_json;

namespace {

const std::filesystem::path SOURCE = "content/texts.json";

const std::set<std::string> RESERVED = {"lang",          "langdb",  "lang_db", "lang_dialog",
                                        "lang_tutorial", "langpic", "country"};

// A missing file is read as an empty text, which the parser refuses. Each such error becomes a
// problem, and the empty object returned lets the caller go on to its test for problems.
ordered_json read(const std::filesystem::path& root, Problems& problems) try {
  std::set<std::string> keys;
  // The parsed object has each key once, so a repeated key can be noticed only during parsing.
  // Depth 1 is the outer object; returning true keeps every value.
  const auto notice = [&](int depth, ordered_json::parse_event_t event, const ordered_json& parsed) {
    if (depth == 1 && event == ordered_json::parse_event_t::key && !keys.insert(parsed).second)
      problems.add(SOURCE, 0, parsed.get<std::string>(), "stands there twice");
    return true;
  };
  return ordered_json::parse(engine::readFile(root / SOURCE).value_or(""), notice);
} catch (const std::exception& error) {
  problems.add(SOURCE, 0, {}, error.what());
  return ordered_json::object();
}

void compare(const std::string& place, const ordered_json& english, const ordered_json& text,
             Problems& problems) {
  // The sizes must be equal before the loop below uses the same index in both arrays.
  if (text.is_array() != english.is_array() || (text.is_array() && text.size() != english.size()))
    return problems.add(SOURCE, 0, place,
                        "must be " + std::to_string(english.size()) + " texts, as in English");
  if (text.is_array()) {
    for (std::size_t i = 0; i < text.size(); ++i) compare(place, english[i], text[i], problems);
  } else if (!text.is_string() || text.get<std::string>().empty()) {
    problems.add(SOURCE, 0, place, "no text");
  } else if (const std::string wrong = compareMarks(english.get<std::string>(), text.get<std::string>());
             !wrong.empty()) {
    problems.add(SOURCE, 0, place, wrong);
  }
}

// Works on its own copy. A value that isn't a string is a list of texts, and is handled by a call
// for its elements.
ordered_json inPrint(std::string_view language, ordered_json texts) {
  for (ordered_json& text : texts)
    text =
        text.is_string() ? ordered_json(typeset(language, text.get<std::string>())) : inPrint(language, text);
  return texts;
}

}

void buildTexts(const std::filesystem::path& root, bool isCheck, Translations& translations,
                Problems& problems) {
  const ordered_json all = read(root, problems);
  for (const auto& [key, texts] : all.items()) {
    if (RESERVED.contains(key)) problems.add(SOURCE, 0, key, "this name is taken");
    if (!texts.contains("en")) {
      problems.add(SOURCE, 0, key, "isn't there in English");
      continue;
    }
    for (const auto& [language, text] : texts.items())
      if (std::ranges::count(core::LANGUAGES, language))
        compare(key + ", " + language, texts["en"], text, problems);
      else
        problems.add(SOURCE, 0, key, "the game has no language " + language);
  }
  // The code below relies on the checks: each key has an English text to fall back on.
  if (!problems.none()) return;

  for (const std::string_view language : core::LANGUAGES) {
    const std::string name = std::string(language) + ".json";
    ordered_json texts = ordered_json::object();
    for (const auto& [key, text] : all.items())
      if (text.contains(language))
        texts[key] = text[language];
      else  // the game shows the English text
        translations.lacks(language, text["en"].is_string() ? text["en"].get<std::string>() : key);
    const auto target = root / "assets/texts" / name;
    // The keys keep the order of the source, so the same source gives the same bytes, and a check
    // can simply compare. A target that can't be read also differs from `built`.
    const std::string built = inPrint(language, texts).dump(0) + "\n";
    if (isCheck ? engine::readFile(target) != built : !engine::writeFile(target, built))
      problems.add("assets/texts/" + name, 0, {},
                   isCheck ? "is older than its source: run tools/build-content" : "can't be written");
  }
}

}
