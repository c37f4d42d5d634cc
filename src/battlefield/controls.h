#pragma once
#include <functional>

#include "battle/battle.h"
#include "battle/setup.h"
#include "battlefield/camera.h"
#include "kit/overlays.h"
#include "kit/text.h"

namespace battlefield {

constexpr float SHELF = 125;  // at the lower edge stand reinforcements, and at times the objectives

// A control of a battle: acts the moment the finger is lifted,
// and shows the press meanwhile. Units must not wait for an animation.
void onQuickPress(kit::Context&, engine::Node&, std::function<void()> action);

// The arrow in the upper left corner that leads out of a battle. The phone's back key presses it.
engine::Group& addBackButton(kit::Context&, engine::Group& controls, std::function<void()> pressed);

// Two buttons at the right edge that go from one scale of the map to the next. It begins with the first one.
void addZoomButtons(kit::Context&, engine::Group& controls, Camera&, std::vector<float> scales);

// A line of text over the field, between the buttons of both edges. The group's origin is its middle.
void addLine(engine::Group&, const std::string& text);

// Time left, in the middle of the upper edge. Only for missions with a time to hold out or to win in.
class MissionTimer : public engine::Group {
 public:
  MissionTimer(engine::Parent, kit::Context&, const battle::Battle&);
  static bool isNeeded(const battle::Mission& mission) {
    return mission.winTimeType == 1 || mission.winTimeType == 2;
  }

 private:
  void refresh();
  const battle::Battle& battle;
  kit::TextShadow* label;
  int shownTime = -1;
};

// Pause and its end; the picture shows what a press does.
class PauseButton : public engine::Group {
 public:
  PauseButton(engine::Parent, kit::Context&, std::function<void(bool isPaused)> changed);
  void set(bool isPaused);

 private:
  engine::Picture *pause, *go;
  bool isPaused = false;
};

}
