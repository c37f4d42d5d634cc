#pragma once
#include <filesystem>

#include "problems.h"
#include "store/dictionary.h"

namespace content {

// Opens the finished dictionary like the game, once for each edition, and looks for mistakes that would show
// in play.
void checkDictionary(const std::filesystem::path& database, Problems&);

// Passed to each check below.
struct Checked {
  const store::Dictionary& dict;
  const core::Edition& edition;
  Problems& problems;

  // Reports a mistake at the row's place in the sources.
  void wrong(std::string_view table, int id, std::string_view column, std::string_view what) const {
    problems.row(table, id, column, what);
  }
  // In the German edition, "missions" becomes "missions_ger".
  std::string own(std::string_view table) const { return std::string(table).append(edition.table); }

  template <class Row>
  void refers(std::string_view table, int id, std::string_view column, int to,
              const store::List<Row>& rows) const {
    if (!rows.find(to)) wrong(table, id, column, std::to_string(to) + " doesn't exist");
  }
};

void checkUnits(const Checked&);      // units, and the buildings in battles
void checkFactories(const Checked&);  // research, and the places of units in their factories
void checkBase(const Checked&);       // buildings, level tables, generals, gadgets
void checkMissions(const Checked&);   // missions and their scripts, but not their maps
void checkQuests(const Checked&);
void checkShop(const Checked&);

}
