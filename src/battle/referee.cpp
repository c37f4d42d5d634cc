#include "battle/referee.h"

#include <algorithm>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/script.h"
#include "battle/units.h"
#include "battle/world.h"
#include "core/constants.h"

namespace battle {

namespace {
constexpr int PARATROOPERS = 99;  // group of men dropped by the mission script: neither army nor friends
constexpr int SOONER = core::ZONE_REINFORCEMENT_TIME, LATER = core::ZONE_REINFORCEMENT_TIME_FULL;
constexpr int HOLD = core::ZONE_HOLDING_TIME, HOLD_UNTIL_PEER_REPORTS = HOLD + 7;

struct Ending {
  EndReason reason;
  const char* name;
  bool won;
};
constexpr Ending ENDINGS[] = {
    {EndReason::none, "running", false},
    {EndReason::winPrimary, "win_primary", true},
    {EndReason::failPrimary, "fail_primary", false},
    {EndReason::failArmy, "fail_army", false},
    {EndReason::failTimeout, "fail_timeout", false},
    {EndReason::retreat, "retreat", false},
    {EndReason::winZones, "win_zones", true},
    {EndReason::failZones, "fail_zones", false},
    {EndReason::winTime, "win_time", true},
    {EndReason::failTime, "fail_time", false},
    {EndReason::winArmy, "win_army", true},
    {EndReason::loseArmy, "fail_army", false},
    {EndReason::draw, "draw_army", false},
    {EndReason::surrendered, "fail_surrender", false},
    {EndReason::winSurrender, "win_surrender", true},
    {EndReason::failDisconnect, "fail_disconnect", false},
};

int of(const UnitCounts& counts, int unitId) {
  auto found = counts.find(unitId);
  return found == counts.end() ? 0 : found->second;
}
bool armyUnit(const Unit& unit) {
  return unit.side == Side::own && unit.group != 0 && unit.group != PARATROOPERS;
}
bool carrier(const Unit& unit) { return !unit.type->carries.empty(); }
}

const char* nameOf(EndReason reason) { return ENDINGS[int(reason)].name; }

Referee::Referee(World& world) : world(world), mission(world.setup.mission), script(world.setup.script) {
  std::stable_sort(script.begin(), script.end(), [](const auto& a, const auto& b) { return a.id < b.id; });
  for (std::size_t zone = 0; zone < captured.size(); ++zone)
    captured[zone].readyAt = zone == 1 || zone == 2 ? LATER : SOONER;
}

void Referee::start() {
  for (const auto& entry : world.setup.army)
    if (entry.uniqueID) placed[entry.uniqueID] = &entry;
  for (const Unit& unit : world.units) {
    starters = std::max(starters, unit.number);
    if (!armyUnit(unit)) continue;
    auto entry = placed.find(unit.number);
    bool isAuto = entry != placed.end() && entry->second->isAuto;
    bool mine = entry != placed.end() && entry->second->playerId == world.setup.online.playerId;
    ++counts.start[unit.type->id];
    if (isAuto) ++counts.startAuto[unit.type->id];
    if (mine) ++counts.ownStart[unit.type->id];
    if (mine && isAuto) ++counts.ownStartAuto[unit.type->id];
  }
}

void Referee::step(double frameMs) {
  if (over() || world.rules.judge == BattleRules::Judge::none) return;
  seconds += frameMs / 1000;
  for (toTick += frameMs; toTick >= 1000 && !over(); toTick -= 1000) secondPassed();
}

void Referee::secondPassed() {
  if (world.rules.judge == BattleRules::Judge::campaign) {
    judgeTime();
    // Enemies can leave a zone alive or appear inside it, or die when the army stands there already,
    // without a death or a step that anybody would notice.
    int type = mission.primary.type;
    if (!over() && (type == 1 || type == 3 || type == 12)) {
      bool empty = !inZone(mission.primary.zone, Side::enemy);
      if (type == 1 && empty) end(EndReason::winPrimary);
      if (type == 12 && empty && inZone(mission.primary.zone, Side::own)) end(EndReason::winPrimary);
      if (type == 3 && !empty) end(EndReason::failPrimary);
    }
  } else if (world.setup.online.gameType == 1) {
    tickZones();
  } else if (seconds > world.setup.online.timeLimit) {
    end(EndReason::failTime);
  }
  if (!over()) runScript();
}

std::optional<double> Referee::timeLeft() const {
  if (world.rules.judge == BattleRules::Judge::online)
    return world.setup.online.gameType == 2
               ? std::optional(std::max(0.0, world.setup.online.timeLimit - seconds))
               : std::nullopt;
  if (mission.winTime <= 10) return {};
  return std::max(0.0, mission.winTime - seconds);
}

bool Referee::fired(int eventId) const {
  return std::find(firedEvents.begin(), firedEvents.end(), eventId) != firedEvents.end();
}

void Referee::addEvents(std::vector<MissionEvent> events) {
  script.insert(script.end(), events.begin(), events.end());
}

// In the order of the list, so that an event can set off a later one in the same second.
void Referee::runScript() {
  for (std::size_t at = 0; at < script.size(); ++at) {
    if (!script[at].id) script[at].id = int(at) + 1;
    const MissionEvent event = script[at];  // a copy: what it starts may add events
    if (event.triggerTime > seconds || fired(event.id) || !fired(event.triggerEvent)) continue;
    if (event.triggerZone && !inZone(event.triggerZone, event.triggerSide)) continue;
    firedEvents.push_back(event.id);
    if (event.type > world.rules.scriptKinds) continue;

    FiredEvent fire{
        &event, world.map.level().cellsOf(event.zoneFrom), world.map.level().cellsOf(event.zoneTo), {}};
    constexpr int TAKE_UNITS[] = {3, 4, 7, 9, 10, 11, 12};
    if (std::find(std::begin(TAKE_UNITS), std::end(TAKE_UNITS), event.type) != std::end(TAKE_UNITS))
      for (const Unit& unit : world.units)
        if (event.zoneFrom && world.map.zoneOf(unit.cell) == event.zoneFrom && !unit.ship &&
            (event.type != 3 || (unit.side == event.side && (unit.side != Side::own || unit.computer))))
          fire.linked.push_back(unit.id);
    world.tell(event::ScriptFired{event.id});
    world.script.carryOut(fire);
  }
}

int Referee::inZone(int zone, Side side, int unitId) const {
  if (!zone) return 0;
  int count = 0;
  for (const Unit* unit : std::as_const(world.units).of(side))
    count += unit->alive() && world.map.zoneOf(unit->cell) == zone && (!unitId || unit->type->id == unitId);
  return count;
}

int Referee::livingOf(int unitId) const {
  int count = 0;
  for (const Unit* unit : std::as_const(world.units).of(Side::enemy))
    count += unit->alive() && unit->type->id == unitId;
  return count;
}

void Referee::countKill(const UnitType& type) {
  ++counts.kills[type.id];
  ++counts.killCount;
  ++counts.killsByFamily[std::size_t(std::clamp(type.rowType < 10 ? type.rowType : type.rowType / 10, 0, 9))];
}

// Planes are no units on the map: own ones count as lost support.
void Referee::planeShotDown(const UnitType& type, Side side) {
  if (over()) return;
  if (side == Side::enemy) return countKill(type);
  ++counts.supportLosses[type.id];
  ++counts.supportLossCount;
}

void Referee::unitDied(const Unit& unit) {
  if (over()) return;
  int kind = unit.type->id;
  if (armyUnit(unit)) {
    ++counts.losses[kind];
    if (unit.number <= starters) ++starterLosses[kind];  // a lost reinforcement takes nothing from the stock
    ++counts.unitsLost;
    if (!carrier(unit)) ++counts.armyLosses;
    auto entry = placed.find(unit.number);
    if (entry != placed.end() && entry->second->playerId == world.setup.online.playerId)
      ++counts.ownLosses[kind];
  } else if (unit.side == Side::own && !unit.group && !unit.leaves) {
    ++counts.supportLosses[kind];
    ++counts.supportLossCount;
  } else if (unit.side == Side::enemy && !unit.leaves) {
    countKill(*unit.type);
  }
  if (world.rules.judge == BattleRules::Judge::campaign) judgeDeath();
  if (world.rules.judge == BattleRules::Judge::online) judgeArmies();
}

void Referee::judgeDeath() {
  const Goal& goal = mission.primary;
  int own = world.units.count(Side::own), enemy = world.units.count(Side::enemy);
  if (!own) return end(EndReason::failArmy);
  if (goal.type == 5 && !enemy) return end(EndReason::winPrimary);
  if (goal.type == 4 || goal.type == 41) {
    bool support = goal.type == 41;
    int lost = goal.unitId ? of(support ? counts.supportLosses : counts.losses, goal.unitId)
               : support   ? counts.supportLossCount
                           : counts.armyLosses;
    if (lost && lost >= goal.number) return end(EndReason::failPrimary);
  }
  if (goal.type == 2 && !livingOf(goal.unitId)) return end(EndReason::winPrimary);
  if (goal.type == 1 && !inZone(goal.zone, Side::enemy)) return end(EndReason::winPrimary);
  if (goal.type == 3 && inZone(goal.zone, Side::enemy, goal.unitId) > goal.number)
    end(EndReason::failPrimary);
}

void Referee::unitMoved(const Unit& unit) {
  if (over() || world.rules.judge != BattleRules::Judge::campaign) return;
  int zone = world.map.zoneOf(unit.cell);
  if (!zone) return;
  const Goal &goal = mission.primary, &second = mission.secondary;
  if (zone == goal.zone && unit.side == Side::own) {
    if (goal.type == 11 && (!goal.unitId || goal.unitId == unit.type->id)) return end(EndReason::winPrimary);
    if (goal.type == 12 && !inZone(zone, Side::enemy)) return end(EndReason::winPrimary);
  }
  if (zone == goal.zone && goal.type == 3 && unit.side == Side::enemy) return end(EndReason::failPrimary);
  if (zone == second.zone && (second.type == 11 || second.type == 12) && !secondaryDone)
    secondaryDone = met(second);
}

void Referee::judgeTime() {
  if (mission.winTime <= 10 || seconds <= mission.winTime) return;
  switch (mission.primary.type) {
    case 3:
    case 4:
    case 41:
      return end(EndReason::winPrimary);
    case 21:
      return end(of(counts.kills, mission.primary.unitId) >= std::max(1, mission.primary.number)
                     ? EndReason::winPrimary
                     : EndReason::failPrimary);
    default:
      end(EndReason::failTimeout);
  }
}

bool Referee::met(const Goal& goal) const {
  switch (goal.type) {
    case 1:
      return !inZone(goal.zone, Side::enemy);
    case 2:
      return !livingOf(goal.unitId);
    case 3:
      return inZone(goal.zone, Side::enemy, goal.unitId) <= goal.number;
    case 4:
      return (goal.unitId ? of(counts.losses, goal.unitId) : counts.armyLosses) <= goal.number;
    case 41: {
      int lost = goal.unitId ? of(counts.supportLosses, goal.unitId) : counts.supportLossCount;
      return !lost || lost < goal.number;
    }
    case 5:
      return world.units.count(Side::own) && !world.units.count(Side::enemy);
    case 11:
      return inZone(goal.zone, Side::own, goal.unitId);
    case 12:
      return inZone(goal.zone, Side::own, goal.unitId) && !inZone(goal.zone, Side::enemy);
    case 21:
      return of(counts.kills, goal.unitId) >= goal.number;
    default:
      return false;
  }
}

void Referee::end(EndReason reason) {
  if (over()) return;
  result.reason = reason;
  result.won = ENDINGS[int(reason)].won;
  result.battleTime = seconds;
  result.tally = counts;
  world.stopped = true;
  settle();
  world.tell(event::Ended{});
}

void Referee::settle() {
  bool campaign = world.rules.judge == BattleRules::Judge::campaign;
  if (campaign && result.won) {
    double medal = mission.medalTime * (mission.winTimeType >= 1 ? 20 : 1);
    bool reached[5] = {result.reason == EndReason::winPrimary, secondaryDone || met(mission.secondary),
                       seconds<medal, counts.killCount> counts.armyLosses, counts.armyLosses == 0};
    for (int goal = 0; goal < 5; ++goal)
      if (reached[goal] && !mission.goalsHeld[std::size_t(goal)]) result.newGoals.push_back(goal + 1);
  }

  // Who goes home. The free army of the base belongs to nobody, one bought for an online battle lasts as
  // long as that; its planes return all the same, like all others.
  if (campaign && world.setup.isAutoArmy) return;
  const auto& began = campaign ? counts.start : counts.ownStart;
  const auto& lost = campaign ? starterLosses : counts.ownLosses;
  const auto& lent = campaign ? counts.startAuto : counts.ownStartAuto;
  if (!world.setup.isAutoArmy)
    for (auto [kind, number] : began)
      if (int back = number - of(lost, kind) - (campaign ? 0 : of(lent, kind)); back > 0)
        result.survivors[kind] = back;
  for (const auto& entry : world.setup.army) {
    auto type = world.catalogue().unit(entry.unitDictID);
    if (type && type->family == Family::aircraft && entry.side == Side::own && !entry.isAuto)
      ++result.survivors[entry.unitDictID];
  }
}

void Referee::retreat() { end(EndReason::retreat); }
void Referee::surrender(Side side) {
  end(side == Side::own ? EndReason::surrendered : EndReason::winSurrender);
}
void Referee::declareDraw() { end(EndReason::draw); }
void Referee::peerLost() { end(EndReason::winTime); }
void Referee::conclude(EndReason reason) { end(reason); }

// Only who was there from the start counts:
// reinforcements don't save an army, nor do they have to be hunted down.
void Referee::judgeArmies() {
  if (!world.rules.wipedArmyEnds) return;
  int left[3] = {};
  for (const Unit& unit : world.units)
    if (unit.number <= starters && unit.type->family != Family::decoration) ++left[int(unit.side)];
  int own = left[int(Side::own)], enemy = left[int(Side::enemy)];
  if (!own && enemy) end(EndReason::loseArmy);
  if (own && !enemy) end(EndReason::winArmy);
}

void Referee::tickZones() {
  int held[3] = {};
  for (int number = 1; number <= int(captured.size()); ++number) {
    auto& zone = captured[std::size_t(number - 1)];
    int own = inZone(number, Side::own), enemy = inZone(number, Side::enemy);
    Side owner = own && !enemy ? Side::own : enemy && !own ? Side::enemy : zone.owner;
    if (owner != zone.owner) {
      if (zone.owner != Side::none) zone = {zone.owner, 0, SOONER, false};
      zone.owner = owner;
      world.tell(event::ZoneChanged{number});
    }
    ++held[int(zone.owner)];
    if (zone.owner == Side::none) continue;
    ++zone.timer;
    if (zone.timer >= zone.readyAt && !zone.called) {
      zone.called = true;
      world.tell(event::ZoneReady{number, zone.owner});
    }
  }
  if (held[int(Side::own)] == 5) return end(EndReason::winZones);
  if (held[int(Side::enemy)] == 5) return end(EndReason::failZones);
  Side holder = held[int(Side::own)] == 4     ? Side::own
                : held[int(Side::enemy)] == 4 ? Side::enemy
                                              : Side::none;
  holdTime = holder == Side::none ? 0 : holder == other(holding) ? 0 : holdTime + 1;
  holding = holder;
  // The loser ends first and reports it; the winner waits a little longer for that report.
  if (holding == Side::own && holdTime >= HOLD_UNTIL_PEER_REPORTS) end(EndReason::winTime);
  if (holding == Side::enemy && holdTime >= HOLD) end(EndReason::failTime);
}

int Referee::holdLeft() const { return holding == Side::none ? 0 : std::max(0, HOLD - holdTime); }

void Referee::resetZoneTimer(int zone) {
  if (zone < 1 || zone > int(captured.size())) return;
  auto& taken = captured[std::size_t(zone - 1)];
  taken.timer = 0;
  taken.readyAt = LATER;
  taken.called = false;
}

void Referee::setZoneOwners(const std::array<CaptureZone, 5>& zones) {
  for (std::size_t zone = 0; zone < captured.size(); ++zone) {
    captured[zone].owner = zones[zone].owner;
    captured[zone].timer = zones[zone].timer;
  }
}

}
