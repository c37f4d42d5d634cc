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
class Paths;           // paths.h: orders that wait for their way
class Projectiles;     // projectiles.h: what flies
class Mines;           // mines.h
class AirSupport;      // air_support.h: planes, parachutes, the player's wings
class Blasts;          // blast.h: craters
class Zones;           // zones.h: what two players fight for, and what it gives them

// One battle, from the loaded level to its end, without a picture.
// The same setup and the same orders at the same steps give the same battle bit by bit.
// Campaign, online battles, bots and every test scene run this class.
class Battle {
 public:
  explicit Battle(BattleSetup);
  ~Battle();

  void step(double frameMs);   // one frame: referee, vision, paths, units, shells, planes, mines
  void accept(const Report&);  // online: what the other device says of its units
  void give(const Order&);     // carried out at once, except for ways that have to be searched
  // Read after each step: that step's, and those of orders before it. The next order may move them elsewhere.
  std::span<const Event> events() const;
  bool over() const;
  std::uint64_t hash() const;  // equal battles have equal ones; different ones soon don't
  double time() const;         // battle milliseconds
  bool mayReinforce() const;   // few groups are left, and no help is on the map

  // Everything a view, a bot or a test may want to know. Events tell what changed, these tell how it is.
  const BattleSetup& setup() const;
  const BattleRules& rules() const;
  const BattleMap& map() const;
  const Units& units() const;
  const Vision& vision() const;
  const Paths& paths() const;
  const Projectiles& projectiles() const;
  const Mines& mines() const;
  const AirSupport& air() const;
  const Blasts& blasts() const;
  const Zones& zones() const;
  const Referee& referee() const;
  const PathCacheFile& eventPaths() const;  // of the mission script, as a path-cache file keeps them

 private:
  friend class Staging;   // staging.h: what an editor does to a battle and no order can
  friend struct Innards;  // tests reach in
  World& world();
  struct State;
  std::unique_ptr<State> state;
};

}
