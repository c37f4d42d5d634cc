#include "core/unit_kind.h"

#include <array>
#include <initializer_list>

#include "core/units.h"

namespace core {

namespace {

using namespace unit;

struct Load {
  int id;
  std::array<int, 6> units;  // 0: end of the list
};

constexpr Load APC[] = {
    {GERMAN_HALFTRACK, {OFFICER, PANZERFAUST_SOLDIER, MORTAR_80MM, GERMAN_FLAMETHROWER, GERMAN_RIFLEMAN}},
    {MOTORCYCLE, {RIFLEMAN, ANTI_TANK_RIFLEMAN, SCOUT}},
    {GERMAN_MOTORCYCLE, {OFFICER, GERMAN_RIFLEMAN, GRENADIER}},
    {JEEP, {AMERICAN_RIFLEMAN, THOMPSON_GUNNER, ENGINEER}},
    {M3A1, {BAZOOKA_SOLDIER, BAR_GUNNER, THOMPSON_GUNNER, THOMPSON_GUNNER}},
    {M2_HALFTRACK, {BAZOOKA_SOLDIER, BAZOOKA_SOLDIER, ENGINEER, BAR_GUNNER, RANGER}},
    {M3_HALFTRACK, {BAZOOKA_SOLDIER, MORTAR_60MM, ENGINEER, BAR_GUNNER, RANGER}},
    {GREYHOUND, {BAZOOKA_SOLDIER, ENGINEER, BAR_GUNNER}},
    {DEERHOUND, {BAZOOKA_SOLDIER, ENGINEER, BAR_GUNNER}},
    {STAGHOUND, {BAR_GUNNER, ENGINEER, MORTAR_60MM}},
    {BOARHOUND, {AMERICAN_FLAMETHROWER, BAR_GUNNER, BAZOOKA_SOLDIER, BAZOOKA_SOLDIER, ENGINEER}},
    {RHINO, {BAZOOKA_SOLDIER, BAR_GUNNER, THOMPSON_GUNNER}},
    {M39, {THOMPSON_GUNNER, MORTAR_60MM, AMERICAN_RIFLEMAN, ENGINEER, BAR_GUNNER}},
};
constexpr Load AIR_TROOPERS[] = {
    {LI_2, {RIFLEMAN, SCOUT, MORTAR_82MM, ANTI_TANK_RIFLEMAN, ASSAULT_SOLDIER}},
    {JU_52, {OFFICER, GRENADIER, GERMAN_RIFLEMAN, PANZERFAUST_SOLDIER, MORTAR_80MM}},
    {C_47, {PARATROOPER, PARATROOPER, AMERICAN_RIFLEMAN, ENGINEER, BAR_GUNNER}},
    {C_47_FULL,
     {BAZOOKA_SOLDIER, BAZOOKA_SOLDIER, MORTAR_60MM, MORTAR_60MM, AMERICAN_FLAMETHROWER, BAR_GUNNER}},
    {C_54, {LOCUST, LOCUST, LOCUST}},
};

constexpr std::span<const int> filled(const Load& load) {
  std::size_t n = 0;
  while (n < load.units.size() && load.units[n]) ++n;
  return {load.units.data(), n};
}

constexpr std::array<UnitKind, UNITS + 1> KINDS = [] {
  std::array<UnitKind, UNITS + 1> kinds{};
  const auto mark = [&](bool UnitKind::* ability, std::initializer_list<int> ids) {
    for (int id : ids) kinds[id].*ability = true;
  };
  mark(&UnitKind::fieldArtillery,
       {GUN_45MM, ZIS_3, REGIMENTAL_GUN, PAK_40, INFANTRY_GUN, BS_3, PAK_44, GUN_57MM, M5, HOWITZER_105MM});
  mark(&UnitKind::longRangeArtillery, {ML_20, B_4, M40, SFH_18, GUN_155MM, HOWITZER_8IN, HOWITZER_240MM});
  mark(&UnitKind::katyusha, {BM_13, M40, PANZERWERFER, BM_13N, CALLIOPE});
  mark(&UnitKind::zenitka, {AA_GUN_37MM, AA_GUN_85MM, FLAK_36, AA_TRUCK, SDKFZ_7_AA, M19, M16, AA_GUN_90MM});
  mark(&UnitKind::disabledZenitka, {GROUND_GUN_88MM});
  mark(&UnitKind::flamethrower, {OT_34, AMERICAN_FLAMETHROWER, GERMAN_FLAMETHROWER, FLAME_HALFTRACK});
  mark(&UnitKind::machineGunner, {MAXIM_GUNNER});
  mark(&UnitKind::mortar, {MORTAR_82MM, MORTAR_80MM, MORTAR_60MM});
  mark(&UnitKind::miner, {GERMAN_MINE_TRUCK, MINE_TRUCK, MINE_HALFTRACK});
  mark(&UnitKind::fighter, {YAK_9, SPITFIRE, BF_109});
  mark(&UnitKind::transportable, {AA_GUN_37MM, AA_GUN_85MM, B_4, SFH_18, FLAK_36, GROUND_GUN_88MM});
  mark(&UnitKind::tow, {TRACTOR});
  mark(&UnitKind::unburied, {MOTORCYCLE, BA_10, MINE_TRUCK, BM_13, GERMAN_MOTORCYCLE, STAFF_CAR,
                             GERMAN_MINE_TRUCK, AA_TRUCK, ZEVO, JEEP, TRACTOR});
  mark(&UnitKind::ranger, {RANGER});
  mark(&UnitKind::keepsFacing, {RIFLEMAN, GERMAN_RIFLEMAN});
  mark(&UnitKind::gunOnlyAtVehicles, {ASSAULT_SOLDIER, GRENADIER});
  mark(&UnitKind::twoTowers, {S_BOAT});
  mark(&UnitKind::unbuildable, {STAFF_CAR, GERMAN_MOTORCYCLE, MINE_TRUCK, RADIO_HALFTRACK, ZEVO});
  kinds[COMMAND_TANK].commands = 1.5f;
  kinds[RADIO_HALFTRACK].commands = 2;
  kinds[BERGEPANTHER].heals = 1000;
  kinds[AMBULANCE].healsTroops = 1000;
  kinds[LANDING_CRAFT].waves = {-35, 1};
  kinds[MO_4].waves = {-10, 0.7f};
  kinds[S_BOAT].waves = {-15, 1};
  kinds[PT_BOAT].waves = {-35, 1};
  for (const Load& load : APC) kinds[load.id].apc = filled(load);
  for (const Load& load : AIR_TROOPERS) kinds[load.id].airTroopers = filled(load);
  return kinds;
}();

}

const UnitKind& unitKind(int unitId) { return KINDS[unitId >= 1 && unitId <= UNITS ? unitId : 0]; }

}
