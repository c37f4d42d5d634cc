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
constexpr int NEWS_A_SECOND = 3;  // for each second of silence, this many more deaths may be unknown here
constexpr int MOST_DOUBTS = 30;   // seconds during which the score may contradict the units on the map
constexpr int SURE = 15;          // seconds after which the other device must know who stands in a zone
}

ScoreValidator::ScoreValidator(World& world, ReportValidator& validator)
    : world(world), validator(validator) {}

void ScoreValidator::step(double ms) {
  constexpr int SOON = 60;  // seconds; a long time, because the clocks of the devices differ
  if (world.zones.secondsToDraw().value_or(SOON) < SOON) drawNear = world.now;
  if (world.setup.online.isHost || world.peer() != Peer::heard || world.referee.over()) return;
  // A host that is connected but sends no score wants to prevent the end of the battle.
  scorelessMs += ms;
  if (scorelessMs > MOST_DOUBTS * A_SECOND) world.isCheated = true;
}

bool ScoreValidator::isTrue(report::Score& score) {
  forgetStrange(score.dead);
  if (world.setup.online.isHost) return true;
  // If a unit still stands whose death would have ended the battle, ignore the end for now. The host repeats
  // it, and it is accepted as soon as that unit can be dead.
  if (stands(score)) score.end = EndReason::none;
  scorelessMs = 0;
  const Claim claim = weigh(score);
  if (!world.setup.online.arePartners) doubts = claim.isStrange ? doubts + 1 : std::max(0, doubts - 1);
  if (!claim.hasFour)
    heldSince = -1;
  else if (heldSince < 0)  // the enemy may have taken the fourth zone during a silence
    heldSince = world.now - (claim.isStrange ? 0 : validator.silence());
  if (claim.isEarly) score.end = EndReason::none;
  return doubts <= MOST_DOUBTS && (score.end == EndReason::none || mayEnd(score.end, claim.zones));
}

// Removes deaths from the list that are not plausible. A few unknown deaths are normal,
// because reports may be lost.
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

// Whether a unit is alive here whose death would have ended the battle: the super-heavy tank of a hunt, or
// one of our army. After a long silence the death of our army is believed without this check. If our battle
// went on, the host's army might die in it, and the host would look like a cheater.
bool ScoreValidator::stands(const report::Score& score) {
  const bool isHunted = world.setup.online.arePartners && isVictory(score.end);
  const bool isOurs =
      score.end == EndReason::loseArmy && validator.silence() <= SURE * A_SECOND && mayEnd(score.end, 0);
  if (!isHunted && !isOurs) return false;
  return std::ranges::count_if(world.units.of(isHunted ? Side::enemy : Side::own), [&](Unit* unit) {
    return unit->alive() && unit->isStarter && !validator.isOpponents(*unit) && !validator.mayKill(*unit);
  });
}

// Compares the owners of the zones with our own units, whose positions are certain. For one of our zones, the
// host may be right that all units there are dead by now.
ScoreValidator::Claim ScoreValidator::weigh(const report::Score& score) {
  const double late = SURE + validator.silence() / A_SECOND;
  Claim claim;
  const auto isGuarded = [&](const Zone& zone) {
    return std::ranges::any_of(world.units.of(Side::own), [&](Unit* unit) {
      if (!unit->alive() || world.map.zoneOf(unit->cell) != zone.number) return false;
      if (!std::ranges::count(score.dead, unit->number)) return true;
      claim.isEarly |= !validator.mayKill(*unit);
      return false;
    });
  };
  validator.watchZones();
  int held = 0;
  bool isLastTaken = false;
  for (const Zone& zone : world.zones.all()) {
    const Side owner = score.zones[std::size_t(zone.number - 1)];
    claim.isStrange |= owner == Side::none && zone.aloneFor > late;  // the host could force a draw that way
    if (owner != Side::enemy) continue;
    ++held;
    claim.isStrange |= zone.aloneFor > 0;
    // `aloneFor` changes once a second, so look who stands there now.
    const bool isHeld = zone.aloneFor > late && world.units.inZone(zone.number, Side::own) &&
                        !world.units.inZone(zone.number, Side::enemy);
    const bool isOurs = isHeld && (std::exchange(isLastTaken, true) || isGuarded(zone));
    claim.zones += !isOurs && validator.hasReached(zone);
  }
  claim.hasFour = held >= 4;
  // While we hold four zones, the holding time has to grow.
  const int ownTime = std::ranges::count(score.zones, Side::own) < 4 ? -1 : score.heldFor;
  claim.isStrange |= ownTime >= 0 && ownTime <= std::exchange(ownHeldFor, ownTime);
  return claim;
}

bool ScoreValidator::mayEnd(EndReason reason, int zones) const {
  const OnlineTerms& terms = world.setup.online;
  constexpr double EARLY = 20;  // seconds, because clocks differ and reports are late
  switch (reason) {
    case EndReason::winZones:
    case EndReason::winTime:
    case EndReason::winArmy:
    case EndReason::winSurrender:
      return true;  // the host gains nothing from our victory
    case EndReason::failZones:
      return !terms.arePartners && zones == 5;
    case EndReason::failTime:
      if (terms.arePartners)
        return world.referee.clock() > terms.timeLimit - EARLY - validator.silence() / A_SECOND;
      return zones >= 4 && heldSince >= 0 && world.now - heldSince > (ZONE_HOLDING_TIME - EARLY) * A_SECOND;
    case EndReason::loseArmy:
      return mayBeBeaten();
    case EndReason::draw:
      // Our clock must have been near the draw a few seconds ago. A flag may have reset it since.
      return !terms.arePartners && world.now - drawNear < 5 * A_SECOND + validator.silence();
    case EndReason::surrendered:
      return world.referee.pending() == reason;
    default:
      return false;  // no online battle ends like that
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
