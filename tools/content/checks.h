#pragma once
#include <filesystem>

#include "problems.h"
#include "store/dictionary.h"

namespace content {

// Opens the finished dictionary like the game, once for each edition, and looks for mistakes that would show
// in play.
void checkDictionary(const std::filesystem::path& database, Problems&);

// Passed to each check below.
struct Audit {
  const store::Dictionary& dict;
  const core::Edition& edition;
  Problems& problems;

  // Reports a mistake at the row's place in the sources.
  void wrong(std::string_view table, int id, std::string_view column, std::string_view what) const {
    problems.row(table, id, column, what);
  }
  // In the German edition, "missions" becomes "missions_ger".
  std::string ofEdition(std::string_view table) const {
    return std::string(table).append(edition.tableSuffix);
  }

  template <class Row>
  void refers(std::string_view table, int id, std::string_view column, int to,
              const store::List<Row>& rows) const {
    if (!rows.find(to)) wrong(table, id, column, std::to_string(to) + " doesn't exist");
  }
};

void checkUnits(const Audit&);      // units, and the buildings in battles
void checkFactories(const Audit&);  // research, and the places of units in their factories
void checkBase(const Audit&);       // buildings, level tables, generals, gadgets
void checkMissions(const Audit&);   // missions and their scripts, but not their maps
void checkQuests(const Audit&);
void checkShop(const Audit&);

}
