#include "battlefield/refusal.h"

#include <algorithm>

#include "battle/barrage.h"
#include "battle/fire.h"
#include "battle/map.h"
#include "battle/path_queue.h"
#include "battle/unit_type.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battlefield/actions.h"

namespace battlefield {

using battle::Side, battle::Unit;
using Mark = TapAnswer::Mark;
using Squad = std::vector<const Unit*>;

// The player tapped the map, but no unit is selected.
static std::optional<Refusal> whomToChoose(const battle::Battle& battle, const TapResult& tap) {
  if (tap.answer.mark != Mark::none || tap.answer.select) return {};
  if (tap.arePlanesChosen) return Refusal{.text = "planes_want_button", .isAboutButton = true};
  // The player may have tapped a tank that is digging in, so it can't be selected yet.
  const auto isBusyThere = [&cell = tap.target.cell](const Unit* unit) {
    return unit->busy() && std::abs(unit->cell.x - cell.x) <= 2 && std::abs(unit->cell.y - cell.y) <= 2;
  };
  const auto units = battle.units().of(Side::own);
  if (std::ranges::any_of(units, isBusyThere) || std::ranges::none_of(units, &Unit::selectable)) return {};
  return Refusal{"choose_unit"};
}

// The player tapped a house or trench. Enemies inside take no room here, because the player may not know of them.
static std::optional<Refusal> whyNotInside(const battle::Battle& battle, const PickedTarget& target,
                                           const TapAnswer& answer, const Squad& squad) {
  const battle::BattleMap& map = battle.map();
  const battle::Building* house = target.building ? &map.building(target.building) : nullptr;
  const int room = house ? house->type->room : int(map.trenches()[target.trench.index].cells.size());
  const auto enters = [&](const Unit* unit) {
    return house ? unit->type->entersHouses() : unit->type->infantry();
  };
  const auto isInside = [&](const Unit* unit) {
    return house ? unit->building == house->id : unit->trench == target.trench;
  };
  const auto comes = [&](const Unit* unit) { return enters(unit) && !isInside(unit); };
  const auto takesRoom = [&](const Unit* unit) {  // also if another squad is still on its way into the house
    const bool isOnItsWay = house && unit->path && unit->path->building == house->id;
    return isInside(unit) || (isOnItsWay && std::ranges::find(squad, unit) == squad.end());
  };
  const auto taken = std::ranges::count_if(battle.units().of(Side::own), takesRoom);
  const auto coming = std::ranges::count_if(squad, comes);

  const bool isClosed = answer.mark == Mark::deny && !answer.order;
  // The mark of an attack on unseen enemies is `move`. Tanks may lead soldiers who enter without them.
  const bool isEntry =
      answer.orderOf<battle::order::EnterBuilding>() || answer.orderOf<battle::order::EnterTrench>();
  const bool isEntered = isEntry || (answer.mark != Mark::attack && squad.front()->type->infantry());
  if (isClosed && house && house->isDestroyed) return Refusal{"ruins_are_closed"};
  if (isEntered && room > 0 && coming > 0 && taken + coming > room)  // a parked plane has no room
    return house ? Refusal{"capacity", room} : Refusal{"trench_is_full"};
  if ((isClosed || isEntered) && !answer.select && !std::ranges::all_of(squad, enters))
    return Refusal{house ? "houses_for_infantry" : "trenches_for_infantry"};
  return {};
}

// Has the player sent more units to this ship than it can carry? Other squads may still be on their way there.
static bool isTooSmall(const battle::Battle& battle, battle::UnitId ship, const Squad& squad) {
  const auto isOnItsWay = [&](const Unit* unit) { return unit->path && unit->path->unit == ship; };
  const auto setsOut = [&](const Unit* unit) { return battle.pathQueue().isWaiting(unit->id); };
  const auto coming = std::ranges::count_if(squad, setsOut);
  const auto taken = std::ssize(battle.units().find(ship)->aboard) +
                     std::ranges::count_if(battle.units().of(Side::own), isOnItsWay);
  return coming > 0 && taken + coming > Unit::SEATS;
}

// Has the player tapped an enemy in range who only showed up because he fired from the dark?
static bool isOutOfSight(const battle::Battle& battle, battle::UnitId target, const Squad& squad) {
  const Unit* enemy = battle.units().alive(target);
  return enemy && !battle.vision().sees(Side::own, enemy->cell) &&
         std::ranges::any_of(squad, [&](const Unit* unit) {
           return !unit->type->firesAtCells() && unit->near(*enemy, unit->type->reach());
         });
}

// Guns, dug-in tanks and soldiers in a house obey some orders only after the player has pressed their button.
static std::optional<Refusal> whyButtonFirst(const battle::Battle& battle, const TapResult& tap,
                                             const Squad& squad) {
  const TapAnswer& answer = tap.answer;
  const bool isAttack = answer.mark == Mark::attack;
  // While rocket launchers aim or fire, each tap is a target for them, until the player presses their button.
  const auto* shelling = answer.orderOf<battle::order::AttackCell>();
  const bool isAiming = shelling && answer.keepMode;
  // Long-range guns that are set up. The player may have tapped the dark to shell it, not to send them there.
  const auto* move = answer.orderOf<battle::order::Move>();
  const auto canFireThere = [&](const Unit* unit) {
    return unit->deployed && unit->type->longRange &&
           battle::barrageRange(*unit).contains(battle::screenDistance(unit->at, core::centre(move->to)));
  };
  if (move && std::ranges::all_of(squad, canFireThere)) return Refusal{"guns_fire_or_move"};
  for (const ActionButton& button : chooseActions(squad)) {
    const bool packsUp = button.action == Action::packUp;
    // Soldiers don't come out of a house to attack.
    const bool isButtonFirst = packsUp || button.action == Action::digOut ||
                               (isAttack && (isAiming || button.action == Action::leaveBuilding));
    if (!isButtonFirst) continue;
    const char* text = packsUp ? "guns_are_ready" : "tanks_are_dug_in";
    if (isAttack)
      text = isOutOfSight(battle, tap.target.unit, squad) ? "target_out_of_sight" : "target_out_of_reach";
    // The target may be in range, but only friends are there. The player may want to send the guns to them.
    if (shelling && battle::hitsOnlyFriends(battle.units(), battle.vision(), Side::own, shelling->target))
      text = "guns_are_ready";
    return Refusal{.text = text, .isAboutButton = true};
  }
  return {};
}

static std::optional<Refusal> whyNoAttack(const PickedTarget& target, const Squad& squad) {
  const auto isArmed = [](const Unit* unit) { return unit->type->reach() > 0; };
  const auto isTooClose = [at = core::centre(target.cell)](const Unit* unit) {
    return unit->type->firesAtCells() &&
           battle::screenDistance(unit->at, at) < battle::barrageRange(*unit).least;
  };
  if (std::ranges::none_of(squad, isArmed)) return Refusal{"no_weapons"};
  if (std::ranges::any_of(squad, isTooClose)) return Refusal{"target_too_close"};
  return {};
}

// Soldiers obey, but fire in vain at a bunker or plant for as long as the player lets them.
static bool isTooStrong(const battle::BuildingType& house, const Squad& squad) {
  return std::ranges::none_of(squad, [&](const Unit* unit) {
    const battle::UnitType& type = *unit->type;
    const bool usesGun = type.gun && !type.gunOnlyAtVehicles;
    return !type.infantry() || (usesGun && breaksWalls(type.gun, house)) || breaksWalls(type.lightGun, house);
  });
}

std::optional<Refusal> whyRefused(const battle::Battle& battle, const TapResult& tap) {
  Squad squad;
  for (const battle::UnitId id : tap.units)
    if (const Unit* unit = battle.units().alive(id)) squad.push_back(unit);
  if (squad.empty() && tap.isDenied) return Refusal{"no_way_there"};  // planes
  if (squad.empty()) return whomToChoose(battle, tap);
  if (tap.answer.isCraftFar) return Refusal{"ship_out_of_reach"};
  const auto* board = tap.answer.orderOf<battle::order::Board>();
  if (tap.answer.isCraftFull || (board && isTooSmall(battle, board->ship, squad)))
    return Refusal{"capacity", Unit::SEATS};
  if (tap.answer.isUntowable) return Refusal{"gun_not_towable"};
  if (tap.isDenied && std::ranges::all_of(squad, [](const Unit* unit) { return bool(unit->pulledBy); }))
    return Refusal{.text = "gun_in_tow", .isAboutButton = true};
  if (tap.target.building || tap.target.trench) {
    // A landing craft waits for the soldiers that it has landed.
    const auto isShip = [](const Unit* unit) { return unit->type->ship; };
    if (!std::ranges::all_of(squad, isShip)) std::erase_if(squad, isShip);
    if (const auto refusal = whyNotInside(battle, tap.target, tap.answer, squad)) return refusal;
  }
  // Guns that are set up to fire and dug-in tanks stay behind when others of their squad set out. The mark on rocks or
  // water is a cross, too, although the units go as near as they can.
  const bool isMove = tap.answer.orderOf<battle::order::Move>();
  const auto stays = [](const Unit* unit) { return unit->deployed || (unit->dug && !unit->isDiggingOut()); };
  if (tap.answer.order && (isMove ? std::ranges::any_of(squad, stays) : tap.isDenied))
    if (const auto refusal = whyButtonFirst(battle, tap, squad)) return refusal;
  if (tap.isDenied && tap.answer.mark == Mark::attack)
    if (const auto refusal = whyNoAttack(tap.target, squad)) return refusal;
  if (tap.answer.orderOf<battle::order::AttackBuilding>() && !tap.isDenied &&
      tap.answer.mark == Mark::attack && isTooStrong(*battle.map().building(tap.target.building).type, squad))
    return Refusal{"walls_stop_bullets"};
  const bool isHouse = tap.answer.orderOf<battle::order::EnterBuilding>();
  if (tap.isDenied && (isHouse || !battle.map().holds(tap.target.cell))) return Refusal{"no_way_there"};
  return {};
}

}
