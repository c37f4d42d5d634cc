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

}
