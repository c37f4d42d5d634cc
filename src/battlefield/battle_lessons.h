#pragma once
#include <functional>

#include "battlefield/field.h"
#include "battlefield/group_bar.h"
#include "battlefield/open_battle.h"

namespace battlefield {

// Teaches in the first campaign missions: lessons, spotlights on controls, pointers on the map. The first
// battle of all stands still while a lesson waits for an order.
class BattleLessons : public engine::Owner {
 public:
  // `hold`: stops the battle, or lets it go on.
  BattleLessons(engine::Group& view, kit::Context&, Field&, const GroupBar&, const OpenBattle&,
                bool isFirstBattle, std::function<void(bool)> hold);
  void start();
  void groupTapped();
  void actionPressed();
  void mapTapped();
  void stepped();  // after each step of the battle
  void ended();

 private:
  // Nobody fights while the player reads. `isHeld`: nor afterwards, until hold(false).
  void lesson(int number, std::function<void()> closed, bool isHeld = false);
  void light(int place, std::string comment = {});  // a spotlight on a group button
  void focus(Vec point);                            // shows a point of the map, and that it matters
  void progress(int step);
  engine::Group& view;
  kit::Context& context;
  Field& field;
  const GroupBar& groups;
  const int party, mission;
  const bool isOn, isFirst;
  const bool hasPlanes;  // the lent ones, which the ready army leaves at home
  std::function<void(bool)> hold;

  int step = 0;  // of the lesson in missions 2 to 4
  int groupsTapped = 0;
  bool goalWaits = false;     // the next group tap shows the objective
  bool arrowWaits = false;    // the next tap removes the pointer
  bool orderAwaited = false;  // the battle stands still until the next order
  bool firstOrder = false, secondOrder = false, gunSeen = false;
};

}
