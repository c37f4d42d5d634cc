// The battle simulation, without graphics and without a clock of its own. Call step(), give orders, and read
// the units and events.
#pragma once
#include <cstdint>
#include <memory>
#include <span>

#include "battle/events.h"
#include "battle/orders.h"
#include "battle/peer/report.h"

namespace battle {

struct BattleRules;    // rules.h: what differs between kinds of battles
struct BattleSetup;    // setup.h: level, mission, armies, generals, seed
struct PathCacheFile;  // path_cache.h
struct World;          // world.h
class Units;           // units.h: living units, wrecks and bodies, by handle
class BattleMap;       // map.h: cells, buildings, trenches
class Vision;          // vision.h: what each side sees
class Referee;         // referee.h: clock, score, the end
class PathQueue;       // path_queue.h: the queue of path searches
class Mines;           // mines.h
class AirSupport;      // air_support.h: planes and parachutes
class Blasts;          // blast.h: explosions and craters
class Zones;           // zones.h: the zones that two online players fight for

// Every battle is simulated in steps of this length, however long the frames on the screen are.
constexpr double STEP_MS = 1000.0 / 60;

// Deterministic: the same setup and the same calls between the same steps give exactly the same battle.
class Battle {
 public:
  explicit Battle(BattleSetup);
  ~Battle();

  void step();                      // simulates the next STEP_MS
  void searchPath();                // for the staging editor: runs the next path search during a pause
  void applyReport(const Report&);  // online: applies a message of the other device
  void setConnection(Connection);   // online: call it in each frame, before the steps
  // Online: call it when the two devices have lost each other for good. `isOurFault`: this device was offline.
  // False: the battle is over. True: a tank hunt goes on. This device drives the tank from now on, and a bot has
  // to lead the partner's units.
  [[nodiscard]] bool losePeer(bool isOurFault);
  // Carries the order out at once; its path searches are queued. False: none of the units obeys.
  bool give(const Order&);
  // The events of the last step, and of the orders and reports between the last two steps.
  std::span<const Event> events() const;
  bool over() const;
  std::uint64_t hash() const;  // a checksum of the state, to compare two battles
  double time() const;         // ms since the battle began, without pauses
  // Whether the player can call reinforcements: the rules and the level allow it, all earlier reinforcements
  // are gone, and at most core::MOST_GROUPS_FOR_CALL groups of the army are left.
  bool mayReinforce() const;

  // The current state, for views, bots and tests.
  const BattleSetup& setup() const;
  const BattleRules& rules() const;
  const BattleMap& map() const;
  const Units& units() const;
  const Vision& vision() const;
  const PathQueue& pathQueue() const;
  const Mines& mines() const;
  const AirSupport& air() const;
  const Blasts& blasts() const;
  const Zones& zones() const;
  const Referee& referee() const;
  const PathCacheFile& eventPaths() const;  // paths for the units that the mission script brings

 private:
  friend class Staging;           // staging.h: lets the developers' editors change more than orders can
  friend struct BattleInternals;  // for tests
  World& world();
  struct State;
  std::unique_ptr<State> state;
};

}
