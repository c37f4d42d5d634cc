#pragma once
#include <memory>

#include "battlefield/action_panel.h"
#include "battlefield/battle_lessons.h"
#include "battlefield/controls.h"
#include "battlefield/objectives.h"
#include "battlefield/workbench.h"
#include "engine/scenes.h"
#include "kit/loading_screen.h"

namespace battlefield {

// A campaign mission is fought. Built behind the loading screen.
// Windows of the result belong to whoever hears BattleEnded.
class BattleScene : public engine::Scene {
 public:
  BattleScene(engine::Parent, kit::Context&, const OpenBattle&);
  ~BattleScene() override;
  void didShow() override;
  void willHide() override;

  const battle::Battle* running() const { return battle.get(); }

 private:
  void load(std::shared_ptr<const battle::LevelMap>);
  void addControls();
  void begin();
  void pause(bool);
  void hold(bool);  // for a lesson
  void setTime();
  void finish();
  kit::Context& context;
  OpenBattle parameters;
  battle::BattleSetup setup;
  std::unique_ptr<battle::Battle> battle;
  engine::Ref<kit::LoadingScreen> loader;
  Field* field = nullptr;
  Group* controls = nullptr;
  GroupBar* groups = nullptr;
  ActionPanel* actions = nullptr;
  MissionTimer* timer = nullptr;
  PauseButton* pauseButton = nullptr;
  Group* backButton = nullptr;
  std::unique_ptr<BattleLessons> lessons;
  std::unique_ptr<Workbench> workbench;  // developers only
  engine::Ref<Objectives> objectives;
  bool isPaused = false, isHeld = false, isCovered = false, isFinished = false;
};

// --start battle mission=3 [pack=1] [army=9,9,12] [level=FILE] [seed=7]
OpenBattle battleFrom(const std::map<std::string, std::string>& parameters);

}
