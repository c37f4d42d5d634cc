// Reads the sources in content/, and builds the dictionary and the texts that the game loads.

#include <iostream>
#include <optional>

#include "dictionary_update.h"
#include "pictures.h"
#include "problems.h"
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

// What the command line asks for. The three lists can be combined, and any of them replaces the
// summary at the end of a run.
struct Options {
  bool isCheck = false, unused = false, pictures = false;
  std::string missing;
  bool isList() const { return unused || pictures || !missing.empty(); }
};

// Returns nothing for an unknown word, or if --missing is the last word and has no language.
// Otherwise --missing takes the next word, whatever it is, and the loop skips that word.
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

}

// Returns 2 for a wrong command line, 1 if there are problems and 0 otherwise. The lists don't
// replace the build: without --check, a run with --unused still writes the files first.
int main(int count, char** words) {
  const std::optional<Options> options = read(count, words);
  if (!options) {
    std::cerr << USAGE;
    return 2;
  }
  // All paths are relative to the working folder, so the tool must run where content/ is.
  const std::filesystem::path root = ".";
  content::Problems problems;
  content::Translations translations(root, "content/dictionary/translations", problems);
  content::updateDictionary(root, options->isCheck, translations, problems);
  content::buildTexts(root, options->isCheck, translations, problems);

  // Problems go to the error stream and the lists to the standard output, so a list can be
  // redirected without mixing the two.
  for (const std::string& problem : problems.all()) std::cerr << problem << '\n';
  if (!problems.none()) {
    std::cerr << problems.all().size() << " problems\n";
    return 1;
  }
  // This reads data/main.db, so it has to follow the update and the exit for problems. By then the
  // file matches its sources, with --check as well.
  const std::vector<std::string> pictures = content::missingPictures(root, "data/main.db");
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
