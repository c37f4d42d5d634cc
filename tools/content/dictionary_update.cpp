/*
 * Builds a draft of the dictionary in the temporary folder, checks it, and compares it with
 * data/main.db. The old file is overwritten only if there are no problems, the contents differ and
 * the run isn't a mere check.
 */
#include "dictionary_update.h"

#include <unistd.h>

#include <algorithm>

#include "checks.h"
#include "dictionary_build.h"
#include "engine/files.h"
#include "pictures.h"
#include "store/sqlite.h"

namespace content {

namespace {

// A temporary dictionary. It replaces the old one only if there are no mistakes.
struct Draft {
  // The process id keeps runs at the same time apart. A file left by an earlier process with the
  // same id is removed first, and removing a file that doesn't exist is no error.
  std::filesystem::path file =
      std::filesystem::temp_directory_path() / ("dictionary-" + std::to_string(getpid()) + ".db");
  Draft() { std::filesystem::remove(file); }
  ~Draft() { std::filesystem::remove(file); }
};

// Compares the contents, because other versions of SQLite write the same rows in other bytes.
bool holdTheSame(const std::filesystem::path& a, const std::filesystem::path& b) try {
  store::Database both(a, store::Database::readOnly);
  store::Statement join(both, "ATTACH ? AS other");
  const std::string other = b.string();
  join.bind(0, other);
  join.run();
  // sqlite_master comes first, because it shows whether both files have the same tables. Only its
  // names and SQL are compared, as its page numbers can differ.
  std::vector<std::string> tables{"sqlite_master"};
  store::Statement names(both, "SELECT name FROM sqlite_master WHERE type = 'table'");
  while (names.step()) tables.emplace_back(names.text(0));
  return std::ranges::all_of(tables, [&](const std::string& table) {
    const std::string what = table == "sqlite_master" ? "SELECT name, sql FROM " : "SELECT * FROM ",
                      one = what + "main." + table, two = what + "other." + table;
    // EXCEPT finds only rows that the second side lacks, so it runs both ways. The order of the
    // rows doesn't matter.
    return both.number("SELECT count(*) FROM (" + one + " EXCEPT " + two + ")") == 0 &&
           both.number("SELECT count(*) FROM (" + two + " EXCEPT " + one + ")") == 0;
  });
} catch (const store::DatabaseError&) {
  return false;  // missing or damaged
}

}

void updateDictionary(const std::filesystem::path& root, bool isCheck, Translations& translations,
                      Problems& problems) {
  const std::filesystem::path name = "data/main.db";
  const Draft draft;
  try {
    buildDictionary(root, draft.file, translations, problems);
    // The checks expect well-formed rows, so they wait until the build has found no mistakes.
    if (problems.none()) {
      checkDictionary(draft.file, problems);
      checkPictures(root, draft.file, problems);
    }
  } catch (const std::exception& error) {
    problems.add(name, 0, {}, error.what());
  }
  if (!problems.none() || holdTheSame(root / name, draft.file)) return;
  if (isCheck) return problems.add(name, 0, {}, "is older than its sources: run tools/build-content");
  const auto built = engine::readFile(draft.file);
  if (!built || !engine::writeFile(root / name, *built)) problems.add(name, 0, {}, "can't be written");
}

}
