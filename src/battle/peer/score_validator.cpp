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
// For each second without reports, a score may contain this many more deaths that we haven't seen
constexpr int NEWS_A_SECOND = 3;
// The host counts as a cheater if `doubts` exceeds this limit, or if no score arrives for more than this
// number of seconds.
constexpr int MOST_DOUBTS = 30;
constexpr int SURE = 15;  // when our units have held a zone for this number of seconds, the host must know it
}

ScoreValidator::ScoreValidator(World& world, ReportValidator& validator)
    : world(world), validator(validator) {}

void ScoreValidator::step(double ms) {
  constexpr int SOON = 60;  // seconds by which the host's countdown to a draw can be ahead of ours
  if (world.zones.secondsToDraw().value_or(SOON) < SOON) drawNear = world.now;
  if (world.setup.online.isHost || world.peer() != Peer::heard || world.referee.over()) return;
  // A host that is connected but sends no score wants to prevent the end of the battle.
  scorelessMs += ms;
  if (scorelessMs > MOST_DOUBTS * A_SECOND) world.isCheated = true;
}

bool ScoreValidator::isTrue(report::Score& score) {
  forgetStrange(score.dead);
  if (world.setup.online.isHost) return true;
  // If the battle can't be over yet, ignore the reported end. The host repeats its report, so the end can
  // still be accepted later.
  if (endsTooEarly(score)) score.end = EndReason::none;
  scorelessMs = 0;
  const Claim claim = weigh(score);
  if (!world.setup.online.arePartners) doubts = claim.isStrange ? doubts + 1 : std::max(0, doubts - 1);
  if (!claim.hasFour)
    heldSince = -1;
  else if (heldSince < 0)  // the enemy may have got four zones earlier, while no reports arrived
    heldSince = world.now - (claim.isStrange ? 0 : validator.silence());
  if (claim.isEarly) score.end = EndReason::none;
  return doubts <= MOST_DOUBTS && (score.end == EndReason::none || mayEnd(score.end, claim.zones));
}

// `dead` may contain units that are still alive here, because reports get lost. If there are too many of
// these units, removes them all from `dead`. Fewer are allowed if no enemy can have hit them. Units of the
// other player always stay in `dead`.
void ScoreValidator::forgetStrange(std::vector<int>& dead) const {
  const auto isNews = [&](int number) {
    const Unit* unit = world.units.byNumber(number);
    return unit && unit->alive() && unit->origin != Origin::peer;
  };
  const auto isStrange = [&](int number) {
    return isNews(number) && !validator.mayBeHit(*world.units.byNumber(number));
  };
  if (std::ranges::count_if(dead, isStrange) > MOST_NEWS) std::erase_if(dead, isStrange);
  const double most = MOST_NEWS_AFTER_SILENCE + NEWS_A_SECOND * validator.silence() / A_SECOND;
  if (std::ranges::count_if(dead, isNews) > most) std::erase_if(dead, isNews);
}

// Whether the score reports an end that comes too early: the super-heavy tank of a hunt, or a unit of our
// army, can't be dead yet. After a silence of more than SURE seconds, a defeat of our army is accepted
// without this check. If we ignored the defeat, our battle would go on, and we might destroy the host's army.
// The host wouldn't confirm this victory, because its own battle is over, and would look like a cheater.
bool ScoreValidator::endsTooEarly(const report::Score& score) {
  const bool isHunted = world.setup.online.arePartners && isVictory(score.end);
  const bool isOurs =
      score.end == EndReason::loseArmy && validator.silence() <= SURE * A_SECOND && mayEnd(score.end, 0);
  if (!isHunted && !isOurs) return false;
  return std::ranges::count_if(world.units.of(isHunted ? Side::enemy : Side::own), [&](Unit* unit) {
    return unit->alive() && unit->isStarter && !validator.isOpponents(*unit) &&
           !validator.killIfPossible(*unit);
  });
}

// Compares the owners of the zones in the score with the positions of our units. The enemy can't own a zone
// that our units hold. But the enemy may just have taken one such zone, if `score.dead` contains all our
// units there.
ScoreValidator::Claim ScoreValidator::weigh(const report::Score& score) {
  const double late = SURE + validator.silence() / A_SECOND;
  Claim claim;
  const auto isGuarded = [&](const Zone& zone) {
    return std::ranges::any_of(world.units.of(Side::own), [&](Unit* unit) {
      if (!unit->alive() || world.map.zoneOf(unit->cell) != zone.number) return false;
      if (!std::ranges::count(score.dead, unit->number)) return true;
      claim.isEarly |= !validator.killIfPossible(*unit);
      return false;
    });
  };
  validator.watchZones();
  int held = 0;
  bool isLastTaken = false;
  for (const Zone& zone : world.zones.all()) {
    const Side owner = score.zones[std::size_t(zone.number - 1)];
    // A dishonest host could force a draw by never giving us the zones that we hold.
    claim.isStrange |= owner == Side::none && zone.aloneFor > late;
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
  // While we hold four zones, `heldFor` must grow from score to score.
  const int ownTime = std::ranges::count(score.zones, Side::own) < 4 ? -1 : score.heldFor;
  claim.isStrange |= ownTime >= 0 && ownTime <= std::exchange(ownHeldFor, ownTime);
  return claim;
}

bool ScoreValidator::mayEnd(EndReason reason, int zones) const {
  const OnlineTerms& terms = world.setup.online;
  // Even an honest host can end the battle this many seconds too early by our clock: clocks differ, and
  // reports arrive late.
  constexpr double EARLY = 20;
  switch (reason) {
    case EndReason::winZones:
    case EndReason::winTime:
    case EndReason::winArmy:
    case EndReason::winSurrender:
      return true;  // even a false victory doesn't harm us
    case EndReason::failZones:
      return !terms.arePartners && zones == 5;
    case EndReason::failTime:
      if (terms.arePartners)
        return world.referee.clock() > terms.timeLimit - EARLY - validator.silence() / A_SECOND;
      return zones >= 4 && heldSince >= 0 && world.now - heldSince > (ZONE_HOLDING_TIME - EARLY) * A_SECOND;
    case EndReason::loseArmy:
      return mayBeBeaten();
    case EndReason::draw:
      // Each device counts the time to a draw by itself, and starts again when a flag moves. So it is enough
      // that a draw was near on this device a few seconds ago.
      return !terms.arePartners && world.now - drawNear < 5 * A_SECOND + validator.silence();
    case EndReason::surrendered:
      return world.referee.pending() == reason;
    default:
      return false;  // no honest host reports these ends
  }
}

bool ScoreValidator::mayBeBeaten() const {
  int left = 0;
  for (const Unit& unit : world.units) {
    if (unit.side != Side::own || !unit.isStarter || unit.origin == Origin::peer) continue;
    if (++left > MOST_NEWS_AFTER_SILENCE || !validator.mayBeHit(unit)) return false;
  }
  return true;
}

}
