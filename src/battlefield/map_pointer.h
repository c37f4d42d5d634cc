// Arrows that show the player a place on the map. If the place isn't on the screen, an arrow at the edge
// points to it.
#pragma once
#include "engine/drawable.h"
#include "kit/context.h"

namespace battlefield {

// Place the group at the point that the arrows shall show.
class MapPointer : public engine::Group {
 public:
  explicit MapPointer(engine::Parent);
  void update(const engine::Rect& view);  // `view`: the visible part of the map
  bool covers(engine::Vec at) const;      // true: an arrow could hide a unit at this point of the map
  bool isAtEdge() const { return arrowAtEdge.visible; }  // the place isn't on the screen
  void showMedal(bool is) { medal.visible = is; }        // for places of the secondary objective
  void setFaint(bool);  // true: makes the arrows faint, so that they don't hide a fight

 private:
  void run(bool inwards);
  Group &arrowsAtPlace, &arrowAtEdge;
  engine::Picture* arrows[2];
  engine::Picture& medal;
  float shownStrength = 1;
};

}
