#include "player/army.h"

#include "store/dictionary.h"

namespace player {

Army::Army(Player& player, store::Store& store) : Affair(player), units(store), researches(store) {}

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

int Army::addUnitsNumber(int dictUnitId, int number, int status) {
  if (!dict.units.find(dictUnitId) || number <= 0) return 0;
  return units.addAll(std::vector<Unit>(std::size_t(number), {.dict_unit_id = dictUnitId, .status = status}));
}

bool Army::sendToBattle(const Counts& wanted) {
  Counts missing = wanted;
  std::vector<Unit> leaving;
  for (const Unit& unit : units) {
    if (unit.status != Unit::ready) continue;
    const auto kind = missing.find(unit.dict_unit_id);
    if (kind == missing.end() || kind->second-- <= 0) continue;
    leaving.push_back(unit);
    leaving.back().status = Unit::inBattle;
  }
  return units.updateAll(std::move(leaving));
}

bool Army::buryFallen(const Counts& left) {
  Counts living = left;
  std::vector<int> fallen;
  for (const Unit& unit : units)
    if (unit.status == Unit::inBattle && living[unit.dict_unit_id]-- <= 0) fallen.push_back(unit.id);
  return units.removeAll(fallen);
}

bool Army::endBattle(const Counts& back) {
  return transaction([&] {
    if (!buryFallen({})) return false;
    for (const auto& [kind, number] : back)
      if (!addUnitsNumber(kind, number)) return false;
    return true;
  });
}

int Army::comeHome() {
  std::vector<Unit> back;
  for (const Unit* unit : getAllUnits(Unit::inBattle)) {
    back.push_back(*unit);
    back.back().status = Unit::ready;
  }
  const int number = int(back.size());
  return units.updateAll(std::move(back)) ? number : 0;
}

}
