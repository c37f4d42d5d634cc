// The land of the base, which scrolls sideways. Positions in its layers are in screen units, as
// home::centre() returns them.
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

  home::BaseGrid grid;

  // The layers, from the ground up.
  engine::Group& roads() { return *roadLayer; }
  engine::Group& traffic() { return *trafficLayer; }     // units on the roads
  engine::Group& buildings() { return *buildingLayer; }  // also units that leave a building
  engine::Group& above() { return *topLayer; }           // pins, horns, and the button for more land

  void extend();  // adds a piece of land at the right end, and scrolls there
  void sortBuildings();

  // Finds the nearest free place for a dragged building, at most three cells away, and colours the place
  // green. Returns the place's top cell.
  std::optional<home::BaseCell> selectPlace(BuildingView&);
  void hidePlace();
  // Colours a field and the strip around it red, until a building is put down. It fades after a while.
  void showBlocked(home::BaseCell top, int w, int h);
  // The top cell of the nearest free place, at any distance.
  std::optional<home::BaseCell> roomFor(const BuildingView&) const;
  // Whether the middle of a dragged building and the finger are both within the fence.
  bool holds(const BuildingView&) const;
  // Scrolls the land while this dragged building is near an edge of the screen. nullptr: stops.
  void follow(BuildingView*);
  // Scrolls the land's point `x` as near to the middle of the screen as possible.
  void showPoint(float x, std::function<void()> done = {});
  Vec onScreen(Vec land) const { return inside().toScreen(land); }

 private:
  const engine::Group& inside() const { return *everything; }
  home::BaseCell cellUnder(const BuildingView&) const;
  // Where a dragged building stood, if it hovers there again.
  std::optional<home::BaseCell> placeBefore(const BuildingView&) const;
  void addSurroundings(int number);
  void colour(engine::Group& layer, home::BaseCell top, int w, int h, bool isFree);
  void fitLength();

  kit::Context& context;
  const BaseArt& art;
  engine::Group* everything;
  engine::Group *surfaces, *rightEdge, *fenceLayer, *surroundings, *roadLayer, *trafficLayer, *blockedLayer,
      *placeLayer, *buildingLayer, *foreground, *topLayer;
  engine::Picture *fence, *fenceShadow;
  int size = 1;
  engine::Task running;
  float pace = 0;  // speed in follow(): 1 is 300 screen units per second; below 0: towards the left end
};

}
