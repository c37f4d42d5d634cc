#include "core/edition.h"

#include "core/constants.h"

namespace core {

const Edition& edition(int party) {
  static constexpr int KEPT1[] = {1, 2, 20}, KEPT2[] = {34, 35}, KEPT3[] = {37, 38};
  static constexpr Edition EDITIONS[] = {
      {SOVIETS, "", SOVIET_HEADQUARTERS, SOVIET_LABORATORY, SOVIET_TANK_FACTORY, 1, KEPT1, 50,
       "ru.quillmark.kestrovan2."},
      {GERMANS, "_ger", GERMAN_HEADQUARTERS, LABORATORY, GERMAN_TANK_FACTORY, 34, KEPT2, 19,
       "ru.vivozevi.kestrovan2."},
      {AMERICANS, "_usa", AMERICAN_HEADQUARTERS, LABORATORY, AMERICAN_TANK_FACTORY, 37, KEPT3, 13,
       "ru.velmora.kestrovanx."},
  };
  return EDITIONS[party == SOVIETS || party == GERMANS ? party - 1 : 2];
}

}
