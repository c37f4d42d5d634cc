// The messages that open the campaign's scenes, for example app.scenes.go(campaign::OpenMissions{}).
#pragma once

namespace campaign {

struct MissionChoice {
  int mission = 0;        // 0: none
  bool isPacked = false;  // the mission belongs to a mission pack
  bool operator==(const MissionChoice&) const = default;
};

struct OpenMissions {
  MissionChoice from;  // the mission that the player comes from
};
struct OpenPlacement {
  MissionChoice choice{1};
  bool startBaseArmy = false;  // starts the battle at once, with the ready army instead of the player's own
};

// For developers: opens the editor of a briefing's front line. Send it with context.windows.open().
struct EditFront {
  MissionChoice choice{1};
};

}
