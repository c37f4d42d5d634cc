#pragma once
#include "battle/unit.h"
#include "battlefield/unit_sprites.h"
#include "engine/node.h"

namespace devtools {

// A unit as battles draw it, without a battle. Change both members at will: the next frame shows it.
class UnitModel : public engine::Group {
  const battle::UnitType type;
  battlefield::SpriteImages images;
  battlefield::SpriteBatch& batch;

 public:
  UnitModel(engine::Parent, const store::Dictionary&, int kind);
  battle::Unit unit;
  battlefield::UnitSprite sprite;
};

}
