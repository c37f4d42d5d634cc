// Requests that open the home base, and requests of the base that other rooms answer.
#pragma once
#include <functional>

namespace base {

struct OpenBase {             // opens the base: app.scenes.go(base::OpenBase{})
  bool isFromBattle = false;  // after an online battle, or a search for one; no offers on this arrival
  bool showNetwork = false;   // also opens the online lobby
  bool showClans = false;     // also opens the clans
  bool hasWorkbench = false;  // adds the buttons of debug_buttons.h
};

struct ArrivedHome {};  // sent when the base is built and the player sees it

// The shop has sold a building together with two pieces of land. The base chooses its place.
struct BuildingBought {
  int dictBuildingId = 0;
};

// Requests to the window registry. The shop puts its price and the way to pay for all further levels of an
// allied factory into the given view. It opens the levels when they are paid, then calls `bought`.
struct LevelsOffer {
  int building = 0;
  std::function<void()> bought;
};

// Like LevelsOffer, but for the largest pack of resources.
struct ResourcesOffer {
  std::function<void()> bought;
};
struct CheckReadiness {};  // opens a window if the base has fallen behind the campaign
struct ChooseAvatar {};    // the choice of the player's portrait

// Requests to the window registry. The campaign answers them by leaving the base.
struct ToMissions {  // the choice of the next mission
  int mission = 0;   // above 0: goes on to placing the army of this mission
};
struct ReadyBattle {  // a mission with its ready army, which is paid when the battle begins
  int mission = 1;
};

}
