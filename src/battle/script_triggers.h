// The triggers of the mission script: they start events at their time, after other events, or when a unit
// enters a zone.
#pragma once
#include <vector>

#include "battle/setup.h"

namespace battle {
struct World;

class ScriptTriggers {
 public:
  explicit ScriptTriggers(World&);
  void second(double seconds);  // since the battle began

 private:
  bool fired(int event) const;
  void fire(MissionEvent);
  World& world;
  std::vector<MissionEvent> script;
  std::vector<int> firedEvents{0};  // 0: for events that wait for no other one
};

}
