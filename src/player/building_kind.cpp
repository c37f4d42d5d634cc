#include "player/building_kind.h"

#include <algorithm>
#include <array>

#include "core/constants.h"
#include "player/task_kind.h"

namespace player {

namespace {

constexpr auto KINDS = [] {
  using namespace core;
  using enum BuildingRole;
  using enum store::Currency;
  using Task = TaskKind;
  return std::to_array<BuildingKind>({
      {SOVIET_HEADQUARTERS, headquarters, badges, "headquarters", {}, Task::headquarters},
      {GERMAN_HEADQUARTERS, headquarters, badges, {}, {}, Task::headquarters},
      {AMERICAN_HEADQUARTERS, headquarters, badges, {}, {}, Task::headquarters},
      {SOVIET_LABORATORY, laboratory, balance, "lab", {}, Task::laboratory},
      {LABORATORY, laboratory, balance, {}, {}, Task::laboratory},
      {BARRACKS, factory, balance, "barracks"},
      {ARTILLERY_FACTORY, factory, balance, "artillery", "cannons", Task::artilleryFactory},
      {AIRFIELD, factory, balance, "airfield", {}, Task::airfield},
      {SOVIET_TANK_FACTORY, factory, balance, "tanks", "tanks", Task::tankFactory},
      {GERMAN_TANK_FACTORY, factory, balance, "tanksde", "tanks", Task::tankFactory},
      {AMERICAN_TANK_FACTORY, factory, steel, "usatanks", "tanks", Task::tankFactory},
      {VEHICLE_FACTORY, factory, steel, "vehicles", "vehicles"},
      {ALLIED_FACTORY, factory, steel, "usatanks", "tanks"},
      {LENT_SOVIET_FACTORY, factory, badges, {}, "tanks"},
      {LENT_GERMAN_FACTORY, factory, badges, {}, "tanks"},
      {OIL_RIG, oilRig, steel, "oil-derrick"},
      {RAILWAY_STATION, station},
      {WAREHOUSE, warehouse, soldiers, {}, {}, Task::warehouse},
      {.id = GIFT_BUILDING, .role = gifts, .yield = {store::Goods::gadget, 1, 86'400}},
  });
}();
constexpr BuildingKind LAND, MONUMENT{.role = BuildingRole::monument, .currency = store::Currency::badges};

}

std::span<const BuildingKind> buildingKinds() { return KINDS; }

const BuildingKind& buildingKind(int id) {
  if (const auto found = std::ranges::find(KINDS, id, &BuildingKind::id); found != KINDS.end()) return *found;
  return id >= core::FIRST_MONUMENT && id <= core::GOLDEN_FIR ? MONUMENT : LAND;
}

}
