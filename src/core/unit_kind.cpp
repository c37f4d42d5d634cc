#include "core/unit_kind.h"

#include <array>
#include <initializer_list>

namespace core {

namespace {

struct Load {
  int id;
  std::array<int, 6> units;  // 0: end of the list
};

constexpr Load APC[] = {
    {134, {46, 59, 61, 128, 51}},
    {7, {31, 28, 29}},
    {41, {46, 51, 48}},
    {79, {164, 165, 168}},
    {136, {169, 167, 165, 165}},
    {137, {169, 169, 168, 167, 166}},
    {138, {169, 170, 168, 167, 166}},
    {139, {169, 168, 167}},
    {140, {169, 168, 167}},
    {141, {167, 168, 170}},
    {142, {171, 167, 169, 169, 168}},
    {143, {169, 167, 165}},
    {147, {165, 170, 164, 168, 167}},
};
constexpr Load AIR_TROOPERS[] = {
    {66, {31, 29, 30, 28, 24}},       {67, {46, 48, 51, 59, 61}},
    {160, {145, 145, 164, 168, 167}}, {161, {169, 169, 170, 170, 171, 167}},
    {163, {101, 101, 101}},
};

constexpr std::span<const int> filled(const Load& load) {
  std::size_t n = 0;
  while (n < load.units.size() && load.units[n]) ++n;
  return {load.units.data(), n};
}

constexpr std::array<UnitKind, UNITS + 1> KINDS = [] {
  std::array<UnitKind, UNITS + 1> kinds{};
  const auto mark = [&](bool UnitKind::*ability, std::initializer_list<int> ids) {
    for (int id : ids) kinds[id].*ability = true;
  };
  mark(&UnitKind::fieldArtillery, {10, 14, 25, 39, 40, 77, 127, 148, 151, 153});
  mark(&UnitKind::longRangeArtillery, {27, 32, 68, 49, 155, 156, 157});
  mark(&UnitKind::katyusha, {33, 68, 72, 97, 154});
  mark(&UnitKind::zenitka, {13, 26, 50, 70, 110, 150, 149, 152});
  mark(&UnitKind::disabledZenitka, {85});
  mark(&UnitKind::flamethrower, {78, 171, 128, 133});
  mark(&UnitKind::machineGunner, {34});
  mark(&UnitKind::mortar, {30, 61, 170});
  mark(&UnitKind::miner, {47, 17, 146});
  mark(&UnitKind::fighter, {65, 172, 173});
  mark(&UnitKind::transportable, {13, 26, 32, 49, 50, 85});
  mark(&UnitKind::tow, {86});
  mark(&UnitKind::unburied, {7, 11, 17, 33, 41, 43, 47, 70, 73, 79, 86});
  mark(&UnitKind::ranger, {166});
  mark(&UnitKind::twoTowers, {118});
  kinds[129].commands = 1.5f;
  kinds[132].commands = 2;
  kinds[131].heals = 1000;
  kinds[144].healsTroops = 1000;
  kinds[111].waves = {-35, 1};
  kinds[117].waves = {-10, 0.7f};
  kinds[118].waves = {-15, 1};
  kinds[120].waves = {-35, 1};
  for (const Load& load : APC) kinds[load.id].apc = filled(load);
  for (const Load& load : AIR_TROOPERS) kinds[load.id].airTroopers = filled(load);
  return kinds;
}();

}

const UnitKind& unitKind(int unitId) { return KINDS[unitId >= 1 && unitId <= UNITS ? unitId : 0]; }

}
