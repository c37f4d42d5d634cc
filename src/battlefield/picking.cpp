#include "battlefield/picking.h"

#include <algorithm>
#include <cmath>

#include "battle/map.h"
#include "battle/units.h"
#include "battlefield/landscape.h"
#include "battlefield/order_marks.h"
#include "battlefield/unit_places.h"

namespace battlefield {

using battle::Side, battle::Unit;

Picker::Picker(const battle::Battle& battle, const Selection& selection, const UnitPlaces& unitPlaces,
               UnitSprites& unitSprites, const Landscape& landscape, const OrderMarks& marks)
    : battle(battle),
      selection(selection),
      unitPlaces(unitPlaces),
      unitSprites(unitSprites),
      landscape(landscape),
      marks(marks) {}

PickedTarget Picker::under(Vec at) const {
  PickedTarget target;
  target.cell = core::cellAt(toMapPoint(at));
  target.dock = marks.dockUnder(at);
  if (target.dock) return target;
  target.building = landscape.buildingUnder(at);
  const battle::Building* house = target.building ? &battle.map().building(target.building) : nullptr;
  const auto isShown = [this](battle::UnitId id) {
    const Unit* soldier = battle.units().alive(id);
    return soldier && unitPlaces.shows(*soldier);
  };
  target.isGarrisonKnown = house && std::ranges::any_of(house->garrison, isShown);
  if (const Unit* unit = unitUnder(at)) {
    // The player sees his units through a house. While others wait for an order, a tap on a house full of enemies is
    // for the enemies.
    const bool isBehind =
        house && unit->cell.x <= house->level->corner.x && unit->cell.y <= house->level->corner.y;
    const bool isAttack = isBehind && target.isGarrisonKnown && !selection.units.empty() &&
                          battle.units().alive(house->garrison.front())->side != unit->side;
    if (unit->side == Side::own && isAttack) return target;
    return {.unit = unit->id, .cell = target.cell};
  }
  if (house) return target;
  // A trench is narrower than a finger, so taps beside it count while soldiers are selected.
  constexpr float BESIDE_TRENCH = 32;
  const Unit* first = selection.units.empty() ? nullptr : battle.units().alive(selection.units.front());
  float best = first && first->type->infantry() ? BESIDE_TRENCH : 0;
  for (const battle::Trench& trench : battle.map().trenches())
    for (const battle::TrenchCell& place : trench.cells) {
      const Vec way = toVec(core::centre(place.cell)) - at;
      const float away = place.cell == target.cell ? 0 : std::hypot(way.x, way.y);
      if (away <= best) {
        best = away;
        target.trench = trench.id;
      }
    }
  return target;
}

const Unit* Picker::unitUnder(Vec point, float besideEnemies, float remembered) const {
  const Unit* best = nullptr;
  float least = 1;
  const Unit* first = selection.units.empty() ? nullptr : battle.units().alive(selection.units.front());
  const bool isShelling = first && first->barrage.on;
  for (const Unit& unit : battle.units()) {
    if (unit.isInside() || !unit.tappable || unit.type->family == battle::Family::decoration) continue;
    if (unit.side == Side::own ? !unit.selectable() : !unitPlaces.hasShown(unit, remembered)) continue;
    const Vec at = unitPlaces.of(unit);
    const Vec size = unitSprites.of(*unit.type).size;
    // Soldiers and small vehicles can be tapped well beyond their outline, because a finger is larger.
    const float reachX = unit.type->infantry() ? 34 : std::max(65.f, size.x * 0.52f);
    const float reachY = unit.type->infantry() ? 38 : std::max(45.f, size.y * 0.52f);
    // While units are selected, a tap beside one of the player's units usually means the ground there. So the
    // player has to tap their own units more exactly then. This doesn't apply to ships, not to soldiers while guns or
    // launchers shell a cell, because nobody wants shells there, and not in the staging editor, where the units of both
    // sides are small and have to be selected one after the other.
    const bool mayMeanGround = unit.side == Side::own && !selection.units.empty() && !unit.type->ship &&
                               !(isShelling && unit.type->infantry()) && !battle.rules().bothSidesObey;
    const bool isSelected = std::ranges::find(selection.units, unit.id) != selection.units.end();
    const float part = !mayMeanGround ? 1 : selection.squadAwaitsOrder && !isSelected ? 0.3f : 0.65f;
    const float more = unit.side == Side::own ? 0 : besideEnemies;
    // The middle of what is visible, below `at`. Lying soldiers are drawn lower, and a trench hides the legs.
    const float middle = !unit.type->infantry() ? 3 : unit.lying ? 12 : unit.inTrench ? -12 : -6;
    const float x = (point.x - at.x) / (reachX * part + more),
                y = (point.y - at.y - middle) / (reachY * part + more);
    const float away = x * x + y * y;
    if (away < least) {
      least = away;
      best = &unit;
    }
  }
  return best;
}

const Unit* Picker::allyUnder(Vec point) const {
  constexpr float PART = 0.35f;  // of the picture's size; the ground beside an ally is free for orders
  for (const Unit* unit : battle.units().of(Side::own)) {
    if (!unit->alive() || unit->obeysPlayer() || unit->isInside() || !unit->tappable) continue;
    const Vec at = unitPlaces.of(*unit), size = unitSprites.of(*unit->type).size;
    if (std::hypot((point.x - at.x) / size.x, (point.y - at.y) / size.y) < PART) return unit;
  }
  return nullptr;
}

}
