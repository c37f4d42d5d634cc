#pragma once
#include "engine/drawable.h"
#include "kit/context.h"

namespace battlefield {

// Two arrows that run at a point of the map: act here. Its origin is the point. Where the player doesn't see that, one
// arrow at the edge of the screen leads there.
class MapPointer : public engine::Group {
 public:
  explicit MapPointer(engine::Parent);
  void look(const engine::Rect& view);  // what he sees of the map
  bool covers(engine::Vec at) const;    // one of the arrows runs over that point of the map
  void setFaint(bool);                  // men fight beneath it

 private:
  void run(bool inwards);
  Group &here, &lead;
  engine::Picture* arrows[2];
  bool isFaint = false;
};

}
