// Carries out the events of the mission script: units appear, march, tow guns, fire salvos and occupy houses.
#pragma once
#include <optional>
#include <set>
#include <vector>

#include "battle/setup.h"
#include "core/units.h"

namespace battle {

struct PathOrder;
struct Unit;
struct UnitType;
struct World;

// A mission event that has started. `from` and `to`: the cells of its start zone and of its goal zone.
struct FiredEvent {
  const MissionEvent* event = nullptr;
  std::vector<core::Cell> from, to;
  std::vector<UnitId> linked;  // units already on the map that carry out the event
};

// Where planes should attack this side: first the cells of launchers, then those of long-range guns, vehicles
// and random units.
std::vector<core::Cell> bestTargets(World&, Side, int count);

class Script {
 public:
  explicit Script(World&);
  // Searches paths for the units that events will bring, or takes the paths from BattleSetup::paths.
  // `levelUnits`: the units of the level, in the order of its file.
  void prepare(std::vector<UnitId> levelUnits);
  void execute(const FiredEvent&);
  // See Battle::mayReinforce().
  bool mayReinforce() const;
  void reinforce();
  // When the player has no units left, the other units on the player's side attack. Otherwise the battle
  // might never end. Empty ships and trains leave.
  void lastStand();
  // Creates the passengers of a ship.
  void loadShip(Unit& ship, const std::vector<int>& passengers = std::vector<int>(5, core::unit::RECRUIT));
  const PathCacheFile& prepared() const { return paths; }

 private:
  void bring(const FiredEvent&);    // brings new units to the map
  void take(const FiredEvent&);     // moves units that are already on the map
  void fly(const FiredEvent&);      // sends planes
  void command(const FiredEvent&);  // salvos, digIn, layMines
  void enlist(Unit&, const FiredEvent&, core::Cell exit);
  void send(Unit&, PathOrder&&, bool atOnce);
  void toTrench(Unit&, const FiredEvent&);
  UnitId gunToHook(const std::vector<core::Cell>& zone);
  BuildingId houseWithRoom(const std::vector<core::Cell>& zone);
  std::optional<core::Cell> door(BuildingId, core::Cell from) const;
  bool holds(const MissionEvent&, const UnitType&, const PreparedPath&) const;
  core::Cell draw(const std::vector<core::Cell>&, const UnitType&, std::optional<core::Cell> from = {});
  PreparedPath plan(const MissionEvent&, const UnitType&, const std::vector<core::Cell>& from,
                    const std::vector<core::Cell>& to);

  World& world;
  PathCacheFile paths;
  std::vector<UnitId> levelUnits;
  std::set<UnitId> hooked;  // guns reserved for a tractor
};

}
