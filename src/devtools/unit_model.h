// Draws a unit for an editor, with the same pictures as in a battle.
#pragma once
#include "battle/unit.h"
#include "battlefield/unit_sprites.h"
#include "engine/node.h"

namespace devtools {

// `unit` and `sprite` can be changed at any time.
class UnitModel : public engine::Group {
  const battle::UnitType type;
  battlefield::SpriteImages images;
  battlefield::SpriteLayer& layer;

 public:
  UnitModel(engine::Parent, const store::Dictionary&, int kind);
  battle::Unit unit;
  battlefield::UnitSprite sprite;
};

}
