// One building of the base: its picture for its level, with flags, signs, smoke and pumps. The player taps
// it, or drags it to another place.
#pragma once
#include <array>

#include "base/scene/building_art.h"
#include "base/scene/pin.h"
#include "home/lattice.h"
#include "kit/button.h"
#include "kit/countdown.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace player {
struct Building;
}

namespace base {

using Corners = std::array<Vec, 4>;  // of a footprint: top, right, bottom, left
bool liesBehind(const Corners&, const Corners& other);

class Land;

// The player has tapped a building, or is dragging it to another place.
struct TapBuilding {
  int building = 0;
};
struct BuildingMoving {
  class BuildingView* building = nullptr;
  enum Phase { began, moved, ended, stayed } phase = began;  // stayed: released where it was lifted
};
struct BoostProcess {  // the player wants to finish something at once, which costs a horn
  // will: the player asks for it; go: the player has agreed; did: takes the horn and finishes the work.
  enum Phase { will, go, did } phase = will;
  enum Process { building, research, train } process = building;
  int id = 0;          // of the player's building or research, or the number of the track
  Vec at = {};         // where the horn appears on the screen; not needed for buildings
  bool isSure = true;  // false: the player may only have tapped the clock to look at it
};

// The group's origin is the middle of the building's footprint.
class BuildingView : public engine::Group {
 public:
  BuildingView(engine::Parent, kit::Context&, const BaseArt&, const player::Building&);

  const int id, kind;
  const player::Building& row() const;
  const store::dict::Building& meta() const { return context.player.dict.buildings[kind]; }
  struct Size {
    int w, h;
  };
  Size cells() const { return {meta().width, meta().height}; }

  static constexpr float RAISED = 48;  // the height of a dragged building over its place
  enum Mode { normal, moving, construction };
  Mode mode() const { return state; }
  void setMode(Mode);
  void setPlaceColour(bool isFree);  // colours the outline of a dragged building green or red
  void work(bool);                   // starts or stops smoke and pumps
  void speedUp();                    // counts the shown time down to 0 within a second
  bool canSpeedUp() const { return state == construction && boost; }
  void lock(Pin* collects);  // taps collect this pin; nullptr: taps open the window again
  // A locked building ignores touches, for example while the player is asked about it.
  void setLocked(bool locked) { isLocked = locked; }
  void land();                           // shows dust around a building that was put down
  void showClock(std::int64_t seconds);  // the time until the next gift; 0 hides the clock

  Corners corners() const;  // in the parent's coordinates
  Vec marker() const;  // on the screen: the top corner of the footprint, if the building were put down now
  // On the screen: where the finger holds the building.
  Vec grip() const { return toScreen(held); }

  // A layer above the building's picture, for trains, parked vehicles and planes that take off.
  engine::Group& yard() { return *yardLayer; }

 private:
  void draw();
  void drawBox();
  void listen();
  void touched(const engine::Touch&);
  void lift(int touch);
  void shine(engine::Ms delay);

  kit::Context& context;
  const KindArt& shape;
  Mode state = normal;
  int shownLevel = 0;
  float roof = 0;  // upper end of the picture
  bool isWorking = false, isLocked = false, isMoved = false;
  static constexpr int NOBODY = -1;
  int finger = NOBODY;                     // the finger that presses the building and may begin to drag it
  float carried = 0;                       // length of the drag so far, in screen units
  Vec held;                                // the point that the finger holds
  engine::Group *yardLayer, *body, *gear;  // gear: flags, signs, smoke, pumps
  engine::Polygon* outline = nullptr;      // shows the footprint of a dragged building
  engine::Picture* noRoom = nullptr;  // a cross on the outline, for players who can't tell red from green
  engine::Polygon* pad = nullptr;     // takes the touches
  engine::Group* box = nullptr;
  engine::Group* boost = nullptr;
  engine::Picture* glint = nullptr;
  kit::TextShadow* left = nullptr;
  kit::Countdown countdown;
  std::vector<engine::Sprite*> smoke, pumps;
  engine::Task press, slowing;
  Pin* pin = nullptr;
  engine::Ms emptied = -1e9;
  kit::Timer* clock = nullptr;
};

}
