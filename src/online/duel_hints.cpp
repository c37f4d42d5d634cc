#include "online/duel_hints.h"

#include <algorithm>

#include "battle/facing.h"
#include "battle/referee.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "core/lessons.h"
#include "kit/text.h"
#include "kit/tutor.h"
#include "player/lessons.h"
#include "player/player.h"

namespace online {

using battle::Side;

namespace {
constexpr int WINNING_ZONES = 4;  // a side that holds them long enough wins
// If at most this number of units of the starting army is left, each loss brings a warning.
constexpr std::size_t FEW_UNITS = 5;
constexpr engine::Ms ZONE_ARROW_TIME = 5000, ARROWS_TIME = 8000;
}

DuelHints::DuelHints(engine::Owner& scene, kit::Context& context, battlefield::Field& field,
                     battlefield::CommandPanel& commandPanel, VersusBar& versus)
    : scene(scene),
      context(context),
      field(field),
      commandPanel(commandPanel),
      versus(versus),
      battle(field.battle),
      silentChanges(battle.setup().online.isOnWater ? 0 : 2),
      unitsAtWarning(FEW_UNITS + 1) {}

void DuelHints::begin() {
  if (!battle.setup().online.isOnWater)
    explainRule();
  else if (context.tutor.markShown(core::lesson::SHIPS))
    field.officer.say("ships_carry_squads", enemyCamp());
  showZonesToTake();
  scene.every(1000, [this](int) {
    warnOfAttack();
    explainNewUnits();
  });
}

void DuelHints::hear(const battle::Event& event) {
  if (const auto* changed = std::get_if<battle::event::ZoneChanged>(&event); changed && silentChanges-- <= 0)
    announceOwner(battle.zones().zone(changed->zone));
  if (battle.zones().holder() != Side::none) explainRule();
  if (std::holds_alternative<battle::event::UnitDied>(event)) warnOfLastUnits();
}

// Announces the zone's new owner. Arrows show the player which zones to take next.
void DuelHints::announceOwner(const battle::Zone& zone) {
  versus.tell(zone.owner);
  // While the warning about the player's last units is shown, its arrows stay.
  if (warning && unitsAtWarning <= FEW_UNITS) return;
  field.hidePointers();
  pointing.cancel();
  if (zone.owner != Side::enemy) return showZonesToTake();
  if (isEnemyWinning()) return warnOfLostZones();
  field.pointAt(battlefield::toVec(zone.centrePoint));
  hideArrowsAfter(ZONE_ARROW_TIME);
}

// While the enemy holds four zones, a countdown to the enemy's victory runs. Asks the player to take a zone
// back.
void DuelHints::warnOfLostZones() {
  // Half of the countdown. In a fight, players often miss the first warning.
  constexpr engine::Ms AGAIN = 30'000;
  again.cancel();
  if (battle.over() || !isEnemyWinning()) return field.hidePointers();
  showZonesToTake();
  if (warning) warning->remove();
  if (field.officer.hint) field.officer.hint->remove();  // this warning can't wait
  warning = field.officer.showWords(commandPanel, context.texts["four_zones_lost"]);
  warning->every(250, [this, &words = *warning](int) {
    if (!isEnemyWinning()) words.remove();
  });
  field.officer.hint = *warning;
  again = scene.after(AGAIN, [this] {
    if (isEnemyWinning() && !warning) warnOfLostZones();
  });
}

bool DuelHints::isEnemyWinning() const { return battle.zones().owned(Side::enemy) == WINNING_ZONES; }

// While a side holds four zones, a countdown to its victory runs. Then each zone that the player loses decides much:
// it stops the player's countdown, or it was their last one. So they have to know in time that enemies come.
void DuelHints::warnOfAttack() {
  constexpr engine::Ms APART = 20'000;
  constexpr int READING = 4;  // seconds in which the player reads whose the fourth zone is
  const engine::Ms now = scene.app().now();
  if (battle.over() || battle.zones().holder() == Side::none || battle.zones().heldFor() < READING ||
      now < nextAttackWarning)
    return;
  const auto& zones = battle.zones().all();
  const auto attacked = std::ranges::find_if(zones, [this](const auto& zone) { return isAttacked(zone); });
  if (attacked == zones.end()) return;
  nextAttackWarning = now + APART;
  versus.tell("zone-lost", core::fill(context.texts["place_attacked"], "##1", context.texts["place"]));
  if (warning) return;  // the arrows show the player's last units
  field.hidePointers();
  field.pointAt(battlefield::toVec(attacked->centrePoint));
  hideArrowsAfter(ZONE_ARROW_TIME);
}

// Whether the enemies that the player sees near this zone outnumber the player's units in it.
bool DuelHints::isAttacked(const battle::Zone& zone) const {
  constexpr float NEAR = 8 * battle::GROUND_PER_CELL;
  int attackers = 0;
  battle.units().near(Side::enemy, zone.centrePoint, NEAR, [&](const battle::Unit& unit) {
    attackers += !unit.isInside() && battle.vision().shows(Side::own, unit);
  });
  return zone.owner == Side::own && attackers > battle.units().inZone(zone.number, Side::own);
}

void DuelHints::showZonesToTake() {
  const battle::Zones& zones = battle.zones();
  // If the enemy owns four zones, taking the free fifth one doesn't stop the enemy's countdown.
  const bool isFreeUseful = zones.holder() != Side::enemy;
  std::vector<battlefield::PointedPlace> places;
  for (const battle::Zone& zone : zones.all())
    if (zone.owner == Side::enemy ||
        (isFreeUseful && zone.owner == Side::none && zone.number != zones.camp(Side::own)))
      places.push_back({zone.centrePoint});
  field.pointAt(places);
  hideArrowsAfter(ARROWS_TIME);
}

void DuelHints::hideArrowsAfter(engine::Ms time) {
  pointing.cancel();
  pointing = scene.after(time, [this] { field.hidePointers(); });
}

// Explains how the zones decide the battle.
void DuelHints::explainRule() {
  if (field.officer.hint || !context.tutor.markShown(core::lesson::ZONES)) return;
  field.officer.say("standard_fight", enemyCamp());
}

// A place that the officer's message mustn't cover.
engine::Vec DuelHints::enemyCamp() const {
  const battle::Zones& zones = battle.zones();
  return battlefield::toVec(zones.zone(zones.camp(Side::enemy)).centrePoint);
}

// Warns the player when at most FEW_UNITS of the starting army are left. When the last of these units dies,
// the player loses, even with four zones.
void DuelHints::warnOfLastUnits() {
  if (battle.over()) return;
  Units last;
  for (const battle::Unit* unit : battle.units().of(Side::own))
    if (unit->alive() && battle.referee().isOfStartingArmy(*unit)) last.push_back(unit);
  if (last.empty() || last.size() >= unitsAtWarning) return;
  unitsAtWarning = last.size();
  if (warning) warning->remove();
  warning = field.officer.showWords(
      commandPanel, core::fill(context.texts["starting_army_left"], "##1", std::to_string(last.size())),
      isLowerEdgeFree(last));
  if (!field.officer.hint) field.officer.hint = *warning;
  pointAt(last);
}

// If the officer's current message is in the upper half of the screen, the warning goes to the lower edge.
// Without a message, it goes there if one of the last units is in the upper half.
bool DuelHints::isLowerEdgeFree(const Units& last) const {
  const float middle = scene.app().stage().height / 2;
  if (field.officer.hint) return field.officer.hint->y < middle;
  return std::ranges::any_of(last, [&](const battle::Unit* unit) {
    return field.onGround().toScreen(battlefield::toVec(unit->at)).y < middle;
  });
}

void DuelHints::pointAt(const Units& last) {
  field.hidePointers();
  for (const battle::Unit* unit : last) {
    // While a unit is on a ship, its own position doesn't change.
    const battle::Unit* ship = battle.units().alive(unit->carriedBy);
    field.pointAt(battlefield::toVec((ship ? ship : unit)->at));
  }
  pointing.cancel();
  // warnOfLostZones() removes these arrows, even if it has nothing to warn of.
  pointing = scene.after(ARROWS_TIME, [this] { warnOfLostZones(); });
}

// Explains that the player has to tap a zone's pin to call the new units.
void DuelHints::explainNewUnits() {
  if (battle.over() || field.officer.hint || warning || !commandPanel.groups.freeSlot() ||
      context.player.lessons.isPassed(core::lesson::ZONE_UNITS))
    return;
  for (const battle::Zone& zone : battle.zones().all()) {
    if (!battle.zones().isReady(zone.number, Side::own)) continue;
    if (!context.tutor.markShown(core::lesson::ZONE_UNITS)) return;
    const engine::Vec place = battlefield::toVec(zone.centrePoint);
    field.officer.say("zone_units_wait", place);
    aboutUnits = field.officer.hint;
    field.hidePointers();
    field.pointAt(place);
    arrowToUnits = field.arrowChanges();
    hideArrowsAfter(kit::readingTime(context.texts["zone_units_wait"]));
    return;
  }
}

void DuelHints::unitsCalled() {
  field.officer.rememberLesson(core::lesson::ZONE_UNITS);
  if (!aboutUnits) return;
  aboutUnits->remove();  // the message asks for a tap on a picture that disappears now
  if (field.arrowChanges() == arrowToUnits) field.hidePointers();
}

}
