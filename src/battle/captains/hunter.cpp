/*
 * Sends the bot's idle units against one living enemy unit, at intervals of four seconds of battle
 * time.
 */
#include "battle/captains/hunter.h"

#include <utility>

#include "battle/battle.h"
#include "battle/units.h"

namespace battle {

void Hunter::step(Battle& battle) {
  constexpr double PAUSE_MS = 4000;
  if (battle.over() || battle.time() < next) return;
  next += PAUSE_MS;
  const Units& units = std::as_const(battle).units();
  const Unit* tank = nullptr;
  // The loop doesn't stop at a match, so the last living enemy in the list becomes the target.
  for (const Unit* unit : units.of(Side::enemy))
    if (unit->alive()) tank = unit;
  if (!tank) return;
  std::vector<UnitId> free, batteries, guns;
  for (const Unit* unit : units.of(Side::own)) {
    if (!unit->alive() || unit->origin != Origin::bot || unit->way || unit->target == tank->id ||
        unit->barrage.on)
      continue;
    (unit->type->firesAtCells() ? batteries : free).push_back(unit->id);
    // This unit is in a squad too, so it gets the order to pack up before the one to attack.
    if (unit->deployed) guns.push_back(unit->id);
  }
  if (!guns.empty()) battle.give({Side::own, Origin::bot, order::Deploy{guns, false}});
  for (const auto* squad : {&free, &batteries})
    if (!squad->empty()) battle.give({Side::own, Origin::bot, order::AttackUnit{*squad, tank->id}});
}

}
