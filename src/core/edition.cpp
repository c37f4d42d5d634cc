#include "core/edition.h"

#include "core/constants.h"

namespace core {

const Edition& edition(int party) {
  static constexpr int KEPT1[] = {1, 2, 20}, KEPT2[] = {34, 35}, KEPT3[] = {37, 38};
  static constexpr Edition EDITIONS[] = {
      {.party = SOVIETS,
       .table = "",
       .hqId = SOVIET_HEADQUARTERS,
       .labId = SOVIET_LABORATORY,
       .tankFactoryId = SOVIET_TANK_FACTORY,
       .defaultGeneral = 1,
       .keptGenerals = KEPT1,
       .store = "ru.quillmark.kestrovan2."},
      {.party = GERMANS,
       .table = "_ger",
       .hqId = GERMAN_HEADQUARTERS,
       .labId = LABORATORY,
       .tankFactoryId = GERMAN_TANK_FACTORY,
       .defaultGeneral = 34,
       .keptGenerals = KEPT2,
       .store = "ru.vivozevi.kestrovan2."},
      {.party = AMERICANS,
       .table = "_usa",
       .hqId = AMERICAN_HEADQUARTERS,
       .labId = LABORATORY,
       .tankFactoryId = AMERICAN_TANK_FACTORY,
       .defaultGeneral = 37,
       .keptGenerals = KEPT3,
       .store = "ru.velmora.kestrovanx."},
  };
  return EDITIONS[party == SOVIETS || party == GERMANS ? party - 1 : 2];
}

}
