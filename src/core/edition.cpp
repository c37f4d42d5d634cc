/*
 * Holds the table of the three editions and answers which buildings and generals an edition has.
 * Both answers follow one rule: what the edition lists as its own is there, what only another
 * edition lists is not, and what none of them lists is there unless an exception rules it out.
 */
#include "core/edition.h"

#include <algorithm>

#include "core/constants.h"

namespace core {

const Edition& edition(int party) {
  static constexpr int PERMANENT1[] = {1, 2, 20}, PERMANENT2[] = {34, 35}, PERMANENT3[] = {37, 38},
                       AMERICAN_ONLY[] = {39, 40, 41}, NEVER_AMERICAN[] = {5, 7, 27};
  static constexpr Edition EDITIONS[] = {
      {.party = SOVIETS,
       .tableSuffix = "",
       .hqId = SOVIET_HEADQUARTERS,
       .labId = SOVIET_LABORATORY,
       .tankFactoryId = SOVIET_TANK_FACTORY,
       .defaultGeneral = 1,
       .permanentGenerals = PERMANENT1,
       .absentGenerals = AMERICAN_ONLY,
       .productPrefix = "ru.quillmark.kestrovan2."},
      {.party = GERMANS,
       .tableSuffix = "_ger",
       .hqId = GERMAN_HEADQUARTERS,
       .labId = LABORATORY,
       .tankFactoryId = GERMAN_TANK_FACTORY,
       .defaultGeneral = 34,
       .permanentGenerals = PERMANENT2,
       .absentGenerals = AMERICAN_ONLY,
       .productPrefix = "ru.vivozevi.kestrovan2."},
      {.party = AMERICANS,
       .tableSuffix = "_usa",
       .hqId = AMERICAN_HEADQUARTERS,
       .labId = LABORATORY,
       .tankFactoryId = AMERICAN_TANK_FACTORY,
       .defaultGeneral = 37,
       .permanentGenerals = PERMANENT3,
       .absentGenerals = NEVER_AMERICAN,
       .productPrefix = "ru.velmora.kestrovanx."},
  };
  // Parties count from 1 and rows from 0, so the rows must stay in the order of the party numbers.
  return EDITIONS[party == SOVIETS || party == GERMANS ? party - 1 : 2];
}

template <class Condition>
static bool isOfAnyEdition(Condition isOf) {
  return isOf(edition(SOVIETS)) || isOf(edition(GERMANS)) || isOf(edition(AMERICANS));
}

bool Edition::hasBuilding(int kind) const {
  if (kind == VEHICLE_FACTORY) return party == AMERICANS;
  const auto isOf = [kind](const Edition& one) {
    return kind == one.hqId || kind == one.labId || kind == one.tankFactoryId;
  };
  // The edition's own ids come first because laboratory 30 belongs to two editions: the second
  // test alone would take it from both.
  return isOf(*this) || !isOfAnyEdition(isOf);
}

bool Edition::hasGeneral(int dictId) const {
  const auto isIn = [dictId](std::span<const int> ids) {
    return std::ranges::find(ids, dictId) != ids.end();
  };
  const auto isOf = [&](const Edition& one) { return isIn(one.permanentGenerals); };
  // For the Soviets, general 34 drops out as a permanent German one, but 39 is permanent nowhere
  // and needs `absentGenerals`.
  return isOf(*this) || (!isIn(absentGenerals) && !isOfAnyEdition(isOf));
}

}
