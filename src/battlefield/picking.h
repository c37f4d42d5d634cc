// Finds what lies under a finger on the battlefield.
#pragma once
#include <optional>

#include "battle/battle.h"
#include "battle/unit.h"
#include "battlefield/camera.h"
#include "battlefield/selection.h"
#include "battlefield/unit_places.h"

namespace battlefield {

class Landscape;
class OrderMarks;
class UnitSprites;

// The uppermost thing under a finger. At most one of the first four is set; none: open ground.
struct PickedTarget {
  battle::UnitId unit;  // a visible unit; friendly units only count if the player can select them
  battle::BuildingId building;
  battle::TrenchId trench;
  std::optional<core::Cell> dock;  // the dock whose pin was tapped
  core::Cell cell;                 // always set; it may lie outside the map
  bool isGarrisonKnown = false;    // the player sees the building's soldiers, or saw them fire a moment ago
};

// A finger is wide, and units are small. So a tap beside a unit or trench may count as a tap on it.
class Picker {
 public:
  Picker(const battle::Battle&, const Selection&, const UnitPlaces&, UnitSprites&, const Landscape&,
         const OrderMarks&);
  PickedTarget under(Vec point) const;
  // For enemies, the area that can be tapped is wider by `besideEnemies` on each side. An enemy counts for another
  // `remembered` ms after it has left the picture, which may happen while the finger comes down.
  const battle::Unit* unitUnder(Vec point, float besideEnemies = 0,
                                float remembered = UnitPlaces::LATE_TAP) const;
  const battle::Unit* allyUnder(Vec point) const;  // on his side, but takes no orders from the player

 private:
  const battle::Unit* firstSelected() const;
  bool isGarrisonShown(battle::BuildingId) const;
  bool isForGarrison(battle::BuildingId, const battle::Unit& tapped) const;
  battle::TrenchId trenchUnder(Vec) const;
  float tappablePart(const battle::Unit&) const;  // of the area in which a tap counts for this unit
  const battle::Battle& battle;
  const Selection& selection;
  const UnitPlaces& unitPlaces;
  UnitSprites& unitSprites;
  const Landscape& landscape;
  const OrderMarks& marks;
};

}
