#pragma once
#include <map>

#include "engine/app.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace campaign {

// The map on the briefing table, with arrows and marks of both
// sides that show what is planned. Its origin is the map's middle.
class Briefing : public engine::Group {
 public:
  Briefing(engine::Parent, const store::dict::Mission&);

 private:
  struct Piece {
    engine::Picture *front, *shadow;
    float flip = 1;
  };
  void arrange();  // as the first keyframe says
  void play();
  const store::dict::Mission& mission;
  engine::Group& pieces;
  std::map<int, Piece> byId;
};

}
