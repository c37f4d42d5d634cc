#include "devtools/unit_model.h"

namespace devtools {

UnitModel::UnitModel(engine::Parent parent, const store::Dictionary& dictionary, int kind)
    : Group(parent),
      type(battle::fromDictionary(dictionary.units[kind])),
      stamps(add<engine::Group>()),
      canvas(add<battlefield::Canvas>()),
      dress(battlefield::Wardrobe(dictionary, stamps).of(type)) {
  unit.type = &type;
  eachFrame([this](engine::Ms) {
    canvas.clear();
    battlefield::printBody(canvas, unit, dress, app().now(), {.scale = {dress.scale, dress.scale}});
  });
}

}
