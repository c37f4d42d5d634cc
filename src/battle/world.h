// References to all parts of a battle. Each part gets the World, and reaches the other parts through it. The
// constructor of a part must not use the members after `map`, because they may not exist yet.
#pragma once
#include <vector>

#include "battle/events.h"
#include "battle/random.h"
#include "battle/setup.h"

namespace battle {

class BattleMap;
class PathQueue;
class Vision;
class Blasts;
class Referee;
class Script;
class Units;
class Projectiles;
class Mines;
class AirSupport;
class Zones;

struct World {
  const BattleSetup& setup;
  const BattleRules& rules;
  Random& random;
  std::vector<Event>& events;  // for the view, the bots and the other device; filled by tell()
  BattleMap& map;
  PathQueue& pathQueue;
  Vision& vision;
  Blasts& blasts;
  Referee& referee;
  Script& script;
  Units& units;
  Projectiles& projectiles;
  Mines& mines;
  AirSupport& air;
  Zones& zones;
  double now = 0;        // ms since the battle began, without pauses
  bool stopped = false;  // the battle is over, or the host waits until the guest confirms the end

  void tell(Event event) { events.push_back(std::move(event)); }
  const Catalogue& catalogue() const { return *setup.catalogue; }
  Connection connection() const { return rules.connection ? rules.connection() : Connection::none; }
  const General& general(Side side) const { return setup.generals[int(side)]; }
};

}
