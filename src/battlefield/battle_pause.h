#pragma once
#include "battlefield/controls.h"
#include "battlefield/group_bar.h"
#include "battlefield/objectives.h"

namespace battlefield {

// Everything that makes a battle of one player stand still, and the game's clock with it: his pause, during
// which he reads the objectives, a lesson that talks, and any open window.
class BattlePause : public engine::Group {
 public:
  BattlePause(engine::Parent, kit::Context&, Field&, const GroupBar&, int mission, bool isPacked,
              bool hasButton);
  void hold(bool);    // for a lesson, whose own button stands where that of the pause is
  void remind();      // for a while: where the main objective lies
  void announce();    // for a while: what the objectives are
  void waitForHim();  // he has turned to another window, or a call came in
  void goOn();        // he is back
  void end();         // everything goes on for good: when the battle is over, and before the scene hides

 private:
  void pause(bool);
  void setTime();
  void showButton();
  void search();
  void showObjectives();           // a tap on them leads there
  std::vector<Vec> goals() const;  // the places of the main objective, if it has any
  kit::Context& context;
  Field& field;
  const GroupBar& groups;
  const int mission;
  const bool isPacked, hasButton;
  PauseButton& button;
  engine::Ref<Objectives> objectives;
  std::size_t looked = 0;
  bool isRaised = false;  // they stand above the reinforcements' buttons
  engine::Task reminding;
  double lastSight = 0;  // of those who have to fall; battle time
  bool isPaused = false, isHeld = false, isCovered = false, isOver = false;
  bool isForHim = false;  // it is paused since he went away, not because he wanted it
};

}
