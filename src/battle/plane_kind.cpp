/*
 * Finds how a plane flies and what it does over its target in a constant table searched by unit
 * id; the table is static, so the returned reference stays valid.
 */
#include "battle/plane_kind.h"

#include <algorithm>
#include <iterator>

#include "core/units.h"

namespace battle {

const PlaneKind& planeKind(int unitId) {
  using namespace core::unit;
  using enum PlaneTask;
  using enum PlaneAct;
  // HALIFAX does wingBombs from 5 cells before the target to 4 behind it, but allBombs over cell
  // 1.
  static constexpr PlaneKind KINDS[] = {
      {HE_111, strike, -3, 1, bomb},
      {IL_2, strike, -15, -5, strafe, -10, strafeCentre},
      {PE_8, strike, -3, 1, bomb},
      {PO_2, patrol},
      {YAK_9, patrol},
      {LI_2, dropMen},
      {JU_52, dropMen},
      {B_17, strike, -7, 5, wingBombs},
      {HS_129, attack, -1, 1, allBombs},
      {P_47, attack, -13, -7, strafe, -10, strafeCentre},
      {P_47_BOMBER, attack, -1, 1, allBombs},
      {C_47, dropMen},
      {C_47_FULL, dropMen},
      {HALIFAX, strike, -5, 4, wingBombs, 1, allBombs},
      {C_54, dropTanks},
  };
  static constexpr PlaneKind PLAIN;
  const auto found = std::ranges::find(KINDS, unitId, &PlaneKind::id);
  return found == std::end(KINDS) ? PLAIN : *found;
}

}
