#include "battle/win_conditions/armies.h"

#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {

// Only units that were there from the start count, and soldiers who were in their carriers. Reinforcements don't save
// an army, and the winner needn't destroy them.
EndReason ArmiesWinCondition::died(const Unit& gone) {
  if (!world.rules.endsWhenArmyIsLost) return EndReason::none;
  // The report of the soldiers who have just left this carrier may have been lost. It comes again.
  if (gone.leaves && !gone.type->carries.empty()) return EndReason::none;
  int left[3] = {};
  for (const Unit& unit : world.units)
    if (unit.type->family != Family::decoration && world.referee.isOfStartingArmy(unit))
      ++left[int(unit.side)];
  const int own = left[int(Side::own)], enemy = left[int(Side::enemy)];
  if (!own == !enemy) return EndReason::none;
  return wiped = own ? EndReason::winArmy : EndReason::loseArmy;
}

// An army that the game lent doesn't return to the player's stock. The player's own planes return in any
// case.
void ArmiesWinCondition::settle(Outcome& outcome) const {
  if (!world.setup.isArmyLent) outcome.survivors = world.referee.scorer().unitsLeft();
  outcome.survivors.merge(world.referee.scorer().planes());
}

}
