// Starts the events of the mission script. An event starts at its time, or later if it also waits for another
// event or for a unit in a zone.
#pragma once
#include <vector>

#include "battle/setup.h"

namespace battle {
struct World;

class ScriptTriggers {
 public:
  explicit ScriptTriggers(World&);
  void secondPassed(double seconds);  // `seconds`: since the battle began

 private:
  bool fired(int event) const;
  void fire(MissionEvent);
  World& world;
  std::vector<MissionEvent> script;
  std::vector<int> firedEvents{0};  // 0 counts as fired, for events that wait for no other one
};

}
