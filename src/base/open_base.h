// Requests that open the home base, and requests of the base that other parts of the game answer.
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

// The shop has sold a building together with two pieces of land. The base chooses a place for the building.
struct BuildingBought {
  int dictBuildingId = 0;
};

// Requests to the window registry. The shop adds an offer to the given view: all further levels of an allied
// factory. After the purchase it unlocks them and calls `bought`.
struct LevelsOffer {
  int building = 0;
  std::function<void()> bought;
};

// Like LevelsOffer, but for the largest pack of resources.
struct ResourcesOffer {
  std::function<void()> bought;
};
struct CheckReadiness {};  // opens a window if the base has fallen behind the campaign
struct ChooseAvatar {};

// Requests to the window registry. The campaign answers them by leaving the base.
struct ToMissions {  // the choice of the next mission
  int mission = 0;   // above 0: goes on to placing the army of this mission
};
struct ReadyBattle {  // a mission with a ready army; the player pays for it when the battle begins
  int mission = 1;
};

}
