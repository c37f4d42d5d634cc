// Which factory produces which unit. Tanks of other countries have factories of their own.
#pragma once
#include <vector>

#include "core/edition.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace home {

// The kind of building that produces this unit; 0: none.
int factoryKind(const store::dict::Unit&, const core::Edition&);

// The units that a factory offers, as rows of cards.
struct FactoryUnit {
  int id = 0, level = 1, column = 1;
};
std::vector<FactoryUnit> factoryUnits(const player::Player&, int dictBuildingId);
// Whether this factory builds units of another country. Its level unlocks them instead of research.
bool isAllied(const core::Edition&, int dictBuildingId);

}
