/*
 * Watches a battle from outside and gathers what its last line reports. The constructor takes
 * stock of both armies, step() then reads the events of each step, and line() formats the result
 * without changing anything. Two clocks run side by side: lastNoise knows only shots, hits, bursts
 * and deaths, while lastSound also counts planes in the air. A step that is left out loses its
 * events for good.
 */
#include "record.h"

#include <algorithm>
#include <cstdio>
#include <variant>

#include "battle/air_support.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"

namespace {
constexpr double SILENCE = 5;  // seconds without a shot; a player notices it
constexpr double LULL = 12;    // seconds of silence in which a player can look round and place guns
constexpr int BESIDE = 5;      // cells between a bomb and units that it was probably meant for

bool isNoise(const battle::Event& event) {
  return std::holds_alternative<battle::event::Shot>(event) ||
         std::holds_alternative<battle::event::UnitHit>(event) ||
         std::holds_alternative<battle::event::Burst>(event) ||
         std::holds_alternative<battle::event::UnitDied>(event);
}
}

Record::Record(const battle::Battle& battle, const store::Dictionary& dictionary)
    : dictionary(dictionary),
      ownAtStart(battle.units().count(battle::Side::own)),
      enemiesAtStart(battle.units().count(battle::Side::enemy)),
      mostEnemies(enemiesAtStart) {
  // Units that the computer leads are on the player's side but not part of the player's army, so
  // they add neither weight nor price.
  for (const auto* unit : battle.units().of(battle::Side::own))
    if (!unit->isLedByComputer()) {
      const auto& row = dictionary.units[unit->type->id];
      weight += row.weight;
      if (row.price().currency == store::Currency::steel) dearest = std::max(dearest, row.build_price);
    }
  // Planes that can be called are not among the units, so their weight is added here.
  for (const auto& wing : battle.air().wings()) weight += wing.count * dictionary.units[wing.kind].weight;
}

double Record::step(const battle::Battle& battle) {
  mostEnemies = std::max(mostEnemies, battle.units().count(battle::Side::enemy));
  noteEvents(battle);
  const auto events = battle.events();
  const auto& planes = battle.air().planes();
  const double now = battle.time() / 1000;
  const bool shots = std::any_of(events.begin(), events.end(), isNoise);
  // A plane whose waiting time is over is flying. It gives the player something to watch, so it
  // ends a lull, but not a silence.
  if (shots ||
      std::any_of(planes.begin(), planes.end(), [](const auto& plane) { return plane.waitMs <= 0; })) {
    // The calm before the first shot is no lull. firstShot is set further below, so the first shot
    // itself does not count one either.
    if (firstShot >= 0 && now - lastSound >= LULL) ++lulls;
    lastSound = now;
  }
  if (!shots) return 0;
  if (firstShot < 0) firstShot = now;
  return endSilence(now);
}

// Measures from the last noise to now and starts anew. With noise at 40 s and again at 52 s, the
// silence is 12 s: it becomes the longest if none was longer, with 40 as its beginning, and adds
// 12 to the sum. As lastNoise starts at 0, the time before the first shot counts as well.
double Record::endSilence(double now) {
  const double silence = now - lastNoise;
  if (silence > longest) longest = silence, longestSince = lastNoise;
  if (silence > SILENCE) silent += silence;
  lastNoise = now;
  return silence;
}

// Updates `waves`.
void Record::noteEvents(const battle::Battle& battle) {
  const auto& units = battle.units();
  // The event of the script that fired last in this step. Units and planes that come after it in
  // the list belong to it, so the order of the events matters; it is forgotten when the step ends.
  Wave* coming = nullptr;
  // Marks an enemy in every wave that holds it, but only if the player's side sees it at this
  // moment.
  const auto seen = [&](battle::UnitId id) {
    const auto* unit = units.find(id);
    if (!unit || unit->side != battle::Side::enemy || !battle.vision().shows(battle::Side::own, *unit))
      return;
    for (auto& [event, wave] : waves)
      if (auto found = wave.units.find(id); found != wave.units.end()) found->second.fought = true;
  };
  for (const auto& event : battle.events()) {
    if (auto fired = std::get_if<battle::event::ScriptFired>(&event)) {
      coming = &waves[fired->eventId];
      for (const auto* unit : units.of(battle::Side::enemy))  // enemies who were there before and move now
        if (unit->duty && unit->duty->eventId == fired->eventId) coming->units[unit->id] = {unit->type->id};
    } else if (auto joined = std::get_if<battle::event::UnitJoined>(&event)) {
      const auto* unit = units.find(joined->unit);
      // Paratroopers may land long after the event that sent their plane, so they go to a wave
      // that has planes. If several have some, the one with the highest event number gets them,
      // because the loop runs to the end.
      Wave* bringer = coming;
      if (unit && unit->group == battle::PARATROOPER_GROUP)
        for (auto& [id, wave] : waves)
          if (!wave.planes.empty()) bringer = &wave;
      if (bringer && unit && unit->side == battle::Side::enemy) bringer->units[unit->id] = {unit->type->id};
    } else if (auto plane = std::get_if<battle::event::PlaneComing>(&event)) {
      const auto* flying = battle.air().find(plane->plane);
      if (coming && flying && flying->side == battle::Side::enemy)
        coming->planes[plane->plane] = flying->type->id;
    } else if (auto shot = std::get_if<battle::event::Shot>(&event)) {
      if (shot->by) seen(shot->by);
    } else if (auto hit = std::get_if<battle::event::UnitHit>(&event)) {
      seen(hit->unit);
    } else if (auto burst = std::get_if<battle::event::Burst>(&event)) {
      if (burst->munition != battle::Munition::bomb && burst->munition != battle::Munition::planeGun)
        continue;
      const core::Cell cell = core::cellAt(burst->at);
      const auto own = units.of(battle::Side::own);
      // It is enough that one living unit is within 5 cells in both directions. Then each wave
      // with a plane still in the air counts as bombed, since the burst is not matched to a plane.
      if (std::any_of(own.begin(), own.end(), [&](const auto* unit) {
            return unit->alive() &&
                   std::max(std::abs(unit->cell.x - cell.x), std::abs(unit->cell.y - cell.y)) <= BESIDE;
          }))
        for (auto& [id, wave] : waves)
          for (const auto& [raider, kind] : wave.planes) wave.isBombed |= bool(battle.air().find(raider));
    }
  }
}

// The weight of the units that the player met, as the limits of an army count it.
int Record::metWeight(const Wave& wave) const {
  int weight = 0;
  for (const auto& [id, unit] : wave.units)
    if (unit.fought) weight += dictionary.units[unit.kind].weight;
  // Planes count all together or not at all, unlike units, which count one by one.
  if (wave.isBombed)
    for (const auto& [id, kind] : wave.planes) weight += dictionary.units[kind].weight;
  return weight;
}

Record::Price Record::priceOf(const battle::UnitCounts& units) const {
  Price sum;
  for (const auto& [kind, count] : units) {
    const auto& row = dictionary.units[kind];
    (row.price().currency == store::Currency::soldiers ? sum.soldiers : sum.steel) += count * row.build_price;
  }
  return sum;
}

std::string Record::line(const battle::Battle& battle) const {
  // The last silence has not been ended by a shot. It is ended in a copy, so the real record stays
  // as it is: with the last noise at 300 s and the end at 320 s, the line includes these 20 s.
  // Lulls are not treated so; one counts only when a sound follows it.
  Record whole = *this;
  whole.endSilence(battle.time() / 1000);
  const auto& outcome = battle.referee().outcome();
  const auto& tally = battle.referee().tally();
  const Price army = priceOf(tally.start), lost = priceOf(tally.losses);
  std::string reached;
  for (const core::Objective objective : outcome.newlyReached) reached += std::to_string(int(objective));
  std::string met;
  for (const auto& [event, wave] : waves)
    if (const int weight = this->metWeight(wave))
      met += (met.empty() ? "" : ",") + std::to_string(event) + ":" + std::to_string(weight);
  char text[1000];
  // Without any shot, firstShot is still -1 and is printed so. Empty lists become "-", so that the
  // number of words in the line stays the same.
  std::snprintf(
      text, sizeof text,
      "%s %s time %.0f lost %d killed %d goals %s own %d weight %d dearest %d enemy %d most %d left %d shot %.0f "
      "silence %.0f since %.0f silent %.0f lulls %d met %s steel %d/%d soldiers %d/%d hash %016llx",
      battle.over() ? outcome.won ? "won" : "lost" : "open", battle::nameOf(outcome.reason),
      battle.referee().clock(), tally.unitsLost, tally.killCount, reached.empty() ? "-" : reached.c_str(),
      ownAtStart, weight, dearest, enemiesAtStart, mostEnemies, battle.units().count(battle::Side::enemy),
      firstShot, whole.longest, whole.longestSince, whole.silent, lulls, met.empty() ? "-" : met.c_str(),
      lost.steel, army.steel, lost.soldiers, army.soldiers, (unsigned long long)battle.hash());
  return text;
}
