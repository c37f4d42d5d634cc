#include "core/edition.h"

namespace core {

const Edition& edition(int party) {
  static constexpr int KEPT1[] = {1, 2, 20}, KEPT2[] = {34, 35}, KEPT3[] = {37, 38};
  static constexpr Edition EDITIONS[] = {
      {1, "", 1, 4, 5, 1, KEPT1, 50, "ru.quillmark.kestrovan2."},
      {2, "_ger", 29, 30, 31, 34, KEPT2, 19, "ru.vivozevi.kestrovan2."},
      {3, "_usa", 35, 30, 38, 37, KEPT3, 13, "ru.velmora.kestrovanx."},
  };
  return EDITIONS[party == SOVIETS || party == GERMANS ? party - 1 : 2];
}

}
