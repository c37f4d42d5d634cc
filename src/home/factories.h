// Which factory produces which unit.
#pragma once
#include <vector>

#include "core/edition.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace home {

// The kind of building that produces this unit; 0: none.
int factoryKind(const store::dict::Unit&, const core::Edition&);

struct FactorySlot {  // a factory of the player, and the time at which it is free
  int building = 0;
  player::Time start = 0;
};
// The factories that can do the work of this kind of factory.
std::vector<FactorySlot> factoriesFor(const player::Player&, int kind);

// The place of a unit in the factory's window. Each level is a row.
struct FactoryUnit {
  int id = 0, level = 1, column = 1;
};
std::vector<FactoryUnit> factoryUnits(const player::Player&, int kind);
// Whether this factory builds units of another country. Such units need no research, but a factory of a certain
// level.
bool isAllied(const core::Edition&, int kind);

}
