#pragma once
#include <vector>

#include "core/edition.h"
#include "player/player.h"
#include "store/dictionary.h"

// Which factory makes which unit. Another country's tanks come from a factory of their own.
namespace home {

// The kind of building that works on a unit; 0: none can.
int factoryKind(const store::dict::Unit&, const core::Edition&);

// Units that can be ordered in a factory: its rows of cards.
struct FactoryUnit {
  int id = 0, level = 1, column = 1;
};
std::vector<FactoryUnit> factoryUnits(const player::Player&, int dictBuildingId);
bool isAllied(const core::Edition&, int dictBuildingId);  // its level opens its units, not research

}
