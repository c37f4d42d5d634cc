#pragma once
#include <vector>

#include "battle/setup.h"

namespace battle {
struct World;

// Sets off the events of the mission script: at their time, after others, or when somebody enters a zone.
class ScriptClock {
 public:
  explicit ScriptClock(World&);
  void second(double seconds);  // since the battle began

 private:
  bool fired(int event) const;
  void fire(MissionEvent);
  World& world;
  std::vector<MissionEvent> script;
  std::vector<int> firedEvents{0};  // what waits for no other event waits for this one
};

}
