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

// A building has been tapped, or is carried to another place.
struct TapBuilding {
  int building = 0;
};
struct BuildingMoving {
  class BuildingView* building = nullptr;
  enum Phase { began, moved, ended, stayed } phase = began;  // stayed: put down where it was lifted
};
struct BoostProcess {                         // the player wants a thing to be ready at once
  enum Phase { will, go, did } phase = will;  // asked; a horn is there for it; the horn is being used
  enum Process { building, research, train } process = building;
  int id = 0;          // row of the building or research; number of the track
  Vec at = {};         // of a building's: over it; else where on the screen the player has asked for it
  bool isSure = true;  // else he may only have looked at the clock
};

// One of the player's buildings: its picture for its level,
// with all that lives on it. Its origin is the middle of its footprint.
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

  static constexpr float RAISED = 48;  // a carried building hovers over its place
  enum Mode { normal, moving, construction };
  Mode mode() const { return state; }
  void setMode(Mode);
  void setPlaceColour(bool isFree);  // of the outline while it moves
  void work(bool);                   // smoke and pumps
  void speedUp();                    // the rest of an upgrade flies by
  bool canSpeedUp() const { return state == construction && boost; }
  void lock(Pin* collects);  // taps collect this pin; none: taps open the window again
  void setLocked(bool locked) { isLocked = locked; }  // deaf, while its fate is being decided
  void land();                                        // set down: dust
  void showClock(std::int64_t seconds);               // until the next gift; 0 hides it

  Corners corners() const;  // in its parent
  Vec marker() const;       // on the screen: where the top of its footprint would come to lie
  // On the screen: the finger that carries it.
  Vec grip() const { return toScreen(held); }

  // The station shows its trains here.
  engine::Group& yard() { return *yardLayer; }

 private:
  void draw();  // for the present level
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
  int finger = NOBODY;                     // that began here and may lift the building
  float carried = 0;                       // how far it went
  Vec held;                                // by a finger at this point
  engine::Group *yardLayer, *body, *gear;  // gear: flags, signs, smoke, pumps
  engine::Polygon* outline = nullptr;      // of the footprint, while it moves
  engine::Picture* noRoom = nullptr;       // a cross on the outline: not everybody sees that it is red
  engine::Polygon* pad = nullptr;          // takes the touches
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
