// The buttons for what the selected units can do, in the lower left corner, and the line that says what the
// next tap does.
#pragma once
#include <functional>
#include <optional>

#include "battle/air_support.h"
#include "battlefield/actions.h"
#include "battlefield/field.h"

namespace battlefield {

// A line of text over the battlefield. It says what the next tap on the map does while the player aims, or
// while their guns fire at a cell.
class AimLine : public engine::Group {
 public:
  AimLine(engine::Parent, kit::Context&, const Field&);
  void end(const char* text);  // replaces the line by the text of this name, which fades

 private:
  void refresh();
  void tell(std::string_view text);  // shows the text of this name, which fades after a while
  kit::Context& context;
  const Field& field;
  std::string_view shown;
  battle::UnitId leader;  // the first selected unit when the line was written
};

class ActionPanel : public engine::Group {
 public:
  ActionPanel(engine::Parent, kit::Context&, Field&);
  void refresh();                   // call it when the selection or the state of its units has changed
  void offer(const battle::Wing&);  // shows the button of this group of planes
  bool hasWing() const { return wing.has_value(); }
  void beckon();  // makes the planes' button pulse: it has to be pressed first
  std::function<void()> pressed;
  // Called when the player stops the aiming or the fire. `text`: name of the text to show.
  std::function<void(const char* text)> calledOff;

 private:
  void build(const std::vector<ActionButton>&);
  engine::Group& button(std::string_view picture, Vec size, int tier);
  void press(Action, Group& button);
  // Makes the next tap on the map the target of this button, which pulses until then. A second press cancels
  // that.
  void aim(Aim, Group& button);
  void addFormation(int tier);
  kit::Context& context;
  Field& field;
  std::optional<battle::Wing> wing;
  std::optional<std::vector<ActionButton>> shown;  // empty: the panel shows something else, such as planes
  int formation = 1;
  bool isAiming = false, isBeckoning = false;
  engine::Ms aimedSince = 0;
};

}
