#include "battle/referee.h"

#include "battle/damage.h"
#include "battle/script.h"
#include "battle/units.h"
#include "battle/win_conditions/win_condition.h"
#include "battle/world.h"
#include "battle/zones.h"

namespace battle {

namespace {
using enum EndReason;
// How long a device waits for the other one to confirm the end of the battle, in ms.
constexpr double LONGEST_WAIT = 15'000;
}

Referee::Referee(World& world) : world(world), winCondition(makeWinCondition(world)), score(world) {}
Referee::~Referee() = default;

void Referee::start() {
  score.start();
  if (winCondition) winCondition->start();
}

void Referee::step(double ms) {
  if (over() || !winCondition) return;
  if (proposed != none && world.now > proposedAt + LONGEST_WAIT) return finish(proposed);
  if (world.stopped) return;
  seconds += ms / 1000;
  for (sinceSecondMs += ms; sinceSecondMs >= 1000 && !world.stopped; sinceSecondMs -= 1000) {
    const EndReason reason = winCondition->secondPassed();
    secondsWon = isVictory(reason) && world.connection == Connection::connected ? secondsWon + 1 : 0;
    end(reason);
    if (!world.stopped) world.script.secondPassed(seconds);
  }
}

std::optional<double> Referee::timeLeft() const {
  return winCondition ? winCondition->timeLeft() : std::nullopt;
}

void Referee::planeShotDown(const UnitType& type, Side side) {
  if (!over()) score.planeShotDown(type, side);
}

void Referee::unitDied(const Unit& unit) {
  gone.insert(unit.number);
  if (over()) return;
  score.died(unit);
  if (winCondition) end(winCondition->died(unit));
}

void Referee::unitMoved(const Unit& unit) {
  if (winCondition && !over()) end(winCondition->moved(unit));
}

// The group tells a carrier's soldiers from reinforcements of the same kind. Only the soldiers' own device knows it. So
// the other one may count too many, but the owner reports the end in time. Nobody owns a shared army alone, so there
// both devices have to count the same soldiers.
bool Referee::isOfStartingArmy(const Unit& unit) const {
  const bool isGroupKnown = unit.group && !world.rules.sharesArmy;
  return unit.isStarter || std::ranges::any_of(world.setup.army, [&](const PlacedUnit& placed) {
           const UnitType* type = world.catalogue().unit(placed.kind);
           return type && type->family != Family::aircraft && placed.side == unit.side &&
                  (!isGroupKnown || placed.group == unit.group) &&
                  std::ranges::count(type->carries, unit.type->id);
         });
}

bool Referee::isStopped() const { return world.stopped; }
bool Referee::isHost() const { return world.setup.online.isHost; }

void Referee::end(EndReason reason) {
  constexpr int PATIENCE = 30;  // seconds
  if (reason == none || over() || proposed != none) return;
  if (world.connection == Connection::none) return finish(reason);
  if (!isHost()) {
    // The host decides who owns the zones. So it also decides whether the battle ends because of them.
    const bool isHostsWord = reason == draw || reason == failZones || reason == failTime;
    if (isHostsWord && !world.setup.online.arePartners()) return;
    if (isVictory(reason)) {
      // If the host doesn't report the guest's victory, the guest ends the battle without the host.
      if (secondsWon > PATIENCE) finish(reason);
      return;
    }
  }
  proposed = reason;
  proposedAt = world.now;
  world.stopped = isHost();
}

void Referee::surrender(Side side) {
  if (winCondition) end(winCondition->givenUp(side));
}

bool Referee::losePeer(bool isOurFault) {
  world.connection = Connection::none;
  if (!over() && proposed != none) finish(proposed);  // nobody will confirm it any more
  if (!winCondition || winCondition->replacePeer()) return !over();
  if (!over()) finish(isOurFault ? failDisconnect : winDisconnect);
  // The opponent may have won meanwhile, even if this device has seen another end.
  if (isOurFault) result.reason = failDisconnect, result.won = false;
  return false;
}

void Referee::finish(EndReason reason) {
  result.reason = reason;
  result.won = isVictory(reason);
  result.battleTime = seconds;
  result.tally = score.tally();
  world.stopped = true;
  if (winCondition) winCondition->settle(result);
  world.tell(event::Ended{});
}

// --- online

report::Score Referee::scoreToSend() const {
  report::Score score{.heldFor = world.zones.heldFor()};
  const bool arePartners = world.setup.online.arePartners();
  const auto owners = world.zones.owners();
  for (std::size_t zone = 0; zone < owners.size(); ++zone)
    score.zones[zone] = arePartners ? owners[zone] : other(owners[zone]);
  const EndReason reason = over() ? result.reason : proposed;
  if (reason == none) return score;
  score.end = arePartners ? reason : asOpponentSees(reason);
  score.dead.assign(gone.begin(), gone.end());
  return score;
}

void Referee::receiveScore(const report::Score& report) {
  receivedEnds += report.end != none;
  if (over() || (isHost() && (proposed == none || report.end == none))) return;
  if (!isHost()) world.zones.receiveOwners(report.zones, report.heldFor);
  if (report.end == none) return;
  gone.insert(report.dead.begin(), report.dead.end());
  finish(isHost() ? proposed : report.end);
}

}
