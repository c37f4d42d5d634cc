#include "player/army.h"

#include <algorithm>

#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace player {

Army::Army(Player& player, store::Store& store) : PlayerModule(player), units(store), researches(store) {}

std::vector<const Unit*> Army::getAllUnits(int status) const {
  std::vector<const Unit*> found;
  for (const Unit& unit : units)
    if (unit.status == status) found.push_back(&unit);
  return found;
}

std::vector<const Unit*> Army::getBuildingUnits(int buildingId, std::optional<int> status) const {
  std::vector<const Unit*> found;
  for (const Unit& unit : units)
    if (unit.building_id == buildingId && (!status || unit.status == *status)) found.push_back(&unit);
  return found;
}

bool Army::isResearched(int dictResearchId) const {
  const Research* row = researches.find(&Research::dict_research_id, dictResearchId);
  return row && row->status == Research::done;
}

int Army::addUnits(int dictUnitId, int number, int status) {
  if (!dict.units.find(dictUnitId) || number <= 0) return 0;
  return units.addAll(std::vector<Unit>(std::size_t(number), {.dict_unit_id = dictUnitId, .status = status}));
}

bool Army::sendToBattle(const Counts& counts, const Price& hirePrice) {
  Counts missing = counts;
  std::vector<Unit> leaving;
  for (const Unit& unit : units) {
    if (unit.status != Unit::ready) continue;
    const auto kind = missing.find(unit.dict_unit_id);
    if (kind == missing.end() || kind->second-- <= 0) continue;
    leaving.push_back(unit);
    leaving.back().status = Unit::inBattle;
  }
  return transaction([&] {
    if (!units.updateAll(std::move(leaving)) || !player.wallet.charge(hirePrice)) return false;
    return setSetting("army_hire", hirePrice.amount) &&
           setSetting("army_hire_currency", int(hirePrice.currency));
  });
}

bool Army::removeFallen(const Counts& survivors) {
  Counts living = survivors;
  std::vector<int> fallen;
  for (const Unit& unit : units)
    if (unit.status == Unit::inBattle && living[unit.dict_unit_id]-- <= 0) fallen.push_back(unit.id);
  return units.removeAll(fallen);
}

bool Army::loseBattle(const Counts& survivors) {
  return transaction(
      [&] { return removeFallen(survivors) && setSetting("army_hire", 0) && setSetting("army_lost", 1); });
}

// The survivors get new rows: after another try, they can be units whose rows removeFallen() has deleted.
bool Army::endBattle(const Counts& survivors) {
  return transaction([&] {
    if (!removeFallen({}) || !setSetting("army_hire", 0) || !setSetting("army_lost", 0)) return false;
    for (const auto& [kind, number] : survivors)
      if (!addUnits(kind, number)) return false;
    return true;
  });
}

Army::ReturnedArmy Army::cancelBattle() {
  constexpr std::int64_t LAST = int(Currency::gold);
  ReturnedArmy army{
      .hirePrice = {int(getSetting("army_hire")),
                    Currency(std::clamp<std::int64_t>(getSetting("army_hire_currency"), 0, LAST))}};
  std::vector<Unit> back;
  for (const Unit* unit : getAllUnits(Unit::inBattle)) {
    back.push_back(*unit);
    back.back().status = Unit::ready;
  }
  army.units = int(back.size());
  army.wasLost = getSetting("army_lost") == 1;
  const bool isBack = transaction([&] {
    return units.updateAll(std::move(back)) && player.wallet.credit({store::goodsOf(army.hirePrice)}) &&
           setSetting("army_hire", 0) && setSetting("army_lost", 0);
  });
  return isBack ? army : ReturnedArmy();
}

}
