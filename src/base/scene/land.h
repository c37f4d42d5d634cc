#pragma once
#include <functional>

#include "base/scene/building_art.h"
#include "engine/widgets.h"
#include "home/grid.h"
#include "kit/context.h"

namespace base {

class BuildingView;

// The ground of the base, which scrolls sideways, and the places for all that stands on it. Its coordinates
// are those of the lattice: the screen's height, growing to the right with the base.
class Land : public engine::ScrollView {
 public:
  Land(engine::Parent, kit::Context&, const BaseArt&);

  home::BaseGrid grid;  // what stands where

  // From the ground up.
  engine::Group& roads() { return *roadLayer; }
  engine::Group& traffic() { return *trafficLayer; }     // what drives on the roads
  engine::Group& buildings() { return *buildingLayer; }  // and whoever comes out of them
  engine::Group& above() { return *topLayer; }           // pins and signs

  void extend();  // after `base_location_size` has grown
  void sortBuildings();

  // Shows a dragged building and the cells under it green or red. The place where it would stand; none: it
  // can't.
  std::optional<home::BaseCell> selectPlace(BuildingView&);
  void hidePlace();
  std::optional<home::BaseCell> roomFor(const BuildingView&) const;  // the nearest place, however far away
  // A dragged one is within the fence, and so is the finger. Above the forest it has no place.
  bool holds(const BuildingView&) const;
  // Runs the land while a dragged building is near an edge of the screen; without one it stops.
  void follow(BuildingView*);
  void showPoint(float x, std::function<void()> done = {});  // brings it to the middle of the screen
  Vec onScreen(Vec land) const { return inside().toScreen(land); }

 private:
  const engine::Group& inside() const { return *everything; }
  home::BaseCell cellUnder(const BuildingView&) const;
  void addSurroundings(int number);
  void fitLength();

  kit::Context& context;
  const BaseArt& art;
  engine::Group* everything;
  engine::Group *surfaces, *rightEdge, *fenceLayer, *surroundings, *roadLayer, *trafficLayer, *placeLayer,
      *buildingLayer, *topLayer;
  engine::Picture *fence, *fenceShadow;
  int size = 1;
  engine::Task running;
  float pace = 0;  // of the land under a dragged building
};

}
