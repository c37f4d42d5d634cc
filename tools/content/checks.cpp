/*
 * Chooses which checks run for which edition. Tables of units, buildings and the shop are checked
 * with party 1 only, so a mistake there is reported once, while factories, missions and quests are
 * checked for all three parties. Every check gets the same Audit and adds what it finds to one
 * list of problems.
 */
#include "checks.h"
#include "store/dictionary.h"

namespace content {

namespace {

void checkSizes(const Audit& audit) {
  const store::Dictionary& dict = audit.dict;
  // More rows than wanted are fine: 173 units pass, 172 are reported.
  const auto atLeast = [&](std::string_view table, int rows, int wanted) {
    if (rows < wanted) audit.problems.table(table, "needs at least " + std::to_string(wanted) + " rows");
  };
  atLeast("units", dict.units.size(), 173);
  atLeast("buildings", dict.buildings.size(), 38);
  atLeast("help", dict.help.size(), 47);
  atLeast("big_quests_targets", dict.big_quests_targets.size(), 19);
  atLeast("buildings_ingame", dict.buildings_ingame.size(), 110);
  atLeast("generals", dict.generals.size(), 41);
  atLeast("gadgets", dict.gadgets.size(), 38);
  atLeast("rewards", dict.rewards.size(), 4);
  atLeast("headquarters", dict.headquarters.size(), 30);
  atLeast("railway", dict.railway.size(), 40);
  atLeast("pump_price", dict.pump_price.size(), 40);
  atLeast("storage", dict.storage.size(), 40);
  atLeast("big_quests", dict.big_quests.size(), 77);
  atLeast("products", dict.products.size(), 78);
  atLeast("help_online", dict.help_online.size(), 1);
}

}

void checkDictionary(const std::filesystem::path& database, Problems& problems) {
  for (const int party : {1, 2, 3}) {
    const core::Edition& edition = core::edition(party);
    const store::Dictionary dict(database, edition, "en");
    // Holds references only, so it must not outlive this turn's dictionary.
    const Audit audit{dict, edition, problems};
    if (party == 1) {
      checkSizes(audit);
      checkUnits(audit);
      checkBase(audit);
      checkShop(audit);
    }
    checkFactories(audit);
    checkMissions(audit);
    checkQuests(audit);
  }
}

}
