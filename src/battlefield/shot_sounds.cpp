#include "battlefield/shot_sounds.h"

#include <array>

namespace battlefield {

using battle::Munition;

std::string_view shotSound(Munition munition, const battle::UnitType* by, std::string_view own,
                           bool outOfHouse, unsigned dice) {
  constexpr std::array<std::string_view, 5> RIFLES = {"shot-ppsh", "shot-avtomat-2", "gun_shot", "shot-rifle",
                                                      "shot-pulemet-2"};
  const bool isSoldier = by && by->infantry();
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
      if (!own.empty() && !isSoldier) return own;
      return by && by->artillery() ? "cannon" : "tank_2a";
    case Munition::bullets:
      if (outOfHouse) return RIFLES[dice % RIFLES.size()];
      return !own.empty() && isSoldier ? own : "shot-pulemet-2";
    default:
      return {};
  }
}

}
