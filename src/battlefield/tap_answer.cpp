#include "battlefield/tap_answer.h"

#include <algorithm>

#include "battle/air_support.h"
#include "battle/barrage.h"
#include "battle/map.h"
#include "battle/path_finder.h"
#include "battle/rules.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"

namespace battlefield {

using battle::Side, battle::Unit, battle::UnitId;
namespace order = battle::order;
using Mark = TapAnswer::Mark;

namespace {

struct Tap {
  const battle::Battle& battle;
  const std::vector<UnitId>& selected;
  const TapMode& mode;
  const PickedTarget& target;
  const Unit* first;  // the first selected unit; it decides what the tap can mean

  TapAnswer answer() const {
    if (const Unit* unit = battle.units().alive(target.unit)) {
      const bool wantsGround = mode.kind == TapMode::barrage || mode.kind == TapMode::airStrike;
      // In the staging editor, a tap selects units of both sides, but not while guns aim at the other side.
      const bool isAimedAt =
          mode.kind == TapMode::barrage && first && first->side != unit->side && !first->barrage.on;
      const bool isOwn = unit->side == Side::own || (battle.rules().bothSidesObey && !isTarget(*unit));
      if (isOwn && !isAimedAt) return own(*unit);
      if (!wantsGround) return attack(*unit);
    }
    if (mode.kind == TapMode::barrage && !selected.empty()) {
      if (!battle.map().holds(aim())) return {Mark::deny};  // no shell would ever leave the guns
      // The player has forgotten that these launchers are still firing, and wants to save them.
      if (first->barrage.on && !first->type->longRange && isAmongFriends())
        return {.mark = Mark::move, .order = order::Move{selected, target.cell}, .keepMode = false};
      // An enemy in the dark can stand beside the cell under the finger. If that cell were in sight and empty, the
      // guns would take the enemy for gone, and never fire.
      const Unit* enemy = battle.units().alive(target.unit);
      return {Mark::attack, order::AttackCell{selected, enemy ? enemy->cell : aim(), enemyAtAim()}};
    }
    if (mode.kind == TapMode::airStrike) return strike();
    if (target.dock) return {Mark::move, order::Dock{selected, *target.dock}};
    if (target.building) return building(battle.map().building(target.building));
    if (selected.empty()) return {};
    if (target.trench && !isTaken(target.trench) &&
        (first->type->infantry() || (sees(target.cell) && leadsSoldiers())))
      return {Mark::move, order::EnterTrench{selected, target.trench}};
    if (target.trench && !first->type->infantry() && sees(target.cell)) return {Mark::deny};
    TapAnswer answer{battle.map().passable(target.cell) ? Mark::move : Mark::deny,
                     order::Move{selected, target.cell}};
    answer.showDocks = std::any_of(selected.begin(), selected.end(), [&](UnitId id) {
      const Unit* unit = battle.units().alive(id);
      return unit && unit->type->transportShip;
    });
    return answer;
  }

  bool obeys(const Unit& unit) const { return unit.selectable() || battle.rules().bothSidesObey; }
  // In the staging editor, a tap on an enemy selects the enemy. But if own units are selected and the enemy
  // belongs to no group, the tap is an attack.
  bool isTarget(const Unit& unit) const {
    return unit.isLedByComputer() && !unit.group && first && first->side != unit.side;
  }

  // Does a tap on this landing craft send the selected units aboard, if it has room and they can reach it?
  // Otherwise the tap selects the craft. Vehicles and guns can only board on online sea maps.
  bool mayBoard(const Unit& craft) const {
    if (!craft.type->transportShip || !craft.docked || !first) return false;
    return first->type->infantry() || (battle.setup().online.isOnWater && !first->type->ship);
  }

  // Can one of the selected units get to the shore where this landing craft lies?
  bool canReach(const Unit& craft) const {
    const std::vector<core::Cell> shore = battle.map().landingsNear(craft.cell);
    return std::ranges::any_of(selected, [&](UnitId id) {
      const Unit* unit = battle.units().alive(id);
      return unit && std::ranges::any_of(shore, [&](core::Cell cell) {
               return battle.map().joined(unit->cell, cell, battle::moverOf(*unit->type));
             });
    });
  }

  TapAnswer own(const Unit& unit) const {
    if (mode.kind == TapMode::hook && unit.type->towable && first && &unit != first)
      return {.mark = Mark::move, .order = order::Hook{first->id, unit.id}, .keepMode = false};
    const bool boards = mayBoard(unit), isInReach = boards && canReach(unit);
    if (isInReach && !unit.isFull())
      return {.mark = Mark::move, .order = order::Board{selected, unit.id}, .select = std::vector<UnitId>{}};
    TapAnswer answer;
    answer.isCraftFull = isInReach;
    answer.isCraftFar = boards && !isInReach && !unit.isFull();
    answer.isUntowable = mode.kind == TapMode::hook && unit.type->deployable();
    answer.select = std::vector{unit.id};
    answer.wholeGroup = selected.size() == 1 && selected[0] == unit.id;  // the second tap on the same unit
    answer.showDocks = unit.type->transportShip;
    answer.keepMode = false;
    return answer;
  }

  TapAnswer attack(const Unit& unit) const {
    if (selected.empty()) return {};
    return {Mark::attack, order::AttackUnit{selected, unit.id}};
  }

  // What shells and bombs have to hit. The cell under the finger may lie behind the house that was tapped. If
  // the player's own soldiers are in the house, the tap is for the enemies behind it.
  core::Cell aim() const {
    if (!target.building) return target.cell;
    const battle::Building& house = battle.map().building(target.building);
    const Unit* holder = holderOf(house);
    if (house.isDestroyed || (holder && holder->side == Side::own)) return target.cell;
    const core::Cell toMiddle{house.type->width / 2, house.type->height / 2};
    return house.level->corner - toMiddle;
  }

  // The enemy that the guns shall follow: the one that was tapped, or one whom the player knows to be in the house.
  UnitId enemyAtAim() const {
    if (!target.building) return target.unit;
    const battle::Building& house = battle.map().building(target.building);
    const Unit* holder = holderOf(house);
    return holder && holder->side != first->side && !hidesGarrison(house, holder) ? holder->id : UnitId();
  }

  bool isAmongFriends() const {
    return !target.unit && battle.map().passable(target.cell) &&
           battle::hitsOnlyFriends(battle.units(), battle.vision(), first->side, target.cell);
  }

  bool dropsParatroopers() const {
    return std::ranges::any_of(battle.air().wings(), [&](const battle::Wing& wing) {
      return wing.group == mode.group && !battle.setup().catalogue->unit(wing.kind)->carries.empty();
    });
  }

  TapAnswer strike() const {
    const core::Cell cell = target.dock.value_or(dropsParatroopers() ? target.cell : aim());
    if (!battle.map().holds(cell)) return {Mark::deny};
    return {.mark = Mark::attack, .order = order::AirSupport{mode.group, cell}, .keepMode = false};
  }

  // Do enemies hold every place of the trench? Then a tap gives a normal move order.
  bool isTaken(battle::TrenchId id) const {
    const auto trenches = battle.map().trenches();
    const auto trench = std::ranges::find(trenches, id, &battle::Trench::id);
    return trench != trenches.end() &&
           std::ranges::all_of(trench->cells, [&](const battle::TrenchCell& place) {
             const Unit* holder = battle.units().alive(place.holder);
             return holder && holder->side != first->side;
           });
  }

  bool sees(core::Cell cell) const { return battle.vision().sees(first->side, cell); }

  // Is it hidden from the player whether soldiers are in this house? Then a tap on an empty house and on an
  // occupied one must leave the same mark.
  bool hidesGarrison(const battle::Building& house, const Unit* holder) const {
    if (holder) return !target.isGarrisonKnown && !battle.vision().shows(first->side, *holder);
    return !std::ranges::all_of(house.level->base, [this](core::Cell cell) { return sees(cell); });
  }

  const Unit* holderOf(const battle::Building& house) const {
    return house.garrison.empty() ? nullptr : battle.units().alive(house.garrison.front());
  }

  // Allies may be in the same house, and the first soldier may be one of them.
  std::vector<UnitId> oursIn(const battle::Building& house) const {
    std::vector<UnitId> ours = house.garrison;
    std::erase_if(ours, [this](UnitId id) {
      const Unit* soldier = battle.units().alive(id);
      return !soldier || !obeys(*soldier);
    });
    return ours;
  }

  bool areUnarmed() const {
    return std::ranges::none_of(selected, [this](UnitId id) {
      const Unit* unit = battle.units().alive(id);
      return unit && unit->type->reach() > 0;
    });
  }

  // A squad that is led by a machine gunner may include riflemen, and they can enter houses without him.
  bool mayEnterHouses() const {
    return first->type->infantry() && std::ranges::any_of(selected, [this](UnitId id) {
             const Unit* unit = battle.units().alive(id);
             return unit && unit->type->entersHouses();
           });
  }

  // Tanks come before the soldiers who got out of other vehicles of their squad. Those can still go into the house or
  // trench. In the dark, the whole squad drives there.
  bool leadsSoldiers() const {
    return std::ranges::any_of(selected, [this](UnitId id) {
      const Unit* unit = battle.units().alive(id);
      if (!unit || !unit->type->infantry()) return false;
      return target.building ? unit->type->entersHouses() && unit->building != target.building
                             : !unit->inTrench || unit->trench != target.trench;
    });
  }

  // Does this squad of guns have long-range guns or rocket launchers that needn't come closer to the cell?
  bool canShell(core::Cell cell) const {
    return first->type->artillery() && std::ranges::any_of(selected, [&](UnitId id) {
             const Unit* unit = battle.units().alive(id);
             return unit && unit->type->firesAtCells() && !unit->pulledBy &&
                    battle::screenDistance(unit->at, core::centre(cell)) <=
                        battle::barrageRange(*unit).greatest;
           });
  }

  TapAnswer building(const battle::Building& house) const {
    const Unit* holder = holderOf(house);
    if (selected.empty()) {
      auto ours = oursIn(house);
      if (ours.empty()) return {};
      return {.select = std::move(ours)};
    }
    if (house.isDestroyed) return {Mark::deny};
    const bool isHidden = hidesGarrison(house, holder);
    // Guns and launchers can't enter a house. So they shell it, whether or not unseen enemies are inside. They go there
    // only if it is out of range.
    if (isHidden && (!holder || holder->side != first->side) && canShell(aim()))
      return {.mark = Mark::attack, .order = order::AttackCell{selected, aim()}, .keepMode = false};
    // Soldiers don't come out of a house to attack, but to enter another one. They must also come out if unseen
    // enemies are inside that one, and unarmed units must go there. The cell under the finger may lie far behind
    // it, or beside the map.
    if (isHidden && holder && holder->side != first->side && (first->building || areUnarmed()))
      return {Mark::move, order::Move{selected, house.level->corner}};
    if (holder && holder->side != first->side)
      return {isHidden ? Mark::move : Mark::attack, order::AttackBuilding{selected, house.id}};
    if (isHidden && !holder && !mayEnterHouses()) return {Mark::move, order::Move{selected, target.cell}};
    if (!house.hasRoom() || !(first->type->infantry() || leadsSoldiers())) {
      auto ours = oursIn(house);
      if (ours.empty()) return {Mark::deny};
      return {.select = std::move(ours), .stopSelected = true};
    }
    if (first->type->infantry() && !mayEnterHouses()) return {Mark::deny};
    return {Mark::move, order::EnterBuilding{selected, house.id}};
  }
};

}

TapAnswer answerTap(const battle::Battle& battle, const std::vector<UnitId>& selected, const TapMode& mode,
                    const PickedTarget& target) {
  static const std::vector<UnitId> noUnits;
  const Unit* first = selected.empty() ? nullptr : battle.units().alive(selected.front());
  // A landing craft leads the soldiers that it has landed. It can't go into a house or trench, but they can.
  const auto isOnLand = [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return unit && !unit->type->ship;
  };
  if (first && first->type->ship && (target.building || target.trench))
    if (const auto soldier = std::ranges::find_if(selected, isOnLand); soldier != selected.end())
      first = battle.units().alive(*soldier);
  return Tap{battle, first ? selected : noUnits, mode, target, first}.answer();
}

}
