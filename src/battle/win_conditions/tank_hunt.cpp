#include "battle/win_conditions/tank_hunt.h"

#include "battle/map.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"

namespace battle {

void TankHuntWinCondition::start() {
  for (Unit* tank : world.units.of(Side::enemy)) {
    if (tank->duty || tank->controller == Controller::peer) continue;  // the other device drives it
    tank->duty = std::make_unique<Duty>();
    tank->duty->restMs = float(world.setup.online.hunt->restSeconds) * 1000;
    for (int zone = 1; zone <= 5; ++zone)
      if (const auto& cells = world.map.level().cellsOf(zone); !cells.empty())
        tank->duty->tour.push_back(cells[cells.size() / 2]);
  }
}

EndReason TankHuntWinCondition::secondPassed() {
  const EndReason wiped = ArmiesWinCondition::secondPassed();
  return wiped == EndReason::none && !*timeLeft() ? EndReason::failTime : wiped;
}

// From now on, this device drives the tank, and a bot leads the partner's army.
bool TankHuntWinCondition::replacePeer() {
  for (Unit& unit : world.units)
    if (unit.controller == Controller::peer) unit.controller = Controller::bot;
  start();
  return true;
}

std::optional<double> TankHuntWinCondition::timeLeft() const {
  return std::max(0.0, world.setup.online.hunt->seconds - world.referee.clock());
}

}
