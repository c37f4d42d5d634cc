#pragma once
#include "engine/drawn.h"
#include "kit/context.h"

namespace battlefield {

// Two arrows that run at a point of the map: act here. Its origin is the point.
class MapPointer : public engine::Group {
 public:
  explicit MapPointer(engine::Parent);

 private:
  void run(bool inwards);
  engine::Picture* arrows[2];
};

}
