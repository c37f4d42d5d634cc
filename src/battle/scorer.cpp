/*
 * Keeps the tally of a battle: start() records the armies, then each death or lost plane is booked
 * as a kill, an army loss or a support loss. Beside the tally, `brought` follows the units that
 * the player may take home.
 */
#include "battle/scorer.h"

#include <algorithm>

#include "battle/units.h"
#include "battle/world.h"

namespace battle {

namespace {
bool armyUnit(const Unit& unit) {
  return unit.side == Side::own && unit.group != 0 && unit.group != PARATROOPER_GROUP;
}
}

void Scorer::start() {
  for (const Unit& unit : world.units) {
    if (!armyUnit(unit)) continue;
    const int kind = unit.type->id;
    const bool isMine = unit.controller == Controller::local;
    ++counts.start[kind];
    // Lent units count as the player's own in the tally, but not in `brought`, since they don't
    // return to his stock.
    if (isMine) ++counts.ownStart[kind];
    if (isMine && !unit.isLent) ++brought[kind];
  }
}

void Scorer::countKill(const UnitType& type) {
  ++counts.kills[type.id];
  ++counts.killCount;
  // Families beyond the end of the array share its last slot.
  ++counts
        .killsByFamily[std::min(std::size_t(core::familyOf(type.rowType)), counts.killsByFamily.size() - 1)];
}

// Planes aren't units, so died() doesn't count them. Lost planes of the player's side are support losses.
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
    // Reinforcements aren't starters, so their deaths must not lower `brought`, which start()
    // filled without them.
    if (unit.isStarter && unit.controller == Controller::local) {
      ++counts.ownLosses[kind];
      if (!unit.isLent) --brought[kind];
    }
  } else if (unit.side == Side::own && !unit.group) {
    // Paratroopers on the player's side have a group but aren't army units, so their deaths are
    // counted nowhere.
    ++counts.supportLosses[kind];
    ++counts.supportLossCount;
  } else if (unit.side == Side::enemy) {
    countKill(*unit.type);
  }
}

UnitCounts Scorer::unitsLeft() const {
  UnitCounts left = brought;
  // died() lowers a kind to 0 without erasing it, so kinds with no survivors are dropped here.
  std::erase_if(left, [](const auto& kind) { return kind.second <= 0; });
  return left;
}

// Reads the setup, not the losses: a plane that was shot down is still listed.
UnitCounts Scorer::planes() const {
  UnitCounts planes;
  for (const auto& entry : world.setup.army) {
    const UnitType* type = world.catalogue().unit(entry.kind);
    if (type && type->family == Family::aircraft && entry.side == Side::own && !entry.isLent)
      ++planes[entry.kind];
  }
  return planes;
}

}
