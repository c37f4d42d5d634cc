#include "battle/peer/score_validator.h"

#include <algorithm>
#include <utility>

#include "battle/constants.h"
#include "battle/map.h"
#include "battle/peer/report_validator.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"
#include "battle/zones.h"

namespace battle {

namespace {
constexpr int MOST_NEWS = 6, MOST_NEWS_AFTER_SILENCE = 16;
constexpr int NEWS_A_SECOND = 3;  // more are dead after each second of silence
constexpr int MOST_DOUBTS = 30;   // seconds in which the score contradicts what stands on the map
constexpr int SURE = 15;          // seconds after which the other device must know who stands in a zone
}

ScoreValidator::ScoreValidator(World& world, ReportValidator& validator)
    : world(world), validator(validator) {}

void ScoreValidator::step(double ms) {
  constexpr int SOON = 60;  // seconds: clocks differ
  if (world.zones.secondsToDraw().value_or(SOON) < SOON) drawNear = world.now;
  if (world.setup.online.isHost || world.peer() != Peer::heard || world.referee.over()) return;
  // A host who is there but keeps the score to himself wants no end.
  scorelessMs += ms;
  if (scorelessMs > MOST_DOUBTS * A_SECOND) world.isCheated = true;
}

bool ScoreValidator::isTrue(report::Score& told) {
  forgetStrange(told.dead);
  if (world.setup.online.isHost) return true;
  if (stands(told)) told.end = EndReason::none;  // it is told again until he can have fallen
  scorelessMs = 0;
  const Claim claim = weigh(told);
  if (!world.setup.online.arePartners) doubts = claim.isStrange ? doubts + 1 : std::max(0, doubts - 1);
  if (!claim.hasFour)
    heldSince = -1;
  else if (heldSince < 0)  // he may have taken the last one when nobody heard
    heldSince = world.now - (claim.isStrange ? 0 : validator.silence());
  if (claim.isEarly) told.end = EndReason::none;
  return doubts <= MOST_DOUBTS && (told.end == EndReason::none || mayEnd(told.end, claim.zones));
}

// The last news may have been lost: a few more are dead than we know.
void ScoreValidator::forgetStrange(std::vector<int>& dead) const {
  const auto isNews = [&](int number) {
    const Unit* unit = world.units.byNumber(number);
    return unit && unit->alive() && unit->origin != Origin::peer;
  };
  const auto isStrange = [&](int number) {
    return isNews(number) && !validator.mayHarm(*world.units.byNumber(number));
  };
  if (std::ranges::count_if(dead, isStrange) > MOST_NEWS) std::erase_if(dead, isStrange);
  const double most = MOST_NEWS_AFTER_SILENCE + NEWS_A_SECOND * validator.silence() / A_SECOND;
  if (std::ranges::count_if(dead, isNews) > most) std::erase_if(dead, isNews);
}

// The tank that both hunt, or our army. After a long silence our army has fallen: if we fought on, his might fall here,
// and he would seem to lie.
bool ScoreValidator::stands(const report::Score& told) {
  const bool isHunted = world.setup.online.arePartners && isVictory(told.end);
  const bool isOurs =
      told.end == EndReason::loseArmy && validator.silence() <= SURE * A_SECOND && mayEnd(told.end, 0);
  if (!isHunted && !isOurs) return false;
  return std::ranges::count_if(world.units.of(isHunted ? Side::enemy : Side::own), [&](Unit* unit) {
    return unit->alive() && unit->isStarter && !validator.isOpponents(*unit) && !validator.mayKill(*unit);
  });
}

// Our own units stand where we know them to stand. The guards of the last zone may be dead by now.
ScoreValidator::Claim ScoreValidator::weigh(const report::Score& told) {
  const double late = SURE + validator.silence() / A_SECOND;
  Claim claim;
  const auto isGuarded = [&](const Zone& zone) {
    return std::ranges::any_of(world.units.of(Side::own), [&](Unit* unit) {
      if (!unit->alive() || world.map.zoneOf(unit->cell) != zone.number) return false;
      if (!std::ranges::count(told.dead, unit->number)) return true;
      claim.isEarly |= !validator.mayKill(*unit);
      return false;
    });
  };
  validator.watchZones();
  int held = 0;
  bool isLastTaken = false;
  for (const Zone& zone : world.zones.all()) {
    const Side owner = told.zones[std::size_t(zone.number - 1)];
    claim.isStrange |= owner == Side::none && zone.aloneFor > late;  // that could make it a draw
    if (owner != Side::enemy) continue;
    ++held;
    claim.isStrange |= zone.aloneFor > 0;
    // Within this second the first of them may have come.
    const bool isHeld = zone.aloneFor > late && world.units.inZone(zone.number, Side::own) &&
                        !world.units.inZone(zone.number, Side::enemy);
    const bool isOurs = isHeld && (std::exchange(isLastTaken, true) || isGuarded(zone));
    claim.zones += !isOurs && validator.hasReached(zone);
  }
  claim.hasFour = held >= 4;
  // And once we hold four of them, their clock runs.
  const int ownTime = std::ranges::count(told.zones, Side::own) < 4 ? -1 : told.heldFor;
  claim.isStrange |= ownTime >= 0 && ownTime <= std::exchange(ownHeldFor, ownTime);
  return claim;
}

bool ScoreValidator::mayEnd(EndReason reason, int zones) const {
  const OnlineTerms& terms = world.setup.online;
  constexpr double EARLY = 20;  // seconds: clocks differ, and messages wait
  switch (reason) {
    case EndReason::winZones:
    case EndReason::winTime:
    case EndReason::winArmy:
    case EndReason::winSurrender:
      return true;  // he has nothing from it
    case EndReason::failZones:
      return !terms.arePartners && zones == 5;
    case EndReason::failTime:
      if (terms.arePartners)
        return world.referee.clock() > terms.timeLimit - EARLY - validator.silence() / A_SECOND;
      return zones >= 4 && heldSince >= 0 && world.now - heldSince > (ZONE_HOLDING_TIME - EARLY) * A_SECOND;
    case EndReason::loseArmy:
      return mayBeBeaten();
    case EndReason::draw:
      // The zone that was taken in that last second is here already, and its flag moves.
      return !terms.arePartners && world.now - drawNear < 5 * A_SECOND + validator.silence();
    case EndReason::surrendered:
      return world.referee.pending() == reason;
    default:
      return false;  // no battle of two people ends like that
  }
}

bool ScoreValidator::mayBeBeaten() const {
  int left = 0;
  for (const Unit& unit : world.units) {
    if (unit.side != Side::own || !unit.isStarter || unit.origin == Origin::peer) continue;
    if (++left > MOST_NEWS_AFTER_SILENCE || !validator.mayHarm(unit)) return false;
  }
  return true;
}

}
