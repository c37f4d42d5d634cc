// The buttons in the lower left corner: actions of the selected units, and calls for planes.
#pragma once
#include <functional>
#include <optional>

#include "battle/air_support.h"
#include "battlefield/actions.h"
#include "battlefield/field.h"

namespace battlefield {

// A line of text over the battlefield. While the player aims, it says what to tap. If the selected guns are
// firing at a cell, it says for some seconds that a tap on the map gives them a new target.
class AimLine : public engine::Group {
 public:
  AimLine(engine::Parent, kit::Context&, const Field&);
  // Replaces the line by a message, which fades after some seconds. `text` is the message's name in
  // context.texts.
  void showMessage(const char* text);

 private:
  void refresh();
  void tell(std::string_view text);
  kit::Context& context;
  const Field& field;
  std::string_view shown;
  battle::UnitId firstSelected;  // the first selected unit at the last refresh()
};

class ActionPanel : public engine::Group {
 public:
  ActionPanel(engine::Parent, kit::Context&, Field&);
  void refresh();
  void showPlanesButton(const battle::Wing&);  // shows the button that calls these planes
  bool hasWing() const { return wing.has_value(); }
  // Was a tap on the map probably meant for a button? Long-range guns that are packed up, mortars and machine gunners
  // have only one round button or none. Players who are used to other squads press its usual place before they see that
  // it is empty.
  bool isMissedPress(Vec onGround) const;
  std::function<void()> pressed;
  // `text` is the key of the message.
  std::function<void(const char* text)> showMessage;

 private:
  void build(const std::vector<ActionButton>&);
  void showAdvised();
  Vec placeOf(int tier) const;  // of a round button
  engine::Group& button(std::string_view picture, Vec size, int tier);
  void press(Action, Group& button);
  void stopBarrage(const std::vector<battle::UnitId>&);
  void sendPlanes(battle::Wing);
  const battle::RaidPlan& raidOf(const battle::Wing&) const;
  // The next tap on the map becomes the target. The button pulses until then; a second press cancels the
  // aiming.
  void aim(TapMode, Group& button);
  void addFormation(int tier);
  kit::Context& context;
  Field& field;
  std::optional<battle::Wing> wing;
  std::optional<std::vector<ActionButton>> shown;  // no value: refresh() has to build the buttons anew
  int formation = 1;                               // the next press brings the squad into it
  int squad = 0;                                   // number of the selected squad at the last refresh()
  bool isAiming = false, isPulsing = false;
  engine::Ms aimedSince = 0;
  engine::Ms changedAt = 0;  // when another squad was selected, or this one lost a button
};

}
