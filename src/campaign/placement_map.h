// The map on which the player places an army before a battle. Only the cells of the spawn zone are lit.
#pragma once
#include <memory>
#include <set>

#include "battle/battle.h"
#include "battle/setup.h"
#include "battlefield/landscape.h"
#include "battlefield/map_pointer.h"
#include "battlefield/sprite_layer.h"
#include "battlefield/unit_sprites.h"
#include "kit/context.h"

namespace campaign {

// The units stand still, and enemies aren't shown.
class PlacementMap : public engine::Group {
 public:
  PlacementMap(engine::Parent, kit::Context&, std::unique_ptr<battle::Battle>);
  void step(engine::Ms elapsed);
  // Shows the units where they will stand in the battle, and writes these positions into `army`.
  void show(std::vector<battle::PlacedUnit>& army);
  std::optional<std::size_t> unitAt(core::Cell) const;  // index of the unit on or beside this cell
  std::function<void(core::Cell)> tapped;  // a tap in or near the spawn zone; gets the zone's nearest cell
  std::function<void()> tappedOutside;     // a tap anywhere else, or a card that the player drags here
  void pointAtFreeCell();                  // shows arrows at a free place
  void hidePointer();
  const std::vector<core::Cell>& spawn() const;
  core::Cell nearestPlace(core::Cell) const;  // in the spawn zone
  engine::Rect spawnOnScreen() const;
  bool hit(engine::Vec) const override { return true; }

 private:
  void tap(core::Cell);
  void addShade();
  bool isOnMap(const battle::PlacedUnit&) const;  // false for planes and for units without a cell
  engine::Vec middle() const;                     // of the spawn zone
  engine::Vec middleNear(core::Cell) const;       // of the part of the spawn zone around this cell
  void drawFrame();
  const std::unique_ptr<battle::Battle> battle;
  engine::Group &map, &ground, &hiddenPictures;
  battlefield::SpriteImages images;
  battlefield::SpriteLayer& layer;
  engine::Group& shade;
  battlefield::Landscape landscape;
  battlefield::UnitSprites unitSprites;
  battlefield::Camera camera;
  std::vector<battle::PlacedUnit> shownUnits;
  engine::Ref<battlefield::MapPointer> pointer;
  std::set<int> fingers;  // those that came down on the map
  bool dragging = false;
};

}
