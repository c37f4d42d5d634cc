#pragma once
#include <functional>
#include <optional>

#include "battle/air_support.h"
#include "battlefield/actions.h"
#include "battlefield/field.h"

namespace battlefield {

// Says over the field what the next tap is for while the player aims or his guns fire.
class AimLine : public engine::Group {
 public:
  AimLine(engine::Parent, kit::Context&, const Field&);
  void end(const char* text);  // by a button; this says what taps are for now

 private:
  void refresh();
  void tell(std::string_view text);  // for as long as it takes to read
  kit::Context& context;
  const Field& field;
  std::string_view shown;
  battle::UnitId leader;  // of those whom it tells about
};

// What the selected units can do, in the lower left corner.
class ActionPanel : public engine::Group {
 public:
  ActionPanel(engine::Parent, kit::Context&, Field&);
  void refresh();                   // the selection or its state has changed
  void offer(const battle::Wing&);  // a group of planes was chosen
  bool hasWing() const { return wing.has_value(); }
  void beckon();  // with the planes' button
  std::function<void()> pressed;
  std::function<void(const char* text)> calledOff;  // he doesn't aim any more

 private:
  void build(const std::vector<ActionButton>&);
  engine::Group& button(std::string_view picture, Vec size, int tier);
  void press(Action, Group& button);
  // The button breathes until the next tap on the map has its target. Pressed again, it calls that off.
  void aim(Aim, Group& button);
  void addFormation(int tier);
  kit::Context& context;
  Field& field;
  std::optional<battle::Wing> wing;
  std::optional<std::vector<ActionButton>> shown;  // none: something else is there
  int formation = 1;
  bool isAiming = false, isBeckoning = false;
  engine::Ms aimedSince = 0;
};

}
