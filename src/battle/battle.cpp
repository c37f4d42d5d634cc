#include "battle/battle.h"

#include "battle/air_support.h"
#include "battle/blast.h"
#include "battle/execute_order.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/path_queue.h"
#include "battle/peer/apply_report.h"
#include "battle/peer/report_limits.h"
#include "battle/projectiles.h"
#include "battle/referee.h"
#include "battle/script.h"
#include "battle/spawning.h"
#include "battle/state_hash.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/world.h"
#include "battle/zones.h"

namespace battle {

namespace {
BattleSetup ready(BattleSetup setup) {
  if (setup.generals[int(Side::own)].hasGadget(GADGET_NO_FOG)) {
    setup.rules.fog = false;
    setup.rules.firingGunsSeenByEnemy = true;
    if (setup.generals[int(Side::enemy)].hasGadget(GADGET_NO_FOG)) setup.rules.enemyFog = false;
  }
  return setup;
}
}

// The world, and what only the Battle itself needs.
struct Battle::State : World {
  explicit State(BattleSetup battleSetup) : World(ready(std::move(battleSetup))) {
    if (!setup.rules.limitsReports) limits.deaths = limits.arrivals = {1e9, 0};
    script.preparePaths(spawnLevelUnits(*this));
    spawnArmies(*this);
    zones.start();
    referee.start();
    units.startBattle();
  }

  void step() {
    constexpr double ms = STEP_MS;
    now += ms;
    limits.step(ms);
    referee.step(ms);
    if (stopped) return zones.step(ms);  // only the zones' flags go on moving
    vision.step(ms);
    pathQueue.step(ms);
    units.step(ms);
    projectiles.step(ms);
    air.step(ms);
    mines.step(ms);
    zones.step(ms);
  }

  void publishEvents() {
    lastEvents.clear();
    lastEvents.swap(events);
  }

  std::vector<Event> lastEvents;  // what Battle::events() returns
  ReportLimits limits;
};

Battle::Battle(BattleSetup setup) : state(std::make_unique<State>(std::move(setup))) {}
Battle::~Battle() = default;

void Battle::step() {
  state->step();
  state->publishEvents();
}

void Battle::searchPath() {
  state->pathQueue.runNext();
  state->publishEvents();
}

bool Battle::give(const Order& order) { return !state->stopped && executeOrder(*state, order); }

void Battle::applyReport(const Report& report) { battle::applyReport(*state, state->limits, report); }
void Battle::setConnection(Connection connection) { state->connection = connection; }
bool Battle::losePeer(bool isOurFault) { return state->referee.losePeer(isOurFault); }

std::span<const Event> Battle::events() const { return state->lastEvents; }
bool Battle::over() const { return state->referee.over(); }
double Battle::time() const { return state->now; }
bool Battle::mayReinforce() const { return state->script.mayReinforce(); }
const BattleSetup& Battle::setup() const { return state->setup; }
const BattleRules& Battle::rules() const { return state->setup.rules; }
const BattleMap& Battle::map() const { return state->map; }
const Units& Battle::units() const { return state->units; }
const Vision& Battle::vision() const { return state->vision; }
const PathQueue& Battle::pathQueue() const { return state->pathQueue; }
const Mines& Battle::mines() const { return state->mines; }
const AirSupport& Battle::air() const { return state->air; }
const Blasts& Battle::blasts() const { return state->blasts; }
const Zones& Battle::zones() const { return state->zones; }
const Referee& Battle::referee() const { return state->referee; }
World& Battle::world() { return *state; }
std::uint64_t Battle::hash() const { return stateHash(*state); }
const PathCacheFile& Battle::eventPaths() const { return state->script.preparedPaths(); }

}
