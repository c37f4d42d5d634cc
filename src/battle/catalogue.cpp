/*
 * Looks up unit types by id, and building types by `pic`.
 */
#include "battle/catalogue.h"

#include "battle/unit_type.h"

namespace battle {

void Catalogue::add(std::shared_ptr<const UnitType> type) {
  if (type->id < 0) return;
  // In an empty catalogue, id 5 makes six slots, and 0 to 4 stay null until filled.
  if (std::size_t(type->id) >= units.size()) units.resize(std::size_t(type->id) + 1);
  units[std::size_t(type->id)] = std::move(type);
}

// The first type with a given `pic` stays, and later ones are dropped.
void Catalogue::add(BuildingType type) { buildings.emplace(type.pic, std::move(type)); }

const UnitType* Catalogue::unit(int id) const {
  return id >= 0 && std::size_t(id) < units.size() ? units[std::size_t(id)].get() : nullptr;
}

const BuildingType* Catalogue::building(std::string_view pic) const {
  auto found = buildings.find(pic);
  return found == buildings.end() ? nullptr : &found->second;
}

}
