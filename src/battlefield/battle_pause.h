// Pauses a campaign battle and the game's clock: when the player presses the pause button, during a lesson, and
// while another window covers the game.
#pragma once
#include "battlefield/controls.h"
#include "battlefield/group_bar.h"
#include "battlefield/objectives.h"

namespace battlefield {

// During a pause the player sees the objectives, and arrows that point to them. The arrows also appear when
// the player seems lost.
class BattlePause : public engine::Group {
 public:
  BattlePause(engine::Parent, kit::Context&, Field&, const GroupBar&, int mission, bool isPacked,
              bool hasButton);
  void hold(bool);       // true: pauses for a lesson, and hides the pause button meanwhile
  void remind();         // shows for a while where the main objective lies
  void announce();       // shows for a while what the objectives are
  void waitForPlayer();  // pauses because the player switched to another window, or a call came in
  void goOn();           // ends the pause that waitForPlayer() began
  void end();            // ends any pause, and allows no new one

 private:
  void pause(bool);
  void setTime();
  void showButton();
  void search();
  void showObjectives();           // a tap on them moves the camera to the next goal
  std::vector<Vec> goals() const;  // places of the main objective; empty: it has none
  kit::Context& context;
  Field& field;
  const GroupBar& groups;
  const int mission;
  const bool isPacked, hasButton;
  PauseButton& button;
  engine::Ref<Objectives> objectives;
  std::size_t looked = 0;
  bool isRaised = false;  // the objectives stand above the reinforcements' buttons
  engine::Task reminding;
  double lastSight = 0;  // battle time at which the player last needed no help
  bool isPaused = false, isHeld = false, isCovered = false, isOver = false;
  bool isAway = false;  // waitForPlayer() began this pause, not the button
};

}
