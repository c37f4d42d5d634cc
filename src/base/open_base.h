// The way home, and the ways out of it that lead into rooms further down the house.
#pragma once
#include <functional>

namespace base {

struct OpenBase {             // app.scenes.go(base::OpenBase{}) from anywhere
  bool isFromBattle = false;  // against another player, or the way there; no offers on this arrival
  bool showNetwork = false;   // with the online lobby open
  bool showClans = false;     // with the clans open
  bool hasWorkbench = false;  // with buttons for whoever tries it out
};

struct ArrivedHome {};  // sent when the base stands and the player sees it

// The shop has sold a building together with two pieces of land. It finds its place by itself.
struct BuildingBought {
  int dictBuildingId = 0;
};

// Asked of the window registry: the shop puts its price and the way to pay for all further levels of an
// allied factory into the given view, and opens them when they are paid. `bought` hears of it.
struct LevelsOffer {
  int building = 0;
  std::function<void()> bought;
};

// The same for the largest pack of resources.
struct ResourcesOffer {
  std::function<void()> bought;
};
struct CheckReadiness {};  // a window, if the base has fallen behind the campaign
struct ChooseAvatar {};    // the player's portrait

// Asked of the window registry. Whoever owns the campaign answers by leaving the base.
struct ToMissions {  // where the player chooses his next mission
  int mission = 0;   // not 0: to placing the army of this one
};
struct ReadyBattle {  // a mission with the army that comes with it, which is paid when the battle begins
  int mission = 1;
};

}
