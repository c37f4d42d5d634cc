// Pauses a campaign battle and the game's clock: when the player presses the pause button or switches to
// another program, during a lesson, and while the game shows a window over the battle.
#pragma once
#include "battlefield/controls.h"
#include "battlefield/group_bar.h"
#include "battlefield/objectives.h"

namespace battlefield {

// While the pause button is on, the player sees the objectives, and arrows that point to the main objective.
class BattlePause : public engine::Group {
 public:
  BattlePause(engine::Parent, kit::Context&, Field&, const GroupBar&, bool hasButton);
  void setHeld(bool);            // true: pauses for a lesson, and hides the pause button meanwhile
  void showArrows();             // shows for a while where the main objective lies
  void showObjectivesBriefly();  // shows for a while what the objectives are
  void waitForPlayer();          // pauses because the player left the game's window, or a phone call came in
  void goOn();                   // ends the pause that waitForPlayer() began
  void end();                    // ends any pause, and allows no new one

 private:
  void setPaused(bool);
  void updateClock();
  void showButton();
  void helpIfLost();
  void showObjectives();  // each tap on them moves the camera to the next of goals()
  std::vector<PointedPlace> goals() const { return goalPlaces(field.battle); }
  kit::Context& context;
  Field& field;
  const GroupBar& groups;
  const bool hasButton;
  PauseButton& button;
  engine::Ref<Objectives> objectives;
  std::size_t nextGoal = 0;
  bool isRaised = false;  // the objectives stand above the reinforcements' buttons
  engine::Task reminding;
  double waitsSince = 0;  // battle time in ms; helpIfLost() shows arrows if this is long ago
  bool isPaused = false, isHeld = false, isCovered = false, isOver = false;
  bool isAway = false;  // waitForPlayer() began this pause, not the button
};

}
