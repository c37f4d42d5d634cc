#include "battlefield/battle_input.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>

#include "battle/air_support.h"
#include "battle/barrage.h"
#include "battle/map.h"
#include "battle/path_queue.h"
#include "battle/setup.h"
#include "battle/unit_type.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battlefield/landscape.h"
#include "battlefield/officer_hints.h"
#include "battlefield/order_marks.h"
#include "battlefield/refusal.h"
#include "core/lessons.h"
#include "kit/sounds.h"
#include "kit/tutor.h"
#include "player/lessons.h"
#include "player/player.h"

namespace battlefield {

using battle::Side, battle::Unit, battle::UnitId;
using Mark = TapAnswer::Mark;

namespace {
constexpr double TAP_PAUSE = 500;  // ms; least time between two orders by taps on the map

// Does the house hide this cell from the player?
bool hides(const battle::Building& house, core::Cell cell) {
  const core::Cell corner = house.level->corner;
  const auto& base = house.level->base;
  if (house.isDestroyed || base.empty() || cell.x > corner.x || cell.y > corner.y) return false;
  const auto column = [](core::Cell one) { return one.x - one.y; };
  const auto [left, right] = std::ranges::minmax(base, {}, column);
  return column(cell) >= column(left) && column(cell) <= column(right);
}
}

BattleInput::BattleInput(kit::Context& context, battle::Battle& battle, Selection& selection,
                         const Picker& picker, UnitRenderer& unitRenderer, Landscape& landscape,
                         OrderMarks& marks, OfficerHints& officer)
    : context(context),
      battle(battle),
      selection(selection),
      picker(picker),
      unitRenderer(unitRenderer),
      landscape(landscape),
      marks(marks),
      officer(officer) {}

void BattleInput::step(engine::Ms elapsed) { time += elapsed; }

// --- selection

const Unit* BattleInput::first() const {
  return selection.units.empty() ? nullptr : battle.units().alive(selection.units.front());
}

std::vector<UnitId> BattleInput::unitsToOrder() const {
  std::vector<UnitId> units = selection.units;
  for (const UnitId id : digging)
    if (const Unit* unit = battle.units().alive(id); unit && unit->diggingMs > 0) units.push_back(id);
  return units;
}

void BattleInput::select(std::vector<UnitId> units) {
  const auto isReady = [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return unit && (unit->selectable() || battle.rules().bothSidesObey);
  };
  digging.clear();
  std::ranges::remove_copy_if(units, std::back_inserter(digging), isReady);
  std::erase_if(units, std::not_fn(isReady));
  // The player may dig in one tank and take the others on. So an order calls the digging in off only if all dig in.
  const auto digsIn = [this](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return !unit || unit->isDiggingIn();
  };
  if (!units.empty() || !std::ranges::all_of(digging, digsIn)) std::erase_if(digging, digsIn);
  if (units != selection.units) officer.removeButtonHint();
  if (!units.empty()) officer.expectOrder();
  if (units.size() != 1 && aboutOne) aboutOne->remove();
  selection = {.units = std::move(units)};
  lastTap = -1e9;  // the next tap won't count as the second tap of a double tap
  for (UnitId id : selection.units) unitRenderer.pulse(id);
  const auto sails = [&](UnitId id) { return battle.units().find(id)->type->transportShip; };
  marks.docksShown = marks.docksShown && std::ranges::any_of(selection.units, sails);
  if (selectionChanged) selectionChanged();
}

void BattleInput::selectGroup(int group, UnitId leader) {
  std::vector<UnitId> units, ships;
  for (const Unit& unit : battle.units()) {
    if (unit.group != group || !(unit.obeysPlayer() || battle.rules().bothSidesObey)) continue;
    if (!unit.carriedBy)
      units.push_back(unit.id);
    else if (std::ranges::find(ships, unit.carriedBy) == ships.end())
      ships.push_back(unit.carriedBy);
  }
  if (units.empty()) units = std::move(ships);
  std::ranges::stable_partition(units, [&](UnitId id) { return id == leader; });
  // As after a tap on the ship. If a soldier leads, the next tap may send the squad aboard, and the pins would be
  // in the way.
  marks.docksShown = !units.empty() && battle.units().find(units.front())->type->transportShip;
  select(std::move(units));
  selection.squadAwaitsOrder = true;
}

void BattleInput::updateSelection() {
  const bool isLess = std::erase_if(selection.units, [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return !unit || unit->carriedBy;
  });
  const bool isOut = std::erase_if(digging, [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    if (unit && unit->selectable()) selection.units.push_back(id);
    return !unit || unit->diggingMs <= 0;
  });
  if ((isLess || isOut) && selectionChanged) selectionChanged();
}

// --- the meaning of a tap

TapAnswer BattleInput::answer(const PickedTarget& target) const {
  TapAnswer answer = answerTap(battle, selection.units, tapMode, target);
  const std::vector<UnitId> units = unitsToOrder();
  if (answer.select || units.size() == selection.units.size()) return answer;
  const bool isOnOne = !target.unit && std::ranges::any_of(digging, [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return unit && std::abs(unit->cell.x - target.cell.x) <= 1 && std::abs(unit->cell.y - target.cell.y) <= 1;
  });
  // A tap on a tank that is just leaving its hole gives orders only to the selected units.
  return isOnOne ? answer : answerTap(battle, units, tapMode, target);
}

BattleInput::Meaning BattleInput::meaningOf(Vec at) const {
  const auto mean = [this](const PickedTarget& target) { return Meaning{target, answer(target)}; };
  Meaning meaning = mean(picker.under(at));
  const bool isClosed = meaning.answer.mark == Mark::deny && !meaning.answer.order;
  if (const auto ground = isClosed ? beside(meaning.target, at) : std::nullopt)
    meaning = mean({.cell = *ground});
  if (mayMeanGround(meaning, at)) meaning.target.building = {};
  if (meaning.answer.orderOf<battle::order::Move>())
    if (const Unit* enemy = enemyBeside(at)) return mean({.unit = enemy->id, .cell = meaning.target.cell});
  meaning.intent = intentOf(meaning, at);
  if (meaning.intent == Intent::ally && meaning.answer.order) meaning.answer = {Mark::deny};
  return meaning;
}

BattleInput::Intent BattleInput::intentOf(const Meaning& meaning, Vec at) const {
  const bool isMove = meaning.answer.orderOf<battle::order::Move>();
  const bool isEntry = meaning.answer.orderOf<battle::order::EnterTrench>();
  if (isMove && isMissedPress(at)) return Intent::button;
  if ((isMove || isEntry) && wasEnemyThere(at)) return Intent::enemy;
  if (isMove && isLikelyTarget(meaning.target.cell)) return Intent::enemy;
  return isForAlly(meaning.answer, at) ? Intent::ally : Intent::place;
}

// All units may go to a house in the dark. If none of them could enter it, and the tap may have meant the ground beside
// it, the officer needn't say who can enter.
bool BattleInput::mayMeanGround(const Meaning& meaning, Vec at) const {
  const auto enters = [this](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return unit && unit->type->entersHouses();
  };
  return meaning.target.building && meaning.answer.mark == Mark::move &&
         std::ranges::none_of(unitsToOrder(), enters) && beside(meaning.target, at);
}

// The tap hit a house or trench that the units can't enter. Returns a free cell close to the tap, if there is
// one. The search around a ruin goes farther, because a tap beside a ruin may still hit the ruin.
std::optional<core::Cell> BattleInput::beside(const PickedTarget& target, Vec at) const {
  constexpr float EDGE = 12, RUBBLE = 26;
  const battle::BattleMap& map = battle.map();
  const battle::Building* house = target.building ? &map.building(target.building) : nullptr;
  const float edge = house && house->isDestroyed ? RUBBLE : EDGE;
  const core::MapPoint here = toMapPoint(at);
  for (const float x : {0.f, edge, -edge})
    for (const float y : {0.f, edge, -edge}) {
      const core::Cell cell = core::cellAt({here.x + x, here.y + y});
      if (map.passable(cell) && !map.is(cell, battle::TRENCH) && !(house && hides(*house, cell))) return cell;
    }
  return {};
}

// The first selected unit, if it is a long-range gun or a rocket launcher.
const Unit* BattleInput::battery() const {
  return first() && first()->type->firesAtCells() && !battle.rules().bothSidesObey ? first() : nullptr;
}

// Did the player try to command an ally? Nobody sends a squad to where a tank is just driving past. But allies often
// stand at the place that the player has to hold, so a tap there is an order to go there.
bool BattleInput::isForAlly(const TapAnswer& answer, Vec at) const {
  const Unit* ally = tapMode.kind == TapMode::none && !arePlanesChosen() ? picker.allyUnder(at) : nullptr;
  if (!ally || answer.select) return false;
  if (!answer.order) return selection.units.empty();
  return answer.orderOf<battle::order::Move>() && ally->type->vehicle() && ally->path;
}

// Was the tap meant for an enemy that has just died? Then the selected long-range guns or rocket launchers
// mustn't drive to the wreck. Other units mustn't, either, if they would have fired from where they are, and the enemy
// died while the finger came down.
bool BattleInput::wasEnemyThere(Vec at) const {
  constexpr float WRECK_RADIUS = 60;
  constexpr double LATE = 500, GUNS_LATE = 3000;
  const double since = time - lastKill.time;
  if (std::hypot(at.x - lastKill.at.x, at.y - lastKill.at.y) >= WRECK_RADIUS) return false;
  if (battery()) return since < GUNS_LATE;
  const auto firesFromHere = [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return unit && (unit->building ||
                    battle::groundDistance(unit->at, toMapPoint(lastKill.at)) <= unit->type->reach());
  };
  return since < LATE && std::ranges::any_of(selection.units, firesFromHere);
}

// Has the player just stopped the guns' fire, and does this tap send the guns into the fog? Players often press
// the button because they want to fire again. Then this tap was meant as a target. The next tap moves the guns.
bool BattleInput::isLikelyTarget(core::Cell cell) const {
  constexpr double SOON = 5000;
  const Unit* gun = battery();  // if it has been set up again, it can't go, and the officer says how to fire
  return gun && !gun->deployed && !battle.vision().sees(Side::own, cell) && time - fireStoppedAt < SOON;
}

void BattleInput::rememberStoppedFire() { fireStoppedAt = time; }

// A tap that just misses an enemy is an attack, not a move. Returns that enemy, unless it stands within the minimum
// range of the selected long-range guns or rocket launchers.
const Unit* BattleInput::enemyBeside(Vec at) const {
  constexpr float MARGIN = 12;
  constexpr float GUNS_MARGIN = 110;  // large, because the enemy moves while the finger comes down
  // Players don't send guns to the place of an enemy who fires from the dark. Such a tap is a target for as long as the
  // enemy stays there and the player may remember it.
  constexpr float GUNS_MEMORY = 60'000;
  if (!first() || first()->type->reach() <= 0 || battle.rules().bothSidesObey) return nullptr;
  const Unit* gun = battery();
  const Unit* enemy = gun ? picker.unitUnder(at, GUNS_MARGIN, GUNS_MEMORY) : picker.unitUnder(at, MARGIN);
  if (!enemy || !gun) return enemy;
  return battle::screenDistance(gun->at, enemy->at) >= battle::barrageRange(*gun).least ? enemy : nullptr;
}

bool BattleInput::isTarget(Vec at) const {
  const Unit* unit = first() ? picker.unitUnder(at) : nullptr;
  return unit && unit->side != first()->side;
}

// --- orders

void BattleInput::tap(Vec at) {
  if (intercept && intercept(picker.under(at))) return;
  const Meaning meaning = meaningOf(at);
  const auto& [target, answer, intent] = meaning;
  if (intent == Intent::enemy || intent == Intent::button) {
    if (intent == Intent::enemy) fireStoppedAt = -1e9;  // after a press, the next tap is still a target
    lastTap = time;  // the second tap of a double tap mustn't move the guns, either
    context.sounds.play("button-1");
    return marks.put(at, Mark::deny);
  }
  if (answer.order || !answer.select) {
    if (time - lastTap < TAP_PAUSE) return;  // the second tap of a double tap
    lastTap = time;
  }
  if (tapped) tapped(toMapPoint(at));
  context.sounds.play("button-1");
  if (target.building) landscape.pulse(target.building);
  if (const Unit* unit = battle.units().alive(target.unit); unit && unit->side != Side::own)
    officer.rememberAttack(unit->id);
  const Mark mark = carryOut(answer, at);
  if (intent == Intent::ally)
    officer.answer({"nobody_to_command"}, at);
  else if (const auto refusal =
               whyRefused(battle, {target, answer, unitsToOrder(), mark == Mark::deny, arePlanesChosen()}))
    explain(*refusal, mark, at);
  showResult(answer, mark, at);
}

void BattleInput::explain(const Refusal& refusal, Mark mark, Vec at) {
  // The player may want guns or dug-in tanks to stay while the others go. So the officer speaks of them only once.
  const bool isAboutRest = refusal.isAboutButton && mark == Mark::move && first();
  if (isAboutRest && squadsTold.contains(first()->group)) return;
  officer.answer(refusal, at);
  if (isAboutRest && officer.suggestsButton()) squadsTold.insert(first()->group);
}

Mark BattleInput::carryOut(const TapAnswer& answer, Vec at) {
  if (answer.stopSelected) order(battle::order::Stop{selection.units});
  if (!answer.order) return answer.mark;
  if (auto attack = answer.orderOf<battle::order::AttackUnit>()) unitRenderer.markTarget(attack->target);
  const bool isObeyed = order(*answer.order);
  updateSelection();  // tanks that have stopped digging in obey the next tap, too, also in a pause
  officer.rememberOrder(at);
  selection.squadAwaitsOrder = false;
  if (orderedByTap) orderedByTap(isObeyed);
  // The planes' button disappears, and the planes need a while to arrive. So tell the player that they are
  // coming.
  if (isObeyed && tapMode.kind == TapMode::airStrike && !answer.keepMode &&
      context.tutor.markShown(core::lesson::PLANES))
    officer.sayThen("planes_on_their_way");
  return isObeyed ? answer.mark : Mark::deny;
}

void BattleInput::showResult(const TapAnswer& answer, Mark mark, Vec at) {
  marks.put(at, mark);
  // Planes that refuse the order wait for another target.
  if (!answer.keepMode && !(mark == Mark::deny && tapMode.kind == TapMode::airStrike)) tapMode = {};
  // While the player chooses a target for planes, the pins above the docks stay as they are.
  if (tapMode.kind != TapMode::airStrike) marks.docksShown = answer.showDocks;
  const bool isRefused = answer.order && mark == Mark::deny;  // the units stay selected for another order
  if (answer.select && !isRefused)
    choose(answer);
  else if (answer.order && selectionChanged)
    selectionChanged();
  const auto* entry = answer.orderOf<battle::order::EnterTrench>();
  if (entry && !isRefused) selectLeftOver(entry->trench);
}

void BattleInput::selectLeftOver(battle::TrenchId trench) {
  std::vector<UnitId> others = selection.units;
  std::erase_if(others, [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return !unit || unit->trench == trench || unit->type->ship;  // a ship waits for those it has landed
  });
  if (others.empty()) return;
  select(std::move(others));
  lastTap = time;  // the second tap of a double tap isn't for them
}

void BattleInput::choose(const TapAnswer& answer) {
  const Unit* unit = answer.select->empty() ? nullptr : battle.units().alive(answer.select->front());
  // The player led a squad, and now selects one unit. Maybe the tap was meant for the ground or an enemy beside it.
  // So the officer explains that only this unit obeys now. But once the squad has had an order, a tap on a unit of
  // another squad is hardly a mistake. And a second tap on a house doesn't select the squad of who is inside.
  const bool mayBeMistake =
      unit && !unit->isInside() &&
      (selection.squadAwaitsOrder || std::ranges::find(selection.units, unit->id) != selection.units.end());
  if (mayBeMistake && !answer.showDocks && selection.units.size() > 1 && answer.select->size() == 1 &&
      !context.player.lessons.isPassed(core::lesson::WHOLE_SQUAD) && officer.isSilent() &&
      context.tutor.markShown(core::lesson::WHOLE_SQUAD)) {
    officer.say("one_obeys", toVec(unit->at));
    aboutOne = officer.hint;
  }
  if (unit && groupTapped) groupTapped(unit->group);
  if (!unit || !answer.wholeGroup || !unit->group) return select(*answer.select);
  selectGroup(unit->group, unit->id);
  if (context.tutor.wasShown(core::lesson::WHOLE_SQUAD)) officer.rememberLesson(core::lesson::WHOLE_SQUAD);
}

bool BattleInput::order(battle::Order::What what) {
  const Side side = first() && battle.rules().bothSidesObey ? first()->side : Side::own;
  return battle.give({side, battle::Controller::local, std::move(what)});
}

// On sea maps, paratroopers land on the shore near a dock. So the docks are shown while the player chooses the
// planes' target.
void BattleInput::setMode(TapMode next) {
  const auto jumps = [&](const battle::Wing& wing) {
    return wing.group == next.group && !battle.setup().catalogue->unit(wing.kind)->carries.empty();
  };
  if (next.kind == TapMode::airStrike && battle.setup().online.isOnWater)
    marks.docksShown = std::ranges::any_of(battle.air().wings(), jumps);
  else if (tapMode.kind == TapMode::airStrike)
    marks.docksShown = false;
  tapMode = next;
  selection.squadAwaitsOrder = false;
}

bool BattleInput::needsAnchor() const { return tapMode.kind == TapMode::airStrike && marks.docksShown; }

// --- the battle's answers

void BattleInput::hear(const battle::Event& event) {
  if (auto out = std::get_if<battle::event::SetOut>(&event)) {
    const Unit* unit = battle.units().alive(out->unit);
    const auto goal = unit && unit->path ? unit->path->goal() : std::nullopt;
    if (const auto all = unitsToOrder(); goal && std::ranges::find(all, unit->id) != all.end()) {
      marks.putGoal(toVec(core::centre(*goal) + unit->path->lane));
    }
  } else if (auto none = std::get_if<battle::event::NoPath>(&event)) {
    if (!areAllStuck(*none)) return;
    const Vec goal = toVec(core::centre(none->to));
    marks.put(goal, Mark::deny);
    // The sea and all other shores: there are docks or landing places that this unit can't reach by land. A landing
    // craft was sent ashore instead of to an anchor.
    const battle::BattleMap& map = battle.map();
    const Unit& unit = *battle.units().find(none->unit);
    const auto isAcross = [&](core::Cell cell) {
      return map.joined(none->to, cell, battle::ANYONE) && !map.joined(unit.cell, cell, battle::ANYONE);
    };
    const bool wantsShip = battle.setup().online.isOnWater &&
                           (!unit.type->ship || unit.type->transportShip) &&
                           (std::ranges::any_of(map.level().docks, isAcross) ||
                            std::ranges::any_of(map.level().landings, isAcross));
    // A lesson: it takes so long to read that the answer to the next tap mustn't replace it.
    if (wantsShip)
      officer.say("ships_carry_squads", goal);
    else
      officer.answer({"no_way_there"}, goal);
  } else if (auto died = std::get_if<battle::event::UnitDied>(&event)) {
    const Unit* unit = battle.units().find(died->unit);
    if (unit && unit->side != Side::own) lastKill = {toVec(unit->at), time};
  }
}

// True if none of the units that got the order obeys: none fires from where it stands, has a path, or still waits
// for its path search.
bool BattleInput::areAllStuck(const battle::event::NoPath& none) const {
  const std::vector<UnitId> all = unitsToOrder();
  const auto obeys = [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    if (!unit) return false;
    if (unit->barrage.on || (none.target && unit->target == none.target)) return true;
    return id != none.unit && (unit->path || battle.pathQueue().isWaiting(id));
  };
  return std::ranges::find(all, none.unit) != all.end() && std::ranges::none_of(all, obeys);
}

}
