#pragma once
#include <filesystem>

#include "problems.h"
#include "store/dictionary.h"

namespace content {

// Opens the finished dictionary as the game does,
// once for each edition, and looks for what would go wrong in play.
void checkDictionary(const std::filesystem::path& database, Problems&);

// What the single checks see: one edition's tables.
struct Checked {
  const store::Dictionary& dict;
  const core::Edition& edition;
  Problems& problems;

  // The row's place in the sources; tables of the edition have its ending.
  void wrong(std::string_view table, int id, std::string_view column, std::string_view what) const {
    problems.row(table, id, column, what);
  }
  std::string own(std::string_view table) const { return std::string(table).append(edition.table); }

  template <class Row>
  void refers(std::string_view table, int id, std::string_view column, int to,
              const store::List<Row>& rows) const {
    if (!rows.find(to)) wrong(table, id, column, std::to_string(to) + " doesn't exist");
  }
};

void checkUnits(const Checked&);      // units and battle buildings: shared by all editions
void checkFactories(const Checked&);  // what can be built, and what must be researched first
void checkBase(const Checked&);       // buildings, level tables, generals, gadgets
void checkMissions(const Checked&);   // missions and their scripts, as far as no map is needed
void checkQuests(const Checked&);
void checkShop(const Checked&);

}
