#include "battle/win_conditions/zones.h"

#include "battle/constants.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"
#include "battle/zones.h"

namespace battle {

void ZonesWinCondition::second() {
  if (wiped != EndReason::none) world.referee.end(wiped);
  Zones& zones = world.zones;
  zones.second();
  if (zones.owned(Side::own) == 5) return world.referee.end(EndReason::winZones);
  if (zones.owned(Side::enemy) == 5) return world.referee.end(EndReason::failZones);
  if (zones.heldFor() >= ZONE_HOLDING_TIME)  // the same for everybody, also against a bot
    return world.referee.end(zones.holder() == Side::own ? EndReason::winTime : EndReason::failTime);
  if (zones.secondsToDraw() == 0) world.referee.end(EndReason::draw);
}

// Only who was there from the start counts:
// reinforcements don't save an army, nor do they have to be hunted down.
void ZonesWinCondition::died(const Unit&) {
  if (!world.rules.wipedArmyEnds) return;
  int left[3] = {};
  for (const Unit& unit : world.units)
    if (unit.isStarter && unit.type->family != Family::decoration) ++left[int(unit.side)];
  const int own = left[int(Side::own)], enemy = left[int(Side::enemy)];
  if (!own == !enemy) return;
  wiped = own ? EndReason::winArmy : EndReason::loseArmy;
  world.referee.end(wiped);
}

// An army that was bought for this battle lasts as long as it; its planes return all the same.
void ZonesWinCondition::settle(Outcome& outcome) const {
  if (!world.setup.isAutoArmy) outcome.survivors = world.referee.scorer().unitsLeft();
  outcome.survivors.merge(world.referee.scorer().planes());
}

}
