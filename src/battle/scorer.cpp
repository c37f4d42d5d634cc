#include "battle/scorer.h"

#include <algorithm>

#include "battle/units.h"
#include "battle/world.h"

namespace battle {

namespace {
bool armyUnit(const Unit& unit) {
  return unit.side == Side::own && unit.group != 0 && unit.group != PARATROOPERS;
}
}

void Scorer::start() {
  for (const Unit& unit : world.units) {
    if (!armyUnit(unit)) continue;
    const int kind = unit.type->id;
    const bool isMine = unit.origin == Origin::local;
    ++counts.start[kind];
    if (unit.isAuto) ++counts.startAuto[kind];
    if (isMine) ++counts.ownStart[kind];
    if (isMine && unit.isAuto) ++counts.ownStartAuto[kind];
  }
}

void Scorer::countKill(const UnitType& type) {
  ++counts.kills[type.id];
  ++counts.killCount;
  ++counts
        .killsByFamily[std::min(std::size_t(core::familyOf(type.rowType)), counts.killsByFamily.size() - 1)];
}

// Planes aren't units on the map. The player's planes count as support losses.
void Scorer::planeShotDown(const UnitType& type, Side side) {
  if (side == Side::enemy) return countKill(type);
  ++counts.supportLosses[type.id];
  ++counts.supportLossCount;
}

void Scorer::died(const Unit& unit) {
  if (unit.leaves) return;  // no loss: for example, a carrier that has released its soldiers
  const int kind = unit.type->id;
  if (armyUnit(unit)) {
    ++counts.losses[kind];
    ++counts.unitsLost;
    if (unit.type->carries.empty()) ++counts.armyLosses;
    if (unit.isStarter && unit.origin == Origin::local) ++counts.ownLosses[kind];
  } else if (unit.side == Side::own && !unit.group) {
    ++counts.supportLosses[kind];
    ++counts.supportLossCount;
  } else if (unit.side == Side::enemy) {
    countKill(*unit.type);
  }
}

UnitCounts Scorer::unitsLeft() const {
  UnitCounts left;
  for (const auto& [kind, number] : counts.ownStart)
    if (const int back = number - countOf(counts.ownLosses, kind) - countOf(counts.ownStartAuto, kind);
        back > 0)
      left[kind] = back;
  return left;
}

UnitCounts Scorer::planes() const {
  UnitCounts planes;
  for (const auto& entry : world.setup.army) {
    const UnitType* type = world.catalogue().unit(entry.unitDictID);
    if (type && type->family == Family::aircraft && entry.side == Side::own && !entry.isAuto)
      ++planes[entry.unitDictID];
  }
  return planes;
}

}
