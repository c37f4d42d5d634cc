// The messages that open the campaign's scenes, for example app.scenes.go(campaign::OpenMissions{}).
#pragma once

namespace campaign {

struct OpenMissions {
  int missionId = 0;  // the mission that the player comes from; 0: none
  bool isPacked = false;
};
struct OpenPlacement {
  int missionId = 1;
  bool isPacked = false;
  bool startBaseArmy = false;  // starts the battle at once, with the ready army instead of the player's own
};

// For developers: opens the editor of a briefing's front line. Send it with context.windows.open().
struct EditFront {
  int mission = 1;
  bool isPacked = false;
};

}
