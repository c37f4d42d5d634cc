#include "player/building_kind.h"

#include <algorithm>
#include <array>

#include "core/constants.h"
#include "core/format.h"
#include "player/task_kind.h"

namespace player {

namespace {

constexpr auto KINDS = [] {
  using namespace core;
  using enum BuildingRole;
  using enum store::Currency;
  using Task = TaskKind;
  constexpr std::string_view TANKS = "build_unit_types3";
  return std::to_array<BuildingKind>({
      {SOVIET_HEADQUARTERS, headquarters, Task::headquarters, badges, badges, "headquarters"},
      {GERMAN_HEADQUARTERS, headquarters, Task::headquarters, badges, badges},
      {AMERICAN_HEADQUARTERS, headquarters, Task::headquarters, badges, badges},
      {SOVIET_LABORATORY, laboratory, Task::laboratory, balance, balance, "lab"},
      {LABORATORY, laboratory, Task::laboratory},
      {BARRACKS, factory, {}, balance, soldiers, "barracks", {}, "build_unit_types2"},
      {ARTILLERY_FACTORY, factory, Task::artilleryFactory, balance, balance, "artillery", "cannons",
       "build_unit_types1"},
      {AIRFIELD, factory, Task::airfield, balance, balance, "airfield", {}, "build_unit_types4"},
      {SOVIET_TANK_FACTORY, factory, Task::tankFactory, balance, balance, "tanks", "tanks", TANKS},
      {GERMAN_TANK_FACTORY, factory, Task::tankFactory, balance, balance, "tanksde", "tanks", TANKS},
      {AMERICAN_TANK_FACTORY, factory, Task::tankFactory, steel, balance, "usatanks", "tanks", TANKS},
      {VEHICLE_FACTORY, factory, {}, steel, balance, "vehicles", "vehicles", "build_unit_types5"},
      {ALLIED_FACTORY, factory, {}, steel, balance, "usatanks", "tanks", TANKS},
      {LENT_SOVIET_FACTORY, factory, {}, badges, badges, {}, "tanks", TANKS},
      {LENT_GERMAN_FACTORY, factory, {}, badges, badges, {}, "tanks", TANKS},
      {OIL_RIG, oilRig, {}, steel, steel, "oil-derrick"},
      {RAILWAY_STATION, station},
      {WAREHOUSE, warehouse, Task::warehouse, soldiers, soldiers},
      {.id = GIFT_BUILDING, .role = gifts, .yield = {store::Goods::gadget, 1, DAY}},
  });
}();
constexpr BuildingKind LAND, MONUMENT{.role = BuildingRole::monument, .currency = store::Currency::badges};

}

std::span<const BuildingKind> buildingKinds() { return KINDS; }

const BuildingKind& buildingKind(int kind) {
  if (const auto found = std::ranges::find(KINDS, kind, &BuildingKind::id); found != KINDS.end())
    return *found;
  return kind >= core::FIRST_MONUMENT && kind <= core::GOLDEN_FIR ? MONUMENT : LAND;
}

}
