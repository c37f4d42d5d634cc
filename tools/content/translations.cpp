/*
 * Loads the translations of each language and the list of names, then answers get() from them.
 * Each lookup also leaves a trace: a line that was found is marked as used, and a text without a
 * translation becomes a gap. So missing() and unused() are complete only after all lookups, and
 * after buildTexts() has added its own gaps.
 */
#include "translations.h"

#include "core/texts.h"
#include "marks.h"
#include "sheet.h"

namespace content {

Translations::Translations(const std::filesystem::path& root, const std::filesystem::path& folder,
                           Problems& problems) {
  const auto read = [&](Lines& lines, const std::string& name, bool hasText) {
    const auto file = folder / name;
    if (!std::filesystem::exists(root / file)) return;
    const Sheet sheet = readSheet(root, file, problems);
    for (const Sheet::Line& line : sheet.lines) {
      // readSheet() gives each row a cell for each column, so the first one exists.
      const std::string& english = line.cells[0];
      if (hasText && (line.cells.size() < 2 || line.cells[1].empty())) {
        problems.add(file, line.number, {}, "no translation of \"" + english + "\"");
        continue;
      }
      const std::string text = hasText ? line.cells[1] : english;
      // The file name gives the language: "fr.tsv" is typeset as French, while "names" changes
      // nothing. If a text stands there twice, the first line is kept.
      if (!lines.emplace(english, Line{typeset(file.stem().string(), text), line.number}).second)
        problems.add(file, line.number, {}, "translated twice: \"" + english + "\"");
      if (const std::string wrong = compareMarks(english, text); !wrong.empty())
        problems.add(file, line.number, {}, wrong);
    }
  };
  read(names, "names.tsv", false);
  // The index creates an entry even if the language has no file. get() needs it, because it uses
  // the result of find() without a test.
  for (const std::string_view language : core::LANGUAGES)
    if (language != "en") read(languages[std::string(language)], std::string(language) + ".tsv", true);
}

// May return a reference to `english` itself, so the argument must live as long as the result is
// used. The language must be "en" or one of core::LANGUAGES.
const std::string& Translations::get(const std::string& english, std::string_view language) {
  if (language == "en" || english.empty()) return english;
  Lines& lines = languages.find(language)->second;
  if (const auto line = lines.find(english); line != lines.end()) {
    line->second.isUsed = true;
    return line->second.text;
  }
  // A name is the same in each language, so it is used but is no gap.
  if (const auto name = names.find(english); name != names.end())
    name->second.isUsed = true;
  else
    lacks(language, english);
  return english;
}

void Translations::lacks(std::string_view language, const std::string& english) {
  // Sets ignore repetitions, so a text that many rows share is listed once.
  gaps[english].emplace(language);
}

std::string Translations::missing(const std::string& language) const {
  std::string list;
  for (const auto& [text, languages] : gaps)
    if (languages.contains(language)) list += text + "\n";
  return list;
}

std::string Translations::missing() const {
  std::string list;
  for (const auto& [text, languages] : gaps) {
    for (const std::string& language : languages) list += language + ' ';
    list += "\"" + text + "\"\n";
  }
  return list;
}

std::string Translations::unused() const {
  std::string list;
  // Gives lines such as "fr.tsv:12: Tank", with the line to delete.
  const auto add = [&](const std::string& name, const Lines& lines) {
    for (const auto& [text, line] : lines)
      if (!line.isUsed) list += name + ".tsv:" + std::to_string(line.number) + ": " + text + "\n";
  };
  add("names", names);
  for (const auto& [language, lines] : languages) add(language, lines);
  return list;
}

}
