// Builds the dictionary and the texts that the game loads from the sources in content/.
//
//   content [--check] [--missing LANGUAGE] [--unused] [ROOT]

#include <cstring>
#include <iostream>

#include "checks.h"
#include "core/texts.h"
#include "dictionary_build.h"
#include "problems.h"
#include "sheet.h"
#include "texts_build.h"
#include "translations.h"

int main(int count, char** arguments) {
  std::filesystem::path root = ".";
  bool isCheck = false, showsUnused = false;
  std::string missing;
  for (int i = 1; i < count; ++i) {
    const std::string_view argument = arguments[i];
    if (argument == "--check") {
      isCheck = true;
    } else if (argument == "--unused") {
      showsUnused = true;
    } else if (argument == "--missing" && i + 1 < count) {
      missing = arguments[++i];
    } else if (argument.starts_with("-")) {
      std::cerr << "usage: content [--check] [--missing LANGUAGE] [--unused] [ROOT]\n"
                   "  --check     checks the sources, writes nothing\n"
                   "  --missing   lists the dictionary's texts that the language shows in English\n"
                   "  --unused    lists translations that no table needs any more\n";
      return 2;
    } else {
      root = argument;
    }
  }

  const auto target = root / "data/main.db", draft = root / "data/main.db.new";
  content::Problems problems;
  content::Translations translations(root, "content/dictionary/translations", problems);
  std::filesystem::create_directories(target.parent_path());
  std::filesystem::remove(draft);
  try {
    content::buildDictionary(root, draft, translations, problems);
    if (problems.none()) content::checkDictionary(root, draft, problems);
  } catch (const std::exception& error) {
    problems.add("data/main.db", 0, {}, error.what());
  }
  content::buildTexts(root, isCheck, problems);

  if (!missing.empty()) std::cout << translations.missing(missing);
  if (showsUnused) std::cout << translations.unused();
  if (problems.none() && !isCheck) content::writeFile(target, content::readFile(draft));
  std::filesystem::remove(draft);

  for (const std::string& problem : problems.all()) std::cerr << problem << '\n';
  if (!problems.none()) {
    std::cerr << problems.all().size() << " problems; nothing was built\n";
    return 1;
  }
  if (missing.empty() && !showsUnused)
    for (const std::string_view language : core::LANGUAGES)
      if (const int gaps = translations.missingCount(language))
        std::cout << language << ": " << gaps << " texts of the dictionary still in English\n";
  return 0;
}
