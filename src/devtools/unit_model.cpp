/*
 * Redraws one unit's body on every frame from the current values of `unit` and `sprite`, so an
 * editor changes these fields and needs no call to redraw.
 */
#include "devtools/unit_model.h"

namespace devtools {

UnitModel::UnitModel(engine::Parent parent, const store::Dictionary& dictionary, int kind)
    : Group(parent),
      type(battle::fromDictionary(dictionary.units[kind])),
      images(add<engine::Group>()),
      layer(add<battlefield::SpriteLayer>()),
      sprite(battlefield::UnitSprites(dictionary, images).of(type)) {
  unit.type = &type;
  eachFrame([this](engine::Ms) {
    layer.clear();
    battlefield::drawBody(layer, unit, sprite, app().now(), {.scale = {sprite.scale, sprite.scale}});
  });
}

}
