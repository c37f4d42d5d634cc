// The map on the briefing table, with arrows and marks that show both sides' plans.
#pragma once
#include "campaign/front_line.h"

namespace campaign {

// The group's origin is the map's middle.
class Briefing : public engine::Group {
 public:
  Briefing(engine::Parent, const store::dict::Mission&);

 private:
  void play();
  const store::dict::Mission& mission;
  FrontLine* front = nullptr;  // null: the mission has no plan
};

}
