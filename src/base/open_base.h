// Requests and events between the scene of the home base, its windows, and the other parts of the game.
//
// This folder, `base`, contains the pictures and windows of the home base. Its rules are in the folder `home`.
#pragma once
#include <functional>

#include "engine/types.h"

namespace base {

struct OpenBase {             // opens the base: app.scenes.go(base::OpenBase{})
  bool isFromBattle = false;  // the player has left a battle or its preparation; no offers on this arrival
  bool showNetwork = false;   // also opens the online lobby
  bool showClans = false;     // also opens the online lobby, with the page of the clans
  bool hasWorkbench = false;  // adds the buttons of debug_buttons.h
};

struct ArrivedHome {};  // sent each time the player comes to the base, when the scene is ready

struct NewBuilding {  // the player wants to build a building of this kind
  int kind = 0;
};
struct SpeedUp {  // the player wants to end a wait with a horn
  enum Process { building, research, train } process = building;
  int id = 0;           // of the player's building or research; for a train, the number of its track
  engine::Vec at = {};  // where the horn appears on the screen; not needed for buildings
  bool isSure = true;   // false: the tap may be a mistake, so the game asks first
};

// The shop has sold a building together with land. The base places the building there.
struct BuildingBought {
  int kind = 0;
};

// With this request, Windows::open() adds a button that sells all further levels of an allied factory. Such a
// factory builds units of another country. `bought` is called after the purchase.
struct LevelsOffer {
  int building = 0;
  std::function<void()> bought;
};

// Like LevelsOffer, but the button sells the product "pack_ultra": coins, soldiers and steel.
struct ResourcesOffer {
  std::function<void()> bought;
};
struct ChooseAvatar {};

// Requests for Windows::open() that open a scene of the campaign.
struct ToMissions {  // opens the map where the player chooses a mission
  int mission = 0;   // above 0: opens the placing of the army for this mission instead
};
struct ReadyBattle {  // starts a mission with its ready army, and takes the army's price
  int mission = 1;
};

}
