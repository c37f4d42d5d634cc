// Builds and removes the roads of the base. It keeps the player's rows, the grid and the pictures equal to
// the road network.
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

  void pave(const player::Building&);  // builds a road from its entrance to the nearest road
  void destroy(int building);          // removes the building's road
  const home::RoadNet& net() const { return roads; }
  void draw();  // draws all roads anew

 private:
  void mark();
  kit::Context& context;
  const BaseArt& art;
  Land& land;
  home::RoadNet roads;
};

}
