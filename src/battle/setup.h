// Everything that a battle needs to start: level, mission, armies, generals and the random seed.
#pragma once
#include <array>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "battle/catalogue.h"
#include "battle/level_map.h"
#include "battle/path_cache.h"
#include "battle/rules.h"
#include "core/constants.h"
#include "core/kinds.h"
#include "core/skills.h"
#include "core/units.h"

namespace battle {

struct PlacedUnit {
  int kind = 0;   // row of the dictionary table `units`
  int group = 1;  // of the army, from 1
  core::Cell cell;
  Side side = Side::own;
  bool isLent = false;  // lent to the player for this battle; the player's stock doesn't change
  int number = 0;       // online: the unit's number on both devices; 0: the battle chooses one
  std::optional<Controller> controller{};  // who commands it; none: see BattleSetup::controllers
  int facing = 0;                          // 1-16; 0: not chosen yet (see lineUp())
};

// The general of a side.
struct General {
  std::array<float, core::SKILLS.size()> skillPoints{};  // by skill
  std::vector<int> gadgets;
  struct Extra {
    int unitKind = 0, skill = 0;
    float points = 0;
  };
  std::vector<Extra> extras;  // skill points from gadgets that work for one kind of unit only
  bool hasGadget(int gadget) const {
    return std::find(gadgets.begin(), gadgets.end(), gadget) != gadgets.end();
  }
};
// The group of paratroopers that a mission script drops. On the player's side, they don't count as losses
// when they die.
constexpr int PARATROOPER_GROUP = 99;
constexpr int GADGET_NO_FOG = 25, GADGET_HALF_DAMAGE = 27, GADGET_TOUGH_INFANTRY = 28,
              GADGET_FAR_ARTILLERY = 30;

struct Goal {
  core::GoalKind kind = core::GoalKind::none;
  int unitKind = 0, number = 0, zone = 0;
};

struct Mission {
  int id = 0;
  Goal primary, secondary;
  double timeLimit = 0;  // seconds after which the mission ends; up to 10: no limit
  core::MissionClock clock = core::MissionClock::none;
  double fastVictoryTime = 0;  // seconds; see core::Objective::fastVictory
  bool isPacked = false;
  std::set<core::Objective> reachedBefore;  // by earlier battles
};

// An event of the mission script: a row of the dictionary table `events` or `pack_events`.
struct MissionEvent {
  struct Entry {
    int kind = 0, count = 0;
    std::vector<int> passengers;
  };
  int id = 0;
  core::EventKind kind = core::EventKind::none;
  double triggerTime = 0;
  int triggerEvent = 0, triggerZone = 0;
  Side triggerSide = Side::none;
  int zoneFrom = 0, zoneTo = 0;
  std::vector<Entry> units;
  Side side = Side::enemy;
};

// Both players fight on side `own`, against a super-heavy tank that drives from zone to zone.
struct TankHunt {
  int hp = 100000;
  int seconds = 600;    // after that the tank has won
  int restSeconds = 5;  // pause in each zone
};

struct OnlineTerms {
  bool hasPeer = false;          // another device takes part (see Battle::setConnection())
  bool isHost = true;            // this device decides who holds the zones and when the battle ends
  std::optional<TankHunt> hunt;  // empty: the two players fight each other for the zones
  bool isOnWater = false;        // some zones are at sea, and their owner gets ships from them
  bool endsInDraw = true;        // if no flag moves for four minutes
  std::array<std::vector<int>, 3> zoneUnits;  // kinds of units that zones of level 1, 2, 3 give
  bool arePartners() const { return hunt.has_value(); }
};

// The place of the partner's general in BattleSetup::generals. In a tank hunt, the partner's army is on side `own`.
constexpr Side PARTNER = Side::none;

struct BattleSetup {
  std::shared_ptr<const Catalogue> catalogue;
  std::shared_ptr<const LevelMap> level;
  BattleRules rules;
  Mission mission;
  std::vector<MissionEvent> script;
  std::vector<PlacedUnit> army;
  bool isArmyLent = false;
  std::array<General, 3> generals;  // by side, or PARTNER
  // By side: who commands the army, unless PlacedUnit::controller is set.
  std::array<Controller, 3> controllers{Controller::script, Controller::local, Controller::script};
  // The kinds of units that come when the player calls reinforcements.
  std::array<int, core::REINFORCEMENT_GROUPS> reinforcements{core::unit::T34_76, core::unit::KV_1,
                                                             core::unit::T34_85};
  std::shared_ptr<const PathCacheFile> paths;  // prepared paths; none: searched while the battle loads
  OnlineTerms online;
  int edition = 3;  // country of the player: 1, 2, 3
  std::uint64_t seed = 1;
};

}
