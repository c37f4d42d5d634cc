#pragma once
#include <functional>
#include <memory>

#include "base/scene/building_view.h"
#include "base/scene/land.h"
#include "base/scene/road_view.h"
#include "base/scene/station.h"
#include "home/economy.h"
#include "kit/events.h"
#include "kit/windows.h"
#include "player/player.h"

namespace player {
struct Building;
}

namespace base {

// What all parts of the base scene work on: the land as it stands, and the rules behind it.
struct Site {
  Site(engine::Group& view, kit::Context&);

  engine::Group& view;  // windows and controls lie in it, the land at its bottom
  kit::Context& context;
  player::Player& player;
  const BaseArt art;
  home::Economy economy;
  Land* land = nullptr;
  std::unique_ptr<RoadView> roadView;
  Tracks* tracks = nullptr;  // of the railway station

  BuildingView* find(int building) const;  // none: it isn't on the land
  BuildingView* firstOf(int kind) const;
  std::vector<BuildingView*> buildings() const;
  BuildingView& show(const player::Building&);  // at its stored place
  BuildingView* inAir() const;                  // carried, waiting for a finger or for an answer
  // Somebody builds while one is carried: that one may have to go back, so its ground stays free.
  void buildAside(const std::function<void()>& build);

  void askForClan();  // what goes on in the player's clan
  // 1: online battles, 2: clans. While the members of his clan, or the best players of all, fight for places,
  // he sees that first.
  engine::Node* openLobby(int tab);
  std::function<void()> lobbyClosed;

 private:
  bool hasRoyalBattle = false;
};

}
