#include "battle/bots/tank_hunt_bot.h"

#include <algorithm>
#include <utility>

#include "battle/battle.h"
#include "battle/units.h"

namespace battle {

void TankHuntBot::step(Battle& battle) {
  constexpr double PAUSE_MS = 4000, PATIENCE_MS = 30'000;
  if (battle.over() || battle.time() < next) return;
  while (next <= battle.time()) next += PAUSE_MS;  // the bot may join late
  const Units& units = battle.units();
  const Unit* tank = nullptr;
  for (const Unit* unit : units.of(Side::enemy))
    if (unit->alive()) tank = unit;
  if (!tank) return;
  // The bot only fights while the player does, so a player who does nothing gets no prize. When the player's army
  // has fallen, the bot fights on alone.
  bool isLed = false, hasFallen = true;
  for (const Unit* unit : units.of(Side::own)) {
    if (!unit->alive() || unit->controller == Controller::bot) continue;
    hasFallen = false;
    isLed = isLed || unit->path || unit->attack || unit->barrage.on;
  }
  if (isLed || hasFallen) lastActive = battle.time();
  if (lastActive < 0 || battle.time() > lastActive + PATIENCE_MS) return;
  std::vector<UnitId> free, batteries, guns;
  for (const Unit* unit : units.of(Side::own)) {
    if (!unit->alive() || unit->controller != Controller::bot || unit->path || unit->target == tank->id ||
        unit->barrage.on)
      continue;
    (unit->type->firesAtCells() ? batteries : free).push_back(unit->id);
    if (unit->deployed) guns.push_back(unit->id);
  }
  if (!guns.empty()) battle.give({Side::own, Controller::bot, order::SetDeployed{guns, false}});
  for (const auto* squad : {&free, &batteries})
    if (!squad->empty()) battle.give({Side::own, Controller::bot, order::AttackUnit{*squad, tank->id}});
}

}
