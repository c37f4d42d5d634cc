// Starts the events of the mission script and carries them out: units appear, march, tow guns, fire salvos and
// occupy houses.
#pragma once
#include <optional>
#include <set>
#include <vector>

#include "battle/script_triggers.h"
#include "battle/setup.h"
#include "core/units.h"

namespace battle {

struct PathRequest;
struct Unit;
struct UnitType;
struct World;

// A mission event that has started. `from` and `to`: the cells of its start zone and of its goal zone.
struct FiredEvent {
  const MissionEvent* event = nullptr;
  std::vector<core::Cell> from, to;
  std::vector<UnitId> units;  // units already on the map that carry out the event
};

// Where planes should attack this side: first the cells of launchers and self-propelled guns, then those of
// other long-range guns, vehicles and random units.
std::vector<core::Cell> planeTargets(World&, Side, int count);

class Script {
 public:
  explicit Script(World&);
  // Searches paths for the units that events will bring, or takes the paths from BattleSetup::paths.
  // `levelUnits`: the units of the level, in the order of its file.
  void preparePaths(std::vector<UnitId> levelUnits);
  void secondPassed(double seconds) { triggers.secondPassed(seconds); }  // `seconds`: since the battle began
  void execute(const FiredEvent&);
  // See Battle::mayReinforce().
  bool mayReinforce() const;
  void reinforce();
  // When the player has no units left, the other units on the player's side attack. Otherwise the battle
  // might never end. Empty ships and trains leave.
  void sendFriendsToAttack();
  // Creates the passengers of a ship.
  void loadShip(Unit& ship, const std::vector<int>& passengers = std::vector<int>(5, core::unit::RECRUIT));
  const PathCacheFile& preparedPaths() const { return paths; }

 private:
  void bringUnits(const FiredEvent&);  // brings new units to the map
  void moveUnits(const FiredEvent&);   // moves units that are already on the map
  void sendPlanes(const FiredEvent&);
  void commandUnits(const FiredEvent&);  // salvos, digIn, layMines
  void giveDuty(Unit&, const FiredEvent&, core::Cell exit);
  void send(Unit&, PathRequest&&, bool atOnce);
  void sendToTrench(Unit&, const FiredEvent&);
  UnitId gunToHook(const std::vector<core::Cell>& zone);
  BuildingId houseWithRoom(const std::vector<core::Cell>& zone);
  std::optional<core::Cell> nearestDoor(BuildingId, core::Cell from) const;
  bool fitsMap(const MissionEvent&, const UnitType&, const PathEnds&) const;
  core::Cell pickCell(const std::vector<core::Cell>&, const UnitType&, std::optional<core::Cell> from = {});
  PathEnds planPath(const MissionEvent&, const UnitType&, const std::vector<core::Cell>& from,
                    const std::vector<core::Cell>& to);

  World& world;
  ScriptTriggers triggers;
  PathCacheFile paths;
  std::vector<UnitId> levelUnits;
  std::set<UnitId> reservedGuns;  // for a tractor
};

}
