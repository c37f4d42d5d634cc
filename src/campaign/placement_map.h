#pragma once
#include <memory>

#include "battle/battle.h"
#include "battle/setup.h"
#include "battlefield/landscape.h"
#include "battlefield/map_pointer.h"
#include "battlefield/sprite_batch.h"
#include "battlefield/unit_sprites.h"
#include "kit/context.h"

namespace campaign {

// The map of a mission before the battle: ground, houses and trees, dark but for the cells on which the army
// may stand, and the army so far. Nothing moves and no enemy is shown.
class PlacementMap : public engine::Group {
 public:
  PlacementMap(engine::Parent, kit::Context&, std::unique_ptr<battle::Battle>);
  void run(engine::Ms elapsed);
  void show(
      std::vector<battle::PlacedUnit>& army);  // as the battle will line it up: there they stand from now
  std::optional<std::size_t> at(core::Cell) const;  // who of the army is shown here
  std::function<void(core::Cell)> tapped;           // a cell of the spawn zone, or beside it
  std::function<void()> missed;                     // elsewhere
  void pointAtFree();                               // arrows at a place where nobody stands yet
  void hidePointer();
  const std::vector<core::Cell>& spawn() const;
  core::Cell nearestPlace(core::Cell) const;  // of the spawn zone
  engine::Rect spawnOnScreen() const;
  bool hit(engine::Vec) const override { return true; }

 private:
  void tap(core::Cell);
  void addShade();
  bool isPlane(const battle::PlacedUnit&) const;  // it waits elsewhere
  engine::Vec middle() const;                     // of the spawn zone
  void draw();
  const std::unique_ptr<battle::Battle> battle;
  engine::Group &map, &ground, &shelf;
  battlefield::SpriteImages images;
  battlefield::SpriteBatch& batch;
  engine::Group& shade;
  battlefield::Landscape landscape;
  battlefield::UnitSprites unitSprites;
  battlefield::Camera eye;
  std::vector<battle::PlacedUnit> line;
  engine::Ref<battlefield::MapPointer> pointer;
  bool dragging = false;
};

}
