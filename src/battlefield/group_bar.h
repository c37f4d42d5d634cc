#pragma once
#include <array>
#include <functional>

#include "battle/air_support.h"
#include "battlefield/field.h"
#include "kit/text.h"

namespace battlefield {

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

// The player's seven groups at the right edge, three more for
// reinforcements at the lower edge, and the button that calls them.
class GroupBar : public engine::Group {
 public:
  GroupBar(engine::Parent, kit::Context&, Field&, bool hasReinforcements = true);
  void refresh();          // counts again
  void choose(int group);  // shows which group is selected
  void hear(const battle::Event&);
  bool anyHelp() const;        // reinforcements are on the map: their buttons stand at the lower edge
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

}
