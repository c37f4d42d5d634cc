// The button that calls reinforcements in a mission.
#pragma once
#include <functional>
#include <string>

#include "battlefield/field.h"

namespace battlefield {

// The player can call reinforcements only a few times, and buy more calls.
class CallButton : public engine::Group {
 public:
  CallButton(engine::Parent, kit::Context&, Field&);
  void show(bool);
  void explainAbsence();  // explains once why the button is missing: the player has too many squads
  void call();            // calls reinforcements, or offers to buy calls
  bool hasFreeCall() const;
  // True after a call, while an arrow shows where the reinforcements are.
  bool isShowingReinforcements() const { return arriving.active(); }
  void hear(const battle::Event&);

  std::function<void()> called;  // the reinforcements have just been ordered

 private:
  void press();
  void explain(const std::string& text, int lesson);
  void tell(const std::string& words);
  void showReinforcements();
  kit::Context& context;
  Field& field;
  Group* button = nullptr;
  engine::Task explaining, arriving;
  double calledAt = -1e9;  // battle time in ms when the player last called reinforcements
  engine::Ms askedAt = -1e9, tappedAt = -1e9;
  engine::Ref<engine::Node> hint;
};

}
