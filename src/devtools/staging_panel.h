// The controls of the editor in which a developer sets up a battle by hand (staging_scene.h).
#pragma once
#include "battle/staging.h"
#include "battlefield/action_panel.h"
#include "battlefield/routes.h"
#include "devtools/level_fields.h"
#include "kit/text.h"

namespace devtools {

// The controls are visible while the battle is paused. While it runs, a tap in the
// upper right corner pauses it.
class StagingPanel : public engine::Group {
 public:
  StagingPanel(engine::Parent, kit::Context&, battlefield::Field&, battle::Staging&, const LevelChoice& level,
               std::function<void(const LevelChoice&)> levelChosen);

 private:
  void addControls();
  engine::Picture& addControl(const char* picture, engine::Vec size, engine::Vec at, const char* label,
                              std::function<void()> pressed);
  void setPaused(bool);
  void toggleFollowing();
  void setTargeting(bool);
  bool dragUnits(const battlefield::PickedTarget&, engine::Vec to, bool ended);
  bool handleTap(const battlefield::PickedTarget&);
  void hear(const battle::Event&);
  const battle::Unit* firstSelected() const;
  const battle::Unit* wreckAt(core::Cell) const;
  kit::Context& context;
  battlefield::Field& field;
  battle::Staging& staging;
  Group& controls;
  battlefield::Routes& routes;
  battlefield::ActionPanel& actions;
  engine::Picture *pauseButton, *followButton, *targetButton;
  kit::Label* rounds;
  std::optional<engine::Vec> grip;  // where the dragging finger was last, on the map
  bool isTargeting = false;
};

}
