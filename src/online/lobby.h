// Registers the online window, the window for challenges, and the scene in which the player chooses an army. The
// clans library adds its pages of the online window here.
#pragma once
#include "kit/context.h"
#include "online/online_window.h"

namespace online {

// Exists as long as the game, longer than any scene.
class Lobby : public engine::Owner {
 public:
  // If the last run ended during an online battle, also saves the defeat.
  Lobby(engine::App&, kit::Context&);
  void addPage(Tab tab, MakePage make) { pages[std::size_t(tab)] = std::move(make); }
  // Asks the server for a quest's reward and gives it to the player, even if the window closes meanwhile.
  void takeQuestReward(std::int64_t quest, std::function<void()> done);
  // Called when the online window opens, and when it has received news about a war or the cup: prizes may be
  // waiting.
  std::function<void(kit::Group& view)> awardsMayWait;

 private:
  kit::Context& context;
  Pages pages;
};

}
