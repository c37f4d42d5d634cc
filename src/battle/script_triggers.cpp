/*
 * Goes through the script by ascending id on each call of secondPassed() and passes the events
 * that are due to Script::execute(). The id of a started event goes into firedEvents, which keeps
 * it from starting again and releases the events that wait for it.
 */
#include "battle/script_triggers.h"

#include <algorithm>

#include "battle/map.h"
#include "battle/script.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {

ScriptTriggers::ScriptTriggers(World& world) : world(world), script(world.setup.script) {
  std::stable_sort(script.begin(), script.end(), [](const auto& a, const auto& b) { return a.id < b.id; });
}

bool ScriptTriggers::fired(int event) const {
  return std::find(firedEvents.begin(), firedEvents.end(), event) != firedEvents.end();
}

// If an event waits for one with a lower id, both can start in the same second.
void ScriptTriggers::secondPassed(double seconds) {
  for (std::size_t at = 0; at < script.size(); ++at) {
    MissionEvent& event = script[at];
    // An id of 0 would count as fired already, so the event takes its place in the sorted script,
    // counted from 1.
    if (!event.id) event.id = int(at) + 1;
    if (event.triggerTime > seconds || fired(event.id) || !fired(event.triggerEvent)) continue;
    if (event.triggerZone && !world.units.inZone(event.triggerZone, event.triggerSide)) continue;
    firedEvents.push_back(event.id);
    // An event whose kind the rules leave out still counts as fired, so that the events waiting
    // for it can start.
    if (event.kind <= world.rules.lastEvent) fire(event);
  }
}

void ScriptTriggers::fire(MissionEvent event) {
  const auto& level = world.map.level();
  // `fired` points to the parameter `event`, so it is valid only until fire() returns.
  FiredEvent fired{&event, level.cellsOf(event.zoneFrom), level.cellsOf(event.zoneTo), {}};
  if (core::takesUnits(event.kind) && event.zoneFrom)
    for (const Unit& unit : world.units) {
      if (world.map.zoneOf(unit.cell) != event.zoneFrom || unit.carriedBy) continue;
      // The player's units may stand there, too. The script must not lead them away.
      if (unit.side == Side::own && !unit.isLedByComputer()) continue;
      if (event.kind == core::EventKind::move && unit.side != event.side) continue;
      fired.units.push_back(unit.id);
    }
  world.tell(event::ScriptFired{event.id});
  world.script.execute(fired);
}

}
