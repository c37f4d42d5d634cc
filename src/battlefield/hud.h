#pragma once
#include <array>
#include <optional>

#include "battle/air_support.h"
#include "battlefield/actions.h"
#include "battlefield/field.h"
#include "kit/button.h"

namespace battlefield {

// A control of a battle: acts the moment the finger is lifted, and shows the press meanwhile. Units must not
// wait for an animation.
void onQuickPress(kit::Context&, engine::Group&, std::function<void()> action);

// A plate with the picture of a unit and a number: one of the player's groups.
class GroupButton : public engine::Group {
 public:
  GroupButton(engine::Parent, kit::Context&, int group, std::function<void(GroupButton&)> pressed);
  const int group;
  void show(int unitKind, int count);
  void setChosen(bool);
  bool isChosen() const { return chosen; }
  void flash();  // somebody of this group was hit

 private:
  kit::Context& context;
  engine::Picture *plain, *bright, *badge;
  Group* portrait;
  kit::TextShadow* label;
  int kind = 0, count = -1;
  bool chosen = false;
};

// The player's seven groups at the right edge, three more for reinforcements at the lower edge, and the
// button that calls them.
class GroupBar : public engine::Group {
 public:
  GroupBar(engine::Parent, kit::Context&, Field&, bool hasReinforcements = true);
  void refresh();          // counts again
  void choose(int group);  // shows which group is selected
  void hear(const battle::Event&);
  Vec place(int index) const;  // of the bar, from 1: lessons point there

  std::function<void(const battle::Wing&)> wingChosen;
  std::function<void(int group)> tapped;

 private:
  void press(GroupButton&);
  void showCall();
  kit::Context& context;
  Field& field;
  std::array<GroupButton*, 7> army;
  std::array<GroupButton*, 3> reinforcements{};
  std::array<bool, 7> shown{};
  engine::Group* call = nullptr;  // the reinforcement button
  const bool mayCall;
  bool isStale = true;
};

// What the selected units can do, in the lower left corner.
class ActionPanel : public engine::Group {
 public:
  ActionPanel(engine::Parent, kit::Context&, Field&);
  void refresh();                   // the selection or its state has changed
  void offer(const battle::Wing&);  // a group of planes was chosen
  bool hasWing() const { return wing.has_value(); }
  std::function<void()> pressed;

 private:
  void build(const std::vector<ActionButton>&);
  engine::Group& button(std::string_view picture, Vec size, int tier);
  void press(Action);
  void addFormation(int tier);
  kit::Context& context;
  Field& field;
  std::optional<battle::Wing> wing;
  std::optional<std::vector<ActionButton>> shown;  // none: something else is there
  int formation = 1;
};

// Time left, in the middle of the upper edge. Only for missions with a time to hold out or to win in.
class MissionTimer : public engine::Group {
 public:
  MissionTimer(engine::Parent, kit::Context&, const battle::Battle&);
  void refresh();
  static bool isNeeded(const battle::Mission& mission) {
    return mission.winTimeType == 1 || mission.winTimeType == 2;
  }

 private:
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
