// Dark bands along the edges of a view. They fade out towards its middle.
#pragma once
#include "engine/widgets.h"

namespace kit {

// Covers one side of a view whose middle is the origin: {-1, 0} is the left side, {0, 1} the lower one.
class Shade : public engine::Mesh {
 public:
  Shade(engine::Parent, engine::Vec view, engine::Vec side, float width, engine::Colour);
};

// Shades each end of a list while more of its content lies behind it.
void shadeEnds(engine::ScrollView& list);

}
