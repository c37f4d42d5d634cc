#include "battle/win_conditions/armies.h"

#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {

void ArmiesWinCondition::secondPassed() {
  if (wiped != EndReason::none) world.referee.end(wiped);
}

// Only units that were there from the start count. Reinforcements don't save an army, and the
// winner needn't destroy them.
void ArmiesWinCondition::died(const Unit&) {
  if (!world.rules.endsWhenArmyIsLost) return;
  int left[3] = {};
  for (const Unit& unit : world.units)
    if (unit.isStarter && unit.type->family != Family::decoration) ++left[int(unit.side)];
  const int own = left[int(Side::own)], enemy = left[int(Side::enemy)];
  if (!own == !enemy) return;
  wiped = own ? EndReason::winArmy : EndReason::loseArmy;
  world.referee.end(wiped);
}

// An army that the game lent doesn't return to the player's stock. The player's own planes return in any
// case.
void ArmiesWinCondition::settle(Outcome& outcome) const {
  if (!world.setup.isArmyLent) outcome.survivors = world.referee.scorer().unitsLeft();
  outcome.survivors.merge(world.referee.scorer().planes());
}

}
