#pragma once
#include <memory>

#include "battle/setup.h"
#include "battle/staging.h"
#include "devtools/devtools.h"
#include "devtools/staging_panel.h"

namespace devtools {

// A battle is staged: units of both sides are placed, turned and given orders and targets while time stands.
// Then it runs, for instance before a camera.
class StagingScene : public engine::Scene {
 public:
  StagingScene(engine::Parent, kit::Context&, const OpenStaging&);
  void didShow() override;
  void willHide() override;

 private:
  kit::Context& context;
  const LevelChoice level;
  battle::BattleSetup setup;
  std::unique_ptr<battle::Battle> battle;
  std::unique_ptr<battle::Staging> staging;
  battlefield::Field* field = nullptr;
};

}
