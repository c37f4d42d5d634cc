// What the player sees of one building of the base: its picture, flags, signs, smoke, pumps and lights. It
// follows the finger that drags it, and sends events about taps and drags.
#pragma once
#include "base/scene/building_art.h"
#include "base/scene/building_gear.h"
#include "base/scene/pin.h"
#include "base/scene/upgrade_box.h"
#include "home/lattice.h"
#include "kit/button.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace player {
struct Building;
}

namespace base {

struct Corners {  // of a building's footprint
  Vec top, right, bottom, left;
};
bool liesBehind(const Corners&, const Corners& other);

class Land;

// Events: the player has tapped a building, or is dragging it.
struct TapBuilding {
  int building = 0;
};
struct BuildingMoving {
  class BuildingView* building = nullptr;
  // stayed: released without a drag; broken: a call or another program has interrupted the drag of a new building
  enum Phase { began, moved, ended, stayed, broken } phase = began;
};

// The group's origin is the middle of the building's footprint.
class BuildingView : public engine::Group {
 public:
  BuildingView(engine::Parent, kit::Context&, const BaseArt&, const player::Building&);

  const int id, kind;
  const player::Building& row() const;
  const store::dict::Building& dictRow() const { return context.player.dict.buildings[kind]; }
  struct Size {
    int w, h;
  };
  Size cells() const { return {dictRow().width, dictRow().height}; }

  static constexpr float RAISED = 48;  // a dragged building hovers this high above the ground
  enum Mode { normal, moving, construction };
  Mode mode() const { return state; }
  void hover();                      // shows that the building is being dragged, or waits for its place
  void update();                     // shows the building as it is saved: with scaffolding during an upgrade
  void setPlaceColour(bool isFree);  // colours the outline of a dragged building green or red
  void work(bool);                   // starts or stops smoke and pumps
  void speedUp();                    // only an animation: a countdown from 20 to 0 within a second
  // Whether the player can drag it now. The station and the gates never move.
  bool canMove() const;
  bool canSpeedUp() const { return box && box->canSpeedUp(); }
  // Until setPin(nullptr), a tap on the building acts like a tap on this pin, and drags are ignored.
  void setPin(Pin*);
  // true: the building ignores touches, for example while the player is asked about it.
  void setLocked(bool locked) { isLocked = locked; }
  void land();                           // shows dust around a building that was put down
  void showClock(std::int64_t seconds);  // time until the building has a gift for the player; 0: no clock

  Corners corners() const;  // in the parent's coordinates
  // The point on the ground below the top corner of a dragged building, in screen coordinates.
  Vec marker() const;
  // On the screen: where the finger holds the building.
  Vec grip() const { return toScreen(held); }

  // A layer above the building's picture, for trains, parked vehicles and planes that take off.
  engine::Group& yard() { return *yardLayer; }

 private:
  void setMode(Mode);
  Corners footprint() const;  // in the coordinates of this BuildingView
  void rebuild();
  void updatePad(const Look&);
  void drawBox();
  void listen();
  void touched(const engine::Touch&);
  void lift(int touch);

  kit::Context& context;
  const KindArt& shape;
  Mode state = normal;
  int shownLevel = 0;
  float roof = 0;  // y of the upper edge of the area that answers taps
  bool isLocked = false, ignoresTap = false;
  static constexpr int NOBODY = -1;
  int finger = NOBODY;  // the finger that presses the building and may begin to drag it
  float carried = 0;    // greatest distance of the dragging finger from where it began, in screen units
  Vec held;             // where the finger is now, in this building's coordinates
  engine::Group *yardLayer, *body;
  BuildingGear* gear;
  engine::Polygon* outline = nullptr;  // shows the footprint of a dragged building
  engine::Picture* noRoom = nullptr;   // a cross on the outline, for players who can't tell red from green
  engine::Polygon* pad = nullptr;      // takes the touches
  UpgradeBox* box = nullptr;           // during an upgrade
  engine::Task press;
  Pin* pin = nullptr;
  engine::Ms emptied = -1e9;
  kit::CountdownPlate* clock = nullptr;
};

}
