#pragma once
#include "base/scene/land.h"
#include "home/roads.h"

namespace player {
struct Building;
}

namespace base {

// The roads as they lie on the land:
// keeps the player's rows, the grid and the pictures in step with the road net.
class RoadView : public engine::Owner {
 public:
  RoadView(kit::Context&, const BaseArt&, Land&);

  void pave(const player::Building&);  // from its entrance to the nearest road, if there is a way
  void destroy(int building);          // before it is lifted
  const home::RoadNet& net() const { return roads; }
  void draw();  // after buildings have moved

 private:
  void mark();
  kit::Context& context;
  const BaseArt& art;
  Land& land;
  home::RoadNet roads;
};

}
