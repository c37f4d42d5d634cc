#pragma once
#include "battle/staging.h"
#include "battlefield/action_panel.h"
#include "battlefield/routes.h"
#include "devtools/level_fields.h"
#include "kit/text.h"

namespace devtools {

// With what a battle is staged. It stands while time stands; while the battle runs nothing of it is seen, and
// a tap in the upper right corner brings it back.
class StagingPanel : public engine::Group {
 public:
  StagingPanel(engine::Parent, kit::Context&, battlefield::Field&, battle::Staging&, const LevelChoice& level,
               std::function<void(const LevelChoice&)> levelChosen);

 private:
  void addControls();
  engine::Picture& addControl(const char* picture, engine::Vec size, engine::Vec at, const char* label,
                              std::function<void()> pressed);
  void pause(bool);
  void follow();
  void arm(battle::UnitId target, int rounds);  // for all that are selected
  void setTargeting(bool);
  bool take(const battlefield::PickedTarget&, engine::Vec to, bool ended);  // a finger moves a unit
  bool pick(const battlefield::PickedTarget&);
  void hear(const battle::Event&);
  const battle::Unit* first() const;  // of the selected
  const battle::Unit* wreckAt(core::Cell) const;
  kit::Context& context;
  battlefield::Field& field;
  battle::Staging& staging;
  Group& controls;
  battlefield::Routes& routes;
  battlefield::ActionPanel& actions;
  engine::Picture *pauseButton, *followButton, *targetButton;
  kit::TextShadow* rounds;
  std::optional<engine::Vec> grip;  // where the finger that moves units was last
  bool isTargeting = false;
};

}
