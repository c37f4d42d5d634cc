// The staging editor: the developer places units of both sides and gives them orders while time stands still,
// then lets the battle run, for example to film it.
#pragma once
#include <memory>

#include "battle/setup.h"
#include "battle/staging.h"
#include "devtools/devtools.h"
#include "devtools/staging_panel.h"

namespace devtools {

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
