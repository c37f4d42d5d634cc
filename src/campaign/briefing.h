#pragma once
#include <map>

#include "data/data.h"
#include "engine/app.h"

namespace campaign {

// The map on the briefing table, with arrows and marks of both
// sides that show what is planned. Its origin is the map's middle.
class Briefing : public engine::Group {
 public:
  Briefing(engine::Parent, const data::dict::Mission&);

 private:
  struct Piece {
    engine::Picture *front, *shadow;
    float flip = 1;
  };
  void arrange();  // as the first keyframe says
  void play();
  const data::dict::Mission& mission;
  engine::Group& pieces;
  std::map<int, Piece> byId;
};

}
