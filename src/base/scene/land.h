// The land of the base, which scrolls sideways. It has layers for roads, vehicles, buildings and pins. The
// coordinates are those of home/lattice.h.
#pragma once
#include <functional>

#include "base/scene/building_art.h"
#include "engine/widgets.h"
#include "home/grid.h"
#include "kit/context.h"

namespace base {

class BuildingView;

class Land : public engine::ScrollView {
 public:
  Land(engine::Parent, kit::Context&, const BaseArt&);

  home::BaseGrid grid;  // what stands on each cell

  // The layers, from the ground up.
  engine::Group& roads() { return *roadLayer; }
  engine::Group& traffic() { return *trafficLayer; }     // what drives on the roads
  engine::Group& buildings() { return *buildingLayer; }  // also units that leave a building
  engine::Group& above() { return *topLayer; }           // pins and signs

  void extend();  // adds the next piece of land
  void sortBuildings();

  // Colours a dragged building and the cells under it green or red. Returns the cell where the building would
  // stand, or nothing if there is no room.
  std::optional<home::BaseCell> selectPlace(BuildingView&);
  void hidePlace();
  // The nearest free place, at any distance.
  std::optional<home::BaseCell> roomFor(const BuildingView&) const;
  // Whether a dragged building and the finger are both within the fence.
  bool holds(const BuildingView&) const;
  // Scrolls the land while this dragged building is near an edge of the screen. nullptr: stops.
  void follow(BuildingView*);
  // Scrolls until the place `x` is in the middle of the screen.
  void showPoint(float x, std::function<void()> done = {});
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
  float pace = 0;  // scrolling speed while a building is dragged
};

}
