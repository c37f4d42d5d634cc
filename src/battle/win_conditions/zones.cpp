#include "battle/win_conditions/zones.h"

#include "battle/constants.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"
#include "battle/zones.h"

namespace battle {

EndReason ZonesWinCondition::secondPassed() {
  using enum EndReason;
  Zones& zones = world.zones;
  zones.secondPassed();
  if (const EndReason wiped = ArmiesWinCondition::secondPassed(); wiped != none) return wiped;
  if (zones.owned(Side::own) == 5) return winZones;
  if (zones.owned(Side::enemy) == 5 && world.referee.clock() > EARLIEST_DEFEAT) return failZones;
  if (zones.heldFor() >= ZONE_HOLDING_TIME) return zones.holder() == Side::own ? winTime : failTime;
  return zones.secondsToDraw() == 0 ? draw : none;
}

}
