#pragma once
#include "campaign/front_line.h"

namespace campaign {

// The map on the briefing table, with arrows and marks of both
// sides that show what is planned. Its origin is the map's middle.
class Briefing : public engine::Group {
 public:
  Briefing(engine::Parent, const store::dict::Mission&);

 private:
  void play();
  const store::dict::Mission& mission;
  FrontLine* front = nullptr;  // none: nothing is planned
};

}
