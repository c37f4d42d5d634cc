// What all parts of the base scene share: the land with its buildings, and the economy behind it.
#pragma once
#include <memory>

#include "base/scene/building_view.h"
#include "base/scene/land.h"
#include "base/scene/road_view.h"
#include "base/scene/station.h"
#include "home/economy.h"
#include "player/player.h"

namespace player {
struct Building;
}

namespace base {

struct Site {
  Site(engine::Group& view, kit::Context&);

  engine::Group& view;  // contains the land, and the controls and windows in front of it
  kit::Context& context;
  player::Player& player;
  const BaseArt art;
  home::Economy economy;
  Land* land = nullptr;
  std::unique_ptr<RoadView> roadView;
  Tracks* tracks = nullptr;  // of the railway station

  BuildingView* find(int building) const;  // nullptr: the building isn't on the land
  BuildingView* firstOf(int kind) const;
  std::vector<BuildingView*> buildings() const;
  BuildingView& show(const player::Building&);  // adds a building to the land, at its stored place
  BuildingView* inAir() const;                  // the building that is being dragged or placed
};

}
