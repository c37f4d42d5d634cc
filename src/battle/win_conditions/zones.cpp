#include "battle/win_conditions/zones.h"

#include "battle/constants.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"
#include "battle/zones.h"

namespace battle {

void ZonesWinCondition::secondPassed() {
  ArmiesWinCondition::secondPassed();
  Zones& zones = world.zones;
  zones.secondPassed();
  if (zones.owned(Side::own) == 5) return world.referee.end(EndReason::winZones);
  if (zones.owned(Side::enemy) == 5 && world.referee.clock() > EARLIEST_DEFEAT)
    return world.referee.end(EndReason::failZones);
  if (zones.heldFor() >= ZONE_HOLDING_TIME)
    return world.referee.end(zones.holder() == Side::own ? EndReason::winTime : EndReason::failTime);
  if (zones.secondsToDraw() == 0) world.referee.end(EndReason::draw);
}

}
