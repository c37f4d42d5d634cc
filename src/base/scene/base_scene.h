// The scene of the home base: the land with its buildings and traffic, and the controls that lead to the rest
// of the game. Each arrival builds it anew, step by step behind the loading screen.
#pragma once
#include "base/open_base.h"
#include "base/scene/base_lessons.h"
#include "base/scene/controls.h"
#include "base/scene/placement.h"
#include "base/scene/upgrades.h"
#include "kit/loading_screen.h"
#include "player/player.h"

namespace base {

class BaseScene : public engine::Scene {
 public:
  BaseScene(engine::Parent, kit::Context&, const OpenBase&);
  void didShow() override;
  void willHide() override;

 private:
  void buildLand();
  void buildFence();
  void buildRoads();
  void buildBuildings();
  void buildHud();
  void buildServices();
  void arrive();
  void welcome();  // shows lessons and offers

  kit::Context& context;
  player::Player& player;
  const OpenBase entry;
  engine::Ref<kit::LoadingScreen> loader;
  Site site;
  Hud* hud = nullptr;
  std::unique_ptr<NoticeScheduler> notices;
  std::unique_ptr<Traffic> traffic;
  std::unique_ptr<Collector> collector;
  std::unique_ptr<Upgrades> upgrades;
  std::unique_ptr<Placement> placement;
  std::unique_ptr<Controls> controls;
  std::unique_ptr<BaseLessons> lessons;
};

}
