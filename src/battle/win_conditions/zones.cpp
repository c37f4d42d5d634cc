#include "battle/win_conditions/zones.h"

#include "battle/constants.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"
#include "battle/zones.h"

namespace battle {

void ZonesWinCondition::secondPassed() {
  if (wiped != EndReason::none) world.referee.end(wiped);
  Zones& zones = world.zones;
  zones.secondPassed();
  if (zones.owned(Side::own) == 5) return world.referee.end(EndReason::winZones);
  if (zones.owned(Side::enemy) == 5 && world.referee.clock() > EARLIEST_DEFEAT)
    return world.referee.end(EndReason::failZones);
  if (zones.heldFor() >= ZONE_HOLDING_TIME)
    return world.referee.end(zones.holder() == Side::own ? EndReason::winTime : EndReason::failTime);
  if (zones.secondsToDraw() == 0) world.referee.end(EndReason::draw);
}

// Only units that were there from the start count. Reinforcements don't save an army, and the
// winner needn't destroy them.
void ZonesWinCondition::died(const Unit&) {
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
void ZonesWinCondition::settle(Outcome& outcome) const {
  if (!world.setup.isArmyLent) outcome.survivors = world.referee.scorer().unitsLeft();
  outcome.survivors.merge(world.referee.scorer().planes());
}

}
