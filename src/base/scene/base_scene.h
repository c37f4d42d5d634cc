#pragma once
#include "base/model/economy.h"
#include "base/open_base.h"
#include "base/scene/building_view.h"
#include "base/scene/land.h"
#include "base/scene/paving.h"
#include "base/scene/station.h"
#include "kit/loading_screen.h"

namespace base {

// The player's base: the land with all that stands and drives on it, and the way to everything else in the
// game. Built anew at every arrival, piece by piece behind the loading screen.
class BaseScene : public engine::Scene {
 public:
  BaseScene(engine::Parent, kit::Context&, const OpenBase&);
  void didShow() override;

 private:
  void buildLand();
  void buildFence();
  void buildRoads();
  void buildBuildings();
  void buildHud();
  void buildServices();
  void arrive();

  BuildingView& show(const data::Building&);  // on the land

  kit::Context& context;
  data::Data& data;
  const OpenBase entry;
  BaseArt art;
  Economy economy;
  engine::Ref<kit::LoadingScreen> loader;

  Land* land = nullptr;
  std::unique_ptr<Paving> paving;
  Tracks* tracks = nullptr;
};

}
