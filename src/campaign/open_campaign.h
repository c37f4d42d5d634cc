#pragma once

namespace campaign {

// Scenes of the campaign, for everybody who leads there: app.scenes.go(campaign::OpenMissions{}).
struct OpenMissions {
  int missionId = 0;  // where the player comes from; 0: from elsewhere
  bool isPacked = false;
};
struct OpenPlacement {
  int missionId = 1;
  bool isPacked = false;
  bool startBaseArmy = false;  // with the ready army, at once
};

// For developers: the front line of its briefing, to be drawn anew. Asked for as a window.
struct EditFront {
  int mission = 1;
  bool isPacked = false;
};

}
