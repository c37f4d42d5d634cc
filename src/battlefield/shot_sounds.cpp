#include "battlefield/shot_sounds.h"

#include <algorithm>
#include <array>
#include <initializer_list>

#include "core/unit_kind.h"
#include "core/units.h"

namespace battlefield {

using battle::Munition;

std::string_view shotSound(Munition munition, int kind, bool outOfHouse, unsigned dice) {
  using namespace core::unit;
  constexpr std::array<std::string_view, 5> RIFLES = {"shot-ppsh", "shot-avtomat-2", "gun_shot", "shot-rifle",
                                                      "shot-pulemet-2"};
  const auto among = [&](std::initializer_list<int> kinds) {
    return std::find(kinds.begin(), kinds.end(), kind) != kinds.end();
  };
  switch (munition) {
    case Munition::flak:
      return "antitank-weapon";
    case Munition::grenade:
    case Munition::mortarBomb:
      return "grenade";
    case Munition::heavyRocket:
    case Munition::salvoRocket:
    case Munition::barrageShell:
      return "cannon";
    case Munition::aimedBullet:
      return "shot-rifle";
    case Munition::planeGun:
      return "shot-pulemet-2";
    case Munition::shell:
    case Munition::autocannon:
      if (among({REGIMENTAL_GUN, INFANTRY_GUN, HOWITZER_105MM})) return "grenade";
      if (core::unitKind(kind).fieldArtillery) return "cannon";
      return among({BA_10, T_26, BT_5, PZ_3, SU_57, PZ_2, PZ_38T, CRUSADER, PZ_1C, TP_7, STUART, FT_17,
                    LOCUST, SDKFZ_232, LEOPARD, M3_GUN, GREYHOUND, STAGHOUND, RHINO})
                 ? "tank_1a"
                 : "tank_2a";
    case Munition::bullets:
      if (outOfHouse) return RIFLES[dice % RIFLES.size()];
      if (among({PPSH_GUNNER, AMERICAN_RIFLEMAN, RANGER})) return "shot-ppsh";
      if (among({ASSAULT_SOLDIER, MAXIM_GUNNER, MP40_GUNNER, GRENADIER, MORTAR_80MM, SNIPER, BAR_GUNNER}))
        return "shot-avtomat-2";
      if (among({RECRUIT, SCOUT, MILITIAMAN, OFFICER, PARATROOPER, THOMPSON_GUNNER})) return "gun_shot";
      if (among({RIFLEMAN, GERMAN_RIFLEMAN, MARINE, GERMAN_SNIPER})) return "shot-rifle";
      return "shot-pulemet-2";
    default:
      return {};
  }
}

}
