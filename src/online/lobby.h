#pragma once
#include "kit/context.h"
#include "online/online_window.h"

namespace online {

// The player's way into a battle against another one: the online window of the base, and the scene in which
// he chooses his army. Belongs to the game, not to a scene.
class Lobby : public engine::Owner {
 public:
  Lobby(engine::App&, kit::Context&);
  // For rooms that own a page: what is behind its tab.
  void addPage(Tab tab, MakePage make) { pages[std::size_t(tab)] = std::move(make); }
  // The player comes to look: awards may wait for him.
  std::function<void(kit::Group& view)> opened;

 private:
  Pages pages;
};

}
