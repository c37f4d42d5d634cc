#include "battle/bots/duel_bot.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "battle/map.h"
#include "battle/referee.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/zones.h"
#include "core/constants.h"

namespace battle {

namespace {
constexpr double STAGGER_MS = 300;
constexpr int ESCORT = 11, COMPANY = 10;
constexpr int MIDDLE[] = {1, 4, 5};  // all zones but the two camps

int distance(core::Cell a, core::Cell b) { return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y); }
}

std::string_view nameOf(DuelBot::Strategy strategy) {
  constexpr auto NAMES = std::to_array<std::string_view>({"zerg", "cheater", "diversifier", "defender"});
  static_assert(NAMES.size() == DuelBot::STRATEGIES);
  return NAMES[std::size_t(strategy)];
}

DuelBot::DuelBot(Side side, Strategy strategy, std::uint64_t seed, double pause, bool guardsLastZone)
    : strategy(strategy), side(side), random(seed), pause(pause), guardsLastZone(guardsLastZone) {}

int DuelBot::camp() const { return zones().camp(side); }

void DuelBot::step(Battle& given) {
  battle = &given;
  if (battle->over()) return;
  for (const Event& event : battle->events()) {
    if (const auto* flag = std::get_if<event::FlagRaised>(&event)) flagRaised(flag->side);
    if (const auto* out = std::get_if<event::SetOut>(&event))
      if (const Unit* unit = battle->units().find(out->unit); unit && unit->side == foe())
        movedEnemies.insert(unit->id);
    if (const auto* death = std::get_if<event::UnitDied>(&event))
      if (const Unit* unit = battle->units().find(death->unit); unit && unit->side == side)
        isPatient = isPatient && sent.contains(unit->id);
  }
  // After two minutes, or when the enemy holds four zones and would win soon, the bot no longer waits.
  constexpr double LONGEST_WAIT = 120000;
  if (battle->time() >= LONGEST_WAIT || zoneToRetake) isPatient = false;
  startMarches();
  if (battle->time() < next) return;
  next += pause;
  if (!std::exchange(isOpened, true)) sendFirstOrders();
  think();
  bombard();
}

DuelBot::Force DuelBot::force() const {
  Force units;
  for (const Unit* unit : battle->units().of(side))
    if (unit->alive() && !unit->carriedBy && !unit->type->ship && unit->type->speed > 0 &&
        (unit->type->vehicle() || unit->type->infantry() || unit->type->artillery()))
      units.push_back(unit);
  return units;
}

// --- orders

core::Cell DuelBot::somewhereIn(int zone) {
  std::vector<core::Cell> open;
  for (const core::Cell cell : battle->map().level().cellsOf(zone))
    if (battle->map().passable(cell)) open.push_back(cell);
  return open.empty() ? zones().zone(zone).centre : random.pick(open);
}

bool DuelBot::isBoundFor(int zone, const Unit& unit) {
  const auto goal = unit.path ? unit.path->goal() : std::nullopt;
  return battle->map().zoneOf(goal.value_or(unit.cell)) == zone ||  // already there, or on the way
         (goal && sent[unit.id] == zone);  // sent to this zone, but has to stop beside it: the zone is full
}

void DuelBot::send(const Force& units, int zone) {
  int place = 0;
  for (const Unit* unit : units) {
    std::erase_if(marches, [&](const March& march) { return march.unit == unit->id; });
    if (isBoundFor(zone, *unit)) continue;
    marches.push_back({battle->time() + STAGGER_MS * ++place, unit->id, zone});
  }
}

void DuelBot::startMarches() {
  std::vector<March> due;
  std::erase_if(marches, [&](const March& march) {
    if (march.at > battle->time()) return false;
    if (isPatient && !sent.contains(march.unit) && sent.size() >= movedEnemies.size()) return false;
    sent[march.unit] = march.zone;
    due.push_back(march);
    return true;
  });
  for (const March& march : due) {
    const Unit* unit = battle->units().alive(march.unit);
    if (!unit) continue;
    if (unit->deployed) give(order::SetDeployed{{unit->id}, false});
    give(order::Move{{unit->id}, somewhereIn(march.zone)});
  }
}

// --- what the bot sees

int DuelBot::count(int zone, Side whose) const { return battle->units().inZone(zone, whose); }

// Returns the zone where the side `whose` has the fewest units. With `hasFlag`, only zones with the flag of
// the side `flag` count; without it, only the other zones.
int DuelBot::weakestZone(Side flag, bool hasFlag, Side whose) const {
  int best = 0, fewest = 0;
  for (const Zone& zone : zones().all()) {
    if ((zone.flag == flag) != hasFlag) continue;
    const int units = count(zone.number, whose);
    if (!best || units < fewest) {
      best = zone.number;
      fewest = units;
    }
  }
  return best ? best : targetZone;
}

// The zone without an owner that is nearest to the zone `to`, or `to` itself if it has no owner; 0: none.
int DuelBot::freeZoneNear(int to) const {
  int best = 0;
  const core::Cell from = zones().zone(to).centre;
  for (const Zone& zone : zones().all())
    if (zone.owner == Side::none &&
        (!best || distance(zone.centre, from) <= distance(zones().zone(best).centre, from)))
      best = zone.number;
  return best;
}

// --- what the bot decides

void DuelBot::sendFirstOrders() {
  const Force army = force();
  switch (strategy) {
    case Strategy::diversifier:
      for (std::size_t company = 0; company < std::size(MIDDLE); ++company) {
        const std::size_t from = std::min(army.size(), company * COMPANY);
        const std::size_t to =
            company + 1 == std::size(MIDDLE) ? army.size() : std::min(army.size(), from + COMPANY);
        send(Force(army.begin() + std::ptrdiff_t(from), army.begin() + std::ptrdiff_t(to)), MIDDLE[company]);
      }
      return;
    case Strategy::zerg:
      return send(army, MIDDLE[random.whole(0, 2)]);
    case Strategy::defender: {
      std::vector<int> groups;
      for (const Unit* unit : army)
        if (unit->group && std::find(groups.begin(), groups.end(), unit->group) == groups.end())
          groups.push_back(unit->group);
      while (groups.size() > 3) groups.erase(groups.begin() + random.whole(0, int(groups.size()) - 1));
      Force chosen;
      for (const Unit* unit : army)
        if (std::find(groups.begin(), groups.end(), unit->group) != groups.end()) chosen.push_back(unit);
      targetZone = freeZoneNear(camp());
      if (!targetZone || targetZone == camp()) targetZone = 1;
      return send(chosen, targetZone);
    }
    case Strategy::cheater:
      return;
  }
}

void DuelBot::think() {
  std::vector<int> theirs;
  for (const Zone& zone : zones().all())
    if (zone.owner == foe()) theirs.push_back(zone.number);
  const int attack = theirs.empty() ? 0 : random.pick(theirs);

  // Sends soldiers to a zone when they have left their ship.
  std::erase_if(passengers, [&](UnitId id) {
    const Unit* man = battle->units().alive(id);
    if (man && man->carriedBy) return false;
    const int zone = strategy == Strategy::zerg || strategy == Strategy::defender ? targetZone : attack;
    if (man && zone) send({man}, zone);
    return true;
  });

  // An enemy that holds four zones long enough wins. So the bot sends its units to retake one of them. If
  // `guardsLastZone` is set, some units guard the fifth zone instead.
  if (zones().holder() != foe()) {
    zoneToRetake = 0;
  } else {
    if (!zoneToRetake || zones().zone(zoneToRetake).flag != foe())
      zoneToRetake = weakestZone(foe(), true, foe());
    Force army = force();
    if (guardsLastZone) leaveGuards(army);
    send(army, zoneToRetake);
  }

  // The diversifier has divided its army between the three middle zones, so it sends no defenders.
  if (!zoneToRetake && strategy != Strategy::diversifier) defend();
  if (!zoneToRetake) takeFreeZones();

  int ready = 0;
  for (int zone = 5; zone >= 1; --zone)
    if (zones().isReady(zone, side)) ready = zone;
  if (!ready) return;
  int slot = 0;  // the first reinforcement group without units; 0: there is none
  for (int group = core::FIRST_REINFORCEMENT; !slot && core::isReinforcement(group); ++group) {
    const auto& units = battle->units().of(side);
    const auto isOf = [&](const Unit* unit) { return unit->alive() && unit->group == group; };
    if (std::none_of(units.begin(), units.end(), isOf)) slot = group;
  }
  if (!zoneToRetake) chooseTargetZone(slot > 0);
  if (slot)
    callUnits(ready, slot, strategy == Strategy::diversifier ? attack : targetZone, attack);
  else
    sailOn();
}

// Sends guards to the only zone that the enemy doesn't own, because an enemy with five zones wins at once.
// The guards are the units that are already there or on the way, but at least three, and at most half of the
// army.
void DuelBot::leaveGuards(Force& army) {
  constexpr std::ptrdiff_t FEWEST = 3;
  const auto& all = zones().all();
  const auto last = std::ranges::find_if(all, [&](const Zone& zone) { return zone.owner != foe(); });
  // On water maps, the guards can't enter the zones at sea.
  if (last == all.end() || battle->setup().online.isOnWater) return;
  const auto away = [&](const Unit* unit) {
    return isBoundFor(last->number, *unit) ? -1 : distance(unit->cell, last->centre);
  };
  std::ranges::stable_sort(army, {}, away);
  const auto there = std::ranges::count(army, -1, away);
  const auto guards = army.begin() + std::min(std::ssize(army) / 2, std::max(FEWEST, there));
  send(Force(army.begin(), guards), last->number);
  army.erase(army.begin(), guards);
}

// Sends help to each zone of the bot that has fewer defenders than attackers: the nearest units, and at most
// as many as are missing. Units that one attacked zone needs don't help another one. Otherwise they would turn
// back and forth between the two.
void DuelBot::defend() {
  constexpr int NEAR = 12, FARTHEST = 45;  // cells
  struct Attacked {
    const Zone* zone;
    std::ptrdiff_t missing;  // defenders
  };
  std::vector<Attacked> attacked;
  Force free = force();  // will hold the units that no attacked zone needs
  for (const Zone& zone : zones().all()) {
    if (zone.owner != side) continue;
    std::ptrdiff_t missing = 0;
    for (const Unit* unit : battle->units().of(foe()))
      missing += unit->alive() && (battle->map().zoneOf(unit->cell) == zone.number ||
                                   (unit->isUnderWay() && distance(unit->cell, zone.centre) <= NEAR * NEAR));
    Force rest;
    for (const Unit* unit : free) {
      const auto goal = unit->path ? unit->path->goal() : std::nullopt;
      const bool defends = distance(goal.value_or(unit->cell), zone.centre) <= NEAR * NEAR;
      if (defends && missing > 0)
        --missing;
      else
        rest.push_back(unit);
    }
    free = std::move(rest);
    if (missing > 0) attacked.push_back({&zone, missing});
  }
  for (const auto& [zone, missing] : attacked) {
    const auto away = [&](const Unit* unit) { return distance(unit->cell, zone->centre); };
    std::ranges::stable_sort(free, {}, away);
    const auto inReach =
        std::ranges::count_if(free, [&](const Unit* unit) { return away(unit) <= FARTHEST * FARTHEST; });
    const auto helpersEnd = free.begin() + std::min(missing, inReach);
    send(Force(free.begin(), helpersEnd), zone->number);
    free.erase(free.begin(), helpersEnd);
  }
}

// Sends a few idle units to each zone without an owner, unless enemies stand there or other units of the bot
// are already on the way.
void DuelBot::takeFreeZones() {
  constexpr int FEW = 4;
  if (battle->setup().online.isOnWater) return;  // soldiers can't enter the zones at sea
  if (strategy == Strategy::cheater && zones().flagsOf(side) < 2) return;
  for (const Zone& zone : zones().all()) {
    if (zone.owner != Side::none || count(zone.number, foe())) continue;
    Force idle;
    bool isSought = false;
    for (const Unit* unit : force()) {
      const auto goal = unit->path ? unit->path->goal() : std::nullopt;
      isSought = isSought || battle->map().zoneOf(goal.value_or(unit->cell)) == zone.number ||
                 std::ranges::any_of(marches, [&](const March& march) {
                   return march.unit == unit->id && march.zone == zone.number;
                 });
      if (!goal && !battle->units().alive(unit->target) && !battle->map().zoneOf(unit->cell) &&
          std::ranges::none_of(marches, [&](const March& march) { return march.unit == unit->id; }))
        idle.push_back(unit);
    }
    if (isSought || idle.empty()) continue;
    std::ranges::stable_sort(idle, {}, [&](const Unit* unit) { return distance(unit->cell, zone.centre); });
    idle.resize(std::min(idle.size(), std::size_t(FEW)));
    send(idle, zone.number);
  }
}

void DuelBot::chooseTargetZone(bool hasFreeSlot) {
  const int held = zones().flagsOf(side);
  if (held >= 4) {
    if (hasFreeSlot) targetZone = weakestZone(side, true, side);
    return;
  }
  int empty = 0;  // a zone without the bot's flag where no enemy stands; 0: none
  for (const Zone& zone : zones().all())
    if (zone.flag != side && !count(zone.number, foe())) empty = zone.number;
  switch (strategy) {
    case Strategy::cheater:
      if (held == 1) targetZone = camp();
      if (held < 2) {  // the bot takes a zone without an owner only if the opponent also has fewer than two
        const int open = zones().flagsOf(foe()) < 2 ? freeZoneNear(camp()) : 0;
        if (open) send(force(), targetZone = open);
        return;
      }
      targetZone = empty       ? empty
                   : held == 2 ? weakestZone(side, false, foe())
                               : weakestZone(side, true, side);
      if (empty) send(force(), empty);
      return;
    case Strategy::zerg:
      targetZone = weakestZone(side, false, foe());
      return send(force(), targetZone);
    case Strategy::defender:
      targetZone = weakestZone(side, false, foe());
      if (held < 2 || hasFreeSlot) mayRegroup = true;
      if (held < 2) return;
      if (hasFreeSlot)
        targetZone = empty ? empty : weakestZone(side, true, side);
      else if (std::exchange(mayRegroup, false))
        regroup();
      return;
    case Strategy::diversifier:
      return;
  }
}

void DuelBot::regroup() {
  Force called, tanks;
  for (const Unit* unit : force())
    if (unit->group >= core::FIRST_REINFORCEMENT)
      called.push_back(unit);
    else if (unit->type->vehicle() && tanks.size() < ESCORT)
      tanks.push_back(unit);
  send(called, targetZone);
  send(tanks, targetZone);
}

void DuelBot::callUnits(int zone, int group, int goal, int attack) {
  give(order::CallUnits{zone, group});
  Force come;
  std::vector<UnitId> ships;
  for (const Unit* unit : battle->units().of(side)) {
    if (!unit->alive() || unit->group != group) continue;
    if (unit->carriedBy)
      passengers.push_back(unit->id);
    else if (unit->type->ship)
      ships.push_back(unit->id);
    else
      come.push_back(unit);
  }
  if (goal) send(come, goal);
  if (!ships.empty()) sail(ships);
  if (come.empty() && ships.empty() && attack) give(order::AirSupport{group, zones().zone(attack).centre});
}

// Sends the ships to a zone at sea that is empty and not the bot's. If there is none, the ships land their
// troops. On the sea map, zone 1 is the only one on land.
void DuelBot::sail(const std::vector<UnitId>& ships) {
  for (const Zone& zone : zones().all())
    if (zone.number != 1 && zone.flag != side && !zone.safeFor && !count(zone.number, foe()) &&
        !count(zone.number, side))
      return give(order::Move{ships, zone.centre});
  const auto& docks = battle->map().level().docks;
  if (!docks.empty()) give(order::Dock{ships, random.pick(docks)});
}

// Sends off a ship that has taken its zone or landed its troops. Without this, the bot's three ships would lie still
// for the rest of the battle, and nobody would win.
void DuelBot::sailOn() {
  std::vector<UnitId> idle;
  for (const Unit* unit : battle->units().of(side)) {
    const int zone = battle->map().zoneOf(unit->cell);
    if (unit->alive() && unit->type->ship && !unit->path && (!zone || zones().zone(zone).flag == side))
      idle.push_back(unit->id);
  }
  if (!idle.empty()) sail({random.pick(idle)});
}

// Long-range guns and launchers fire at the densest group of visible enemies.
void DuelBot::bombard() {
  // CROWD: the radius of a group, in cells. Enemies within SAFE cells of the bot's own units are no targets.
  constexpr int CROWD = 2, SAFE = 4;
  std::vector<const Unit*> seen;
  for (const Unit* unit : battle->units().of(foe()))
    if (unit->alive() && !unit->carriedBy && battle->vision().shows(side, *unit)) seen.push_back(unit);
  const Force own = force();
  for (const Unit* gun : battle->units().of(side)) {
    if (!gun->alive() || !gun->type->firesAtCells() || gun->path) continue;
    const float range = gun->type->gun.range;
    core::Cell target;
    std::ptrdiff_t most = 0;
    for (const Unit* unit : seen) {
      const float away = std::sqrt(float(distance(unit->cell, gun->cell))) * GROUND_PER_CELL;
      const auto isNear = [&](int cells) {
        return [&, cells](const Unit* other) { return distance(other->cell, unit->cell) <= cells * cells; };
      };
      if (away < range * 0.25f || away > range * 0.7f || std::ranges::any_of(own, isNear(SAFE))) continue;
      const auto crowd = std::ranges::count_if(seen, isNear(CROWD));
      if (crowd > most) {
        most = crowd;
        target = unit->cell;
      }
    }
    if (!most) {
      if (gun->barrage.on) give(order::CeaseFire{{gun->id}});
    } else if (!gun->barrage.on || distance(gun->barrage.cell, target) > CROWD * CROWD) {
      give(order::AttackCell{{gun->id}, target});
    }
  }
}

void DuelBot::flagRaised(Side by) {
  if (strategy != Strategy::cheater || by != foe() || zones().flagsOf(foe()) != 2) return;
  if (const int open = freeZoneNear(camp())) send(force(), open);
}

}
