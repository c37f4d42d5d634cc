#pragma once
#include "base/open_base.h"
#include "base/scene/base_tutorial.h"
#include "base/scene/controls.h"
#include "base/scene/placement.h"
#include "kit/loading_screen.h"
#include "player/player.h"

namespace base {

// The player's base: the land with all that stands and drives on it, and the way to everything else in the
// game. Built anew at every arrival, piece by piece behind the loading screen.
class BaseScene : public engine::Scene {
 public:
  BaseScene(engine::Parent, kit::Context&, const OpenBase&);
  void didShow() override;
  void willHide() override;

 private:
  bool isMapPiece(const player::Building&) const;
  void buildLand();
  void buildFence();
  void buildRoads();
  void buildBuildings();
  void buildHud();
  void buildServices();
  void arrive();
  void welcome();  // lessons and offers, as soon as the news are read
  void run();      // the economy, for as long as the base is seen

  kit::Context& context;
  player::Player& player;
  const OpenBase entry;
  engine::Ref<kit::LoadingScreen> loader;
  Site site;
  Hud* hud = nullptr;
  // Hear the same events in this order: what the player sees changes before the rules go on.
  std::unique_ptr<NoticeScheduler> notices;
  std::unique_ptr<Traffic> traffic;
  std::unique_ptr<Collector> collector;
  std::unique_ptr<Placement> placement;
  std::unique_ptr<Controls> controls;
  std::unique_ptr<BaseTutorial> baseTutorial;
};

}
