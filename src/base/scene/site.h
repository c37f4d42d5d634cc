// What all parts of the base scene share: the land with its buildings, and the economy behind it.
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

struct Site {
  Site(engine::Group& view, kit::Context&);

  engine::Group& view;  // holds the land at its bottom, above it controls and windows
  kit::Context& context;
  player::Player& player;
  const BaseArt art;
  home::Economy economy;
  Land* land = nullptr;
  std::unique_ptr<RoadView> roadView;
  Tracks* tracks = nullptr;  // of the railway station

  BuildingView* find(int building) const;  // nullptr: it isn't on the land
  BuildingView* firstOf(int kind) const;
  std::vector<BuildingView*> buildings() const;
  BuildingView& show(const player::Building&);  // adds a building to the land, at its stored place
  BuildingView* inAir() const;                  // the building that is being dragged or placed
  // Builds something while the player drags a building. The place of that building stays free, because it may
  // have to go back.
  void buildAside(const std::function<void()>& build);

  void askForClan();  // asks the server what goes on in the player's clan
  // 1: online battles, 2: clans. While the player's clan fights for posts, or the battle of the best runs,
  // the lobby opens with that page instead.
  engine::Node* openLobby(int tab);
  std::function<void()> lobbyClosed;

 private:
  bool hasRoyalBattle = false;
};

}
