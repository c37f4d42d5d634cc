#include "battle/plane_kind.h"

#include <algorithm>

namespace battle {

const PlaneKind& planeKind(int unitId) {
  using enum PlaneTask;
  using enum PlaneAct;
  static constexpr PlaneKind KINDS[] = {
      {45, strike, -3, 1, bomb},
      {57, strike, -15, -5, strafe, -10, strafeCentre},
      {58, strike, -3, 1, bomb},
      {60, patrol},
      {65, patrol},
      {66, dropMen},
      {67, dropMen},
      {126, strike, -7, 5, wingBombs},
      {135, attack, -1, 1, allBombs},
      {158, attack, -13, -7, strafe, -10, strafeCentre},
      {159, attack, -1, 1, allBombs},
      {160, dropMen},
      {161, dropMen},
      {162, strike, -5, 4, wingBombs, 1, allBombs},
      {163, dropTanks},
  };
  static constexpr PlaneKind PLAIN;
  const auto found = std::ranges::find(KINDS, unitId, &PlaneKind::id);
  return found == std::end(KINDS) ? PLAIN : *found;
}

}
