// Small controls that several battle scenes share: back, zoom and pause buttons, the mission's clock, a line
// of text.
#pragma once
#include <functional>

#include "battle/battle.h"
#include "battle/setup.h"
#include "battlefield/camera.h"
#include "kit/overlays.h"
#include "kit/text.h"

namespace battlefield {

// Height of the strip at the lower edge with the reinforcements' buttons.
constexpr float REINFORCEMENTS_HEIGHT = 125;

// Extra distance of the controls from the left and right edge, where a notch or rounded corners could hide
// them: three quarters of `Stage::safe`.
engine::Insets controlInsets(const engine::Stage&);

// Calls `action` as soon as the finger is lifted, while the button still shows the press: orders mustn't wait
// for an animation.
void onQuickPress(kit::Context&, engine::Node&, std::function<void()> action);

// Adds an arrow in the upper left corner, for leaving the battle. The phone's back key calls `pressed`, too.
engine::Group& addBackButton(kit::Context&, engine::Group& controls, std::function<void()> pressed);

// Adds a button that zooms in to the next larger of `scales`, and a button that zooms out to the next
// smaller. The map starts with the first of `scales`.
void addZoomButtons(kit::Context&, engine::Group& controls, Camera&, std::vector<float> scales);

// Adds a line of text on a dark plate, centred at the group's origin. A long text gets smaller letters, to
// leave room for the buttons at the left and right edge of the screen.
void addLine(engine::Group&, const std::string& text);

// Shows at the upper edge how much time is left to win the mission, or how long the player has to hold out.
class MissionTimer : public engine::Group {
 public:
  MissionTimer(engine::Parent, kit::Context&, const battle::Battle&);
  static bool isNeeded(const battle::Mission& mission) { return mission.clock != core::MissionClock::none; }

 private:
  void refresh();
  const battle::Battle& battle;
  kit::Label* label;
  int shownTime = -1;
};

// A round picture with wide transparent edges. A tap on them is for the map.
class RoundButton : public engine::Group {
 public:
  RoundButton(engine::Parent parent, float radius) : Group(parent), radius(radius) {}
  bool hit(Vec at) const override { return at.x * at.x + at.y * at.y <= radius * radius; }

 private:
  const float radius;
};

// The picture shows what a press does: pause, or go on.
class PauseButton : public RoundButton {
 public:
  PauseButton(engine::Parent, kit::Context&, std::function<void(bool isPaused)> changed);
  void set(bool isPaused);

 private:
  engine::Picture *pause, *go;
  bool isPaused = false;
};

}
