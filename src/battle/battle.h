// The battle simulation. It knows no pictures and no clock of its own: call step(), give orders, and read
// units and events.
#pragma once
#include <cstdint>
#include <memory>
#include <span>

#include "battle/events.h"
#include "battle/orders.h"
#include "battle/peer/report.h"

namespace battle {

struct BattleRules;    // rules.h: the values in which scenes differ
struct BattleSetup;    // setup.h: level, mission, armies, generals, seed
struct PathCacheFile;  // path_cache.h
struct World;          // world.h
class Units;           // units.h: every unit, alive or dead, by handle
class BattleMap;       // map.h: cells, buildings, trenches
class Vision;          // vision.h: what each side sees
class Referee;         // referee.h: clock, score, the end
class PathQueue;       // path_queue.h: the queue of path searches
class Projectiles;     // projectiles.h: shells, rockets and bombs in flight
class Mines;           // mines.h
class AirSupport;      // air_support.h: planes, parachutes, the player's wings
class Blasts;          // blast.h: craters
class Zones;           // zones.h: what two players fight for, and what it gives them

// Deterministic: the same setup and the same orders at the same steps give the same battle, bit by bit.
// Campaign, online battles, bots and all test scenes use this class.
class Battle {
 public:
  explicit Battle(BattleSetup);
  ~Battle();

  void step(double frameMs);        // one frame: referee, vision, paths, units, shells, planes, mines
  void applyReport(const Report&);  // online: a report of the other device about its units
  void give(const Order&);          // carried out at once, except for paths that have to be searched
  // The events of the last step, and of orders before it. Read them after each step: the next order may move
  // them in memory.
  std::span<const Event> events() const;
  bool over() const;
  std::uint64_t hash() const;  // a checksum of the state: equal battles have equal ones
  double time() const;         // battle milliseconds
  bool mayReinforce() const;   // true if the player has at most 5 groups and no reinforcements left

  // The state of the battle, for views, bots and tests. Events tell what has changed, these tell how it is
  // now.
  const BattleSetup& setup() const;
  const BattleRules& rules() const;
  const BattleMap& map() const;
  const Units& units() const;
  const Vision& vision() const;
  const PathQueue& paths() const;
  const Projectiles& projectiles() const;
  const Mines& mines() const;
  const AirSupport& air() const;
  const Blasts& blasts() const;
  const Zones& zones() const;
  const Referee& referee() const;
  const PathCacheFile& eventPaths() const;  // the paths of the mission script's units

 private:
  friend class Staging;           // staging.h: changes by an editor that no order can make
  friend struct BattleInternals;  // for tests
  World& world();
  struct State;
  std::unique_ptr<State> state;
};

}
