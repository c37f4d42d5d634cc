#include "battlefield/shot_sounds.h"

#include <algorithm>
#include <array>
#include <initializer_list>

#include "core/unit_kind.h"

namespace battlefield {

using battle::Munition;

std::string_view shotSound(Munition munition, int kind, bool outOfHouse, unsigned dice) {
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
      if (among({25, 40, 153})) return "grenade";
      if (core::unitKind(kind).fieldArtillery) return "cannon";
      return among({11, 12, 15, 19, 54, 18, 71, 75, 83, 95, 98, 100, 101, 102, 104, 112, 139, 141, 143})
                 ? "tank_1a"
                 : "tank_2a";
    case Munition::bullets:
      if (outOfHouse) return RIFLES[dice % RIFLES.size()];
      if (among({8, 164, 166})) return "shot-ppsh";
      if (among({24, 34, 42, 48, 61, 74, 167})) return "shot-avtomat-2";
      if (among({9, 29, 38, 46, 145, 165})) return "gun_shot";
      if (among({31, 51, 87, 80})) return "shot-rifle";
      return "shot-pulemet-2";
    default:
      return {};
  }
}

}
