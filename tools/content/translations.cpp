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
      const std::string& english = line.cells[0];
      if (hasText && (line.cells.size() < 2 || line.cells[1].empty())) {
        problems.add(file, line.number, {}, "no translation of \"" + english + "\"");
        continue;
      }
      const std::string text = hasText ? line.cells[1] : english;
      if (!lines.emplace(english, Line{typeset(file.stem().string(), text), line.number}).second)
        problems.add(file, line.number, {}, "translated twice: \"" + english + "\"");
      if (const std::string wrong = compareMarks(english, text); !wrong.empty())
        problems.add(file, line.number, {}, wrong);
    }
  };
  read(names, "names.tsv", false);
  for (const std::string_view language : core::LANGUAGES)
    if (language != "en") read(languages[std::string(language)], std::string(language) + ".tsv", true);
}

const std::string& Translations::get(const std::string& english, std::string_view language) {
  if (language == "en" || english.empty()) return english;
  Lines& lines = languages.find(language)->second;
  if (const auto line = lines.find(english); line != lines.end()) {
    line->second.isUsed = true;
    return line->second.text;
  }
  if (const auto name = names.find(english); name != names.end())
    name->second.isUsed = true;
  else
    lacks(language, english);
  return english;
}

void Translations::lacks(std::string_view language, const std::string& english) {
  ++gaps[std::string(language)][english];
}

std::string Translations::missing(std::string_view language) const {
  std::string list;
  if (const auto texts = gaps.find(language); texts != gaps.end())
    for (const auto& [text, times] : texts->second) list += text + "\n";
  return list;
}

int Translations::missingCount(std::string_view language) const {
  const auto texts = gaps.find(language);
  return texts == gaps.end() ? 0 : int(texts->second.size());
}

std::string Translations::unused() const {
  std::string list;
  const auto add = [&](const std::string& name, const Lines& lines) {
    for (const auto& [text, line] : lines)
      if (!line.isUsed) list += name + ".tsv:" + std::to_string(line.number) + ": " + text + "\n";
  };
  add("names", names);
  for (const auto& [language, lines] : languages) add(language, lines);
  return list;
}

}
