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

constexpr float SHELF = 125;  // height of the strip at the lower edge for reinforcements and objectives

// How far controls move away from the left and right edge, where a notch or rounded corners could hide them.
// This is only a part of the strips in `Stage::safe`.
engine::Insets controlInsets(const engine::Stage&);

// Calls `action` as soon as the finger is lifted, while the button still shows the press: orders mustn't wait
// for an animation.
void onQuickPress(kit::Context&, engine::Node&, std::function<void()> action);

// The arrow in the upper left corner that leaves a battle. The phone's back key presses it, too.
engine::Group& addBackButton(kit::Context&, engine::Group& controls, std::function<void()> pressed);

// Two buttons at the right edge that switch between the `scales` of the map. The first scale is set at once.
void addZoomButtons(kit::Context&, engine::Group& controls, Camera&, std::vector<float> scales);

// Adds a line of text on a dark plate, centred at the group's origin. It is narrow enough to fit between the
// buttons at both edges.
void addLine(engine::Group&, const std::string& text);

// Shows the time left at the upper edge, in missions that have to be won in time or held out for a time.
class MissionTimer : public engine::Group {
 public:
  MissionTimer(engine::Parent, kit::Context&, const battle::Battle&);
  static bool isNeeded(const battle::Mission& mission) { return mission.clock != core::MissionClock::none; }

 private:
  void refresh();
  const battle::Battle& battle;
  kit::TextShadow* label;
  int shownTime = -1;
};

// The picture shows what a press does: pause, or go on.
class PauseButton : public engine::Group {
 public:
  PauseButton(engine::Parent, kit::Context&, std::function<void(bool isPaused)> changed);
  void set(bool isPaused);

 private:
  engine::Picture *pause, *go;
  bool isPaused = false;
};

}
