#include "record.h"

#include <algorithm>
#include <cstdio>
#include <variant>

#include "battle/units.h"

namespace {
constexpr double LULL = 15;  // seconds without a shot that a player notices

bool isNoise(const battle::Event& event) {
  return std::holds_alternative<battle::event::Shot>(event) ||
         std::holds_alternative<battle::event::UnitHit>(event) ||
         std::holds_alternative<battle::event::Burst>(event) ||
         std::holds_alternative<battle::event::UnitDied>(event);
}
}

Record::Record(const battle::Battle& battle, const store::Dictionary& dictionary)
    : dictionary(dictionary),
      own(battle.units().count(battle::Side::own)),
      enemy(battle.units().count(battle::Side::enemy)),
      mostEnemies(enemy) {}

void Record::step(const battle::Battle& battle) {
  mostEnemies = std::max(mostEnemies, battle.units().count(battle::Side::enemy));
  const auto events = battle.events();
  if (std::none_of(events.begin(), events.end(), isNoise)) return;
  const double now = battle.time() / 1000;
  if (firstShot < 0) firstShot = now;
  endSilence(now);
}

void Record::endSilence(double now) {
  const double silence = now - lastNoise;
  if (silence > longest) longest = silence, longestSince = lastNoise;
  if (silence > LULL) silent += silence;
  lastNoise = now;
}

Record::Price Record::worth(const battle::UnitCounts& units) const {
  Price sum;
  for (const auto& [kind, count] : units) {
    const auto& row = dictionary.units[kind];
    (row.price().currency == store::Currency::soldiers ? sum.soldiers : sum.steel) += count * row.build_price;
  }
  return sum;
}

std::string Record::line(const battle::Battle& battle) const {
  Record whole = *this;
  whole.endSilence(battle.time() / 1000);
  const auto& outcome = battle.referee().outcome();
  const auto& tally = battle.referee().tally();
  const Price army = worth(tally.start), lost = worth(tally.losses);
  std::string goals;
  for (int goal : outcome.newGoals) goals += std::to_string(goal);
  char text[400];
  std::snprintf(text, sizeof text,
                "%s %s time %.0f lost %d killed %d goals %s own %d enemy %d most %d left %d shot %.0f "
                "silence %.0f since %.0f silent %.0f steel %d/%d soldiers %d/%d hash %016llx",
                battle.over() ? outcome.won ? "won" : "lost" : "open", battle::nameOf(outcome.reason),
                battle.referee().clock(), tally.unitsLost, tally.killCount,
                goals.empty() ? "-" : goals.c_str(), own, enemy, mostEnemies,
                battle.units().count(battle::Side::enemy), firstShot, whole.longest, whole.longestSince,
                whole.silent, lost.steel, army.steel, lost.soldiers, army.soldiers,
                (unsigned long long)battle.hash());
  return text;
}
