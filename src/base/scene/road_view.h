// Builds, removes and draws the roads of the base.
#pragma once
#include "base/scene/land.h"
#include "home/roads.h"

namespace player {
struct Building;
}

namespace base {

class RoadView : public engine::Owner {
 public:
  RoadView(kit::Context&, const BaseArt&, Land&);

  void pave(const player::Building&);  // builds a road from the building's entrance to the nearest road
  void destroy(int building);          // removes the building's road
  const home::RoadNet& net() const { return roads; }
  void rebuild();

 private:
  void mark();
  kit::Context& context;
  const BaseArt& art;
  Land& land;
  home::RoadNet roads;
};

}
