#include "devtools/unit_model.h"

namespace devtools {

UnitModel::UnitModel(engine::Parent parent, const store::Dictionary& dictionary, int kind)
    : Group(parent),
      type(battle::fromDictionary(dictionary.units[kind])),
      images(add<engine::Group>()),
      batch(add<battlefield::SpriteBatch>()),
      sprite(battlefield::UnitSprites(dictionary, images).of(type)) {
  unit.type = &type;
  eachFrame([this](engine::Ms) {
    batch.clear();
    battlefield::drawBody(batch, unit, sprite, app().now(), {.scale = {sprite.scale, sprite.scale}});
  });
}

}
