#include "battlefield/picking.h"

#include <algorithm>
#include <cmath>

#include "battle/map.h"
#include "battle/units.h"
#include "battlefield/landscape.h"
#include "battlefield/order_marks.h"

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

const Unit* Picker::firstSelected() const {
  return selection.units.empty() ? nullptr : battle.units().alive(selection.units.front());
}

PickedTarget Picker::under(Vec at) const {
  PickedTarget target;
  target.cell = core::cellAt(toMapPoint(at));
  target.dock = marks.dockUnder(at);
  if (target.dock) return target;
  target.building = landscape.buildingUnder(at);
  if (target.building) target.isGarrisonKnown = isGarrisonShown(target.building);
  const Unit* unit = unitUnder(at);
  if (unit && !(target.isGarrisonKnown && isForGarrison(target.building, *unit)))
    return {.unit = unit->id, .cell = target.cell};
  if (!target.building) target.trench = trenchUnder(at);
  return target;
}

bool Picker::isGarrisonShown(battle::BuildingId house) const {
  return std::ranges::any_of(battle.map().building(house).garrison, [this](battle::UnitId id) {
    const Unit* soldier = battle.units().alive(id);
    return soldier && unitPlaces.shows(*soldier);
  });
}

// The player sees their own units through a house. While others wait for an order, a tap on a house full of
// enemies is for the enemies.
bool Picker::isForGarrison(battle::BuildingId id, const Unit& unit) const {
  const battle::Building& house = battle.map().building(id);
  const core::Cell corner = house.level->corner;
  const bool isBehind = unit.cell.x <= corner.x && unit.cell.y <= corner.y;
  return isBehind && unit.side == Side::own && !selection.units.empty() &&
         battle.units().alive(house.garrison.front())->side != unit.side;
}

// A trench is narrower than a finger, so taps beside it count while soldiers are selected.
battle::TrenchId Picker::trenchUnder(Vec at) const {
  constexpr float BESIDE_TRENCH = 32;
  const core::Cell cell = core::cellAt(toMapPoint(at));
  const Unit* first = firstSelected();
  float best = first && first->type->infantry() ? BESIDE_TRENCH : 0;
  battle::TrenchId found;
  for (const battle::Trench& trench : battle.map().trenches())
    for (const battle::TrenchCell& place : trench.cells) {
      const Vec way = toVec(core::centre(place.cell)) - at;
      const float away = place.cell == cell ? 0 : std::hypot(way.x, way.y);
      if (away <= best) {
        best = away;
        found = trench.id;
      }
    }
  return found;
}

const Unit* Picker::unitUnder(Vec point, float besideEnemies, float remembered) const {
  const Unit* best = nullptr;
  float least = 1;
  for (const Unit& unit : battle.units()) {
    if (unit.isInside() || !unit.tappable || unit.type->family == battle::Family::decoration) continue;
    if (unit.side == Side::own ? !unit.selectable() : !unitPlaces.hasShown(unit, remembered)) continue;
    const Vec at = unitPlaces.of(unit);
    const Vec size = unitSprites.of(*unit.type).size;
    // Soldiers and small vehicles can be tapped well beyond their outline, because a finger is larger.
    const float reachX = unit.type->infantry() ? 34 : std::max(65.f, size.x * 0.52f);
    const float reachY = unit.type->infantry() ? 38 : std::max(45.f, size.y * 0.52f);
    const float part = tappablePart(unit), more = unit.side == Side::own ? 0 : besideEnemies;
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

// While units are selected, a tap beside one of the player's units usually means the ground there. So the player has to
// tap their own units more exactly then.
float Picker::tappablePart(const Unit& unit) const {
  constexpr float WHOLE = 1;
  if (unit.side != Side::own || selection.units.empty() || unit.type->ship) return WHOLE;
  // The units of both sides are small in the staging editor, and have to be selected one after the other.
  if (battle.rules().bothSidesObey) return WHOLE;
  // The player doesn't want the shells of the selected guns or launchers beside their own soldiers.
  const Unit* first = firstSelected();
  if (first && first->barrage.on && unit.type->infantry()) return WHOLE;
  const bool isSelected = std::ranges::find(selection.units, unit.id) != selection.units.end();
  return selection.squadAwaitsOrder && !isSelected ? 0.3f : 0.65f;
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
