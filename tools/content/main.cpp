// Reads the sources in content/, and builds the dictionary and the texts that the game loads.

#include <algorithm>
#include <iostream>
#include <optional>

#include "checks.h"
#include "dictionary_build.h"
#include "engine/files.h"
#include "pictures.h"
#include "problems.h"
#include "store/sqlite.h"
#include "texts_build.h"
#include "translations.h"

namespace {

constexpr const char* USAGE =
    "build-content [--check] [--missing LANGUAGE] [--unused] [--pictures]\n"
    "Builds data/main.db and assets/texts/ from content/. Run it in the folder that contains content/.\n"
    "  --check     only checks the sources, and that the built files are up to date\n"
    "  --missing   lists the texts that have no translation into a language: de\n"
    "  --unused    lists translations that no table needs any more\n"
    "  --pictures  lists the missing pictures that the tables name\n";

struct Options {
  bool isCheck = false, unused = false, pictures = false;
  std::string missing;
  bool isList() const { return unused || pictures || !missing.empty(); }
};

std::optional<Options> read(int count, char** words) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string_view word = words[i];
    if (word == "--check")
      options.isCheck = true;
    else if (word == "--unused")
      options.unused = true;
    else if (word == "--pictures")
      options.pictures = true;
    else if (word == "--missing" && i + 1 < count)
      options.missing = words[++i];
    else
      return {};
  }
  return options;
}

// Compares the contents, because other versions of SQLite write the same rows in other bytes.
bool holdTheSame(const std::filesystem::path& a, const std::filesystem::path& b) try {
  store::Database both(a, store::Database::readOnly);
  store::Statement join(both, "ATTACH ? AS other");
  const std::string other = b.string();
  join.bind(0, other);
  join.run();
  std::vector<std::string> tables{"sqlite_master"};
  store::Statement names(both, "SELECT name FROM sqlite_master WHERE type = 'table'");
  while (names.step()) tables.emplace_back(names.text(0));
  return std::ranges::all_of(tables, [&](const std::string& table) {
    const std::string what = table == "sqlite_master" ? "SELECT name, sql FROM " : "SELECT * FROM ",
                      one = what + "main." + table, two = what + "other." + table;
    return both.number("SELECT count(*) FROM (" + one + " EXCEPT " + two + ")") == 0 &&
           both.number("SELECT count(*) FROM (" + two + " EXCEPT " + one + ")") == 0;
  });
} catch (const store::DatabaseError&) {
  return false;  // missing or damaged
}

}

int main(int count, char** words) {
  const std::optional<Options> options = read(count, words);
  if (!options) {
    std::cerr << USAGE;
    return 2;
  }
  const std::filesystem::path root = ".", target = "data/main.db";
  const content::Draft draft;
  content::Problems problems;
  content::Translations translations(root, "content/dictionary/translations", problems);
  try {
    content::buildDictionary(root, draft.file, translations, problems);
    if (problems.none()) {
      content::checkDictionary(draft.file, problems);
      content::checkPictures(root, draft.file, problems);
    }
  } catch (const std::exception& error) {
    problems.add(target, 0, {}, error.what());
  }
  content::buildTexts(root, options->isCheck, translations, problems);
  if (problems.none()) {
    const bool isCurrent = holdTheSame(target, draft.file);
    if (!options->isCheck && !isCurrent)
      engine::writeFile(target, engine::readFile(draft.file).value_or(""));
    else if (!isCurrent)
      problems.add(target, 0, {}, "is older than its sources: run tools/build-content");
  }

  for (const std::string& problem : problems.all()) std::cerr << problem << '\n';
  if (!problems.none()) {
    std::cerr << problems.all().size() << " problems\n";
    return 1;
  }
  const std::vector<std::string> pictures = content::missingPictures(root, draft.file);
  if (options->pictures)
    for (const std::string& picture : pictures) std::cout << picture << '\n';
  if (options->unused) std::cout << translations.unused();
  if (!options->missing.empty()) std::cout << translations.missing(options->missing);
  if (options->isList()) return 0;

  if (!pictures.empty()) std::cout << pictures.size() << " pictures are missing (--pictures)\n";
  if (const std::string gaps = translations.missing(); !gaps.empty())
    std::cout << "Warning: these languages show these texts in English, until they have a translation:\n"
              << gaps;
  return 0;
}
