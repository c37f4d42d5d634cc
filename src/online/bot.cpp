/*
 * Steers a side's units with the same kind of orders that the battle takes from elsewhere, marked
 * as coming from a bot. On each step Bot sends off the marches that are due; once a second it also
 * looks at the zones, picks targets by its style and calls new troops. Decisions don't move units
 * directly: send() queues marches, and carryOut() turns them into orders later. `target` and
 * `rescue` carry the plan from one second to the next. Hunt is separate and simpler: it picks
 * targets for the tank and sends idle units against it.
 */
#include "online/bot.h"

#include <algorithm>
#include <cstdlib>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/world.h"

namespace online {

using battle::Side, battle::Unit;
namespace order = battle::order;

namespace {
constexpr double THINK_MS = 1000, STAGGER_MS = 300;
// The bot keeps at most three called groups alive, numbered 10 to 12 for the own side and 20 to 22
// for the enemy. regroup() takes any group from firstSlot() upwards as called, so the starting
// army's groups must have lower numbers.
constexpr int SLOTS = 3, ESCORT = 11, COMPANY = 10;
// Groups of called units. Those of the enemy lie outside the player's, since both sides' planes wait in one
// list.
constexpr int firstSlot(Side side) { return side == Side::own ? 10 : 20; }
constexpr int MIDDLE[] = {1, 4, 5};  // zones that lie equally far from both camps

int distance(core::Cell a, core::Cell b) { return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y); }
}

std::string_view nameOf(Bot::Style style) {
  constexpr std::string_view NAMES[] = {"zerg", "cheater", "diversifier", "defender"};
  return NAMES[std::size_t(style)];
}

Bot::Bot(battle::Battle& battle, ZoneBoard& board, Side side, Style style, std::uint64_t seed)
    : style(style), battle(battle), board(board), side(side), dice(seed) {}

void Bot::step() {
  if (battle.over()) return;
  carryOut();
  if (battle.time() < next) return;
  // Adding to `next`, instead of counting from the current time, keeps the rhythm even if a step
  // comes late. The flag below is set again each second because called units join during the
  // battle.
  next += THINK_MS;
  // Its units choose their targets and get their guns ready by themselves.
  for (Unit* unit : battle.world().units.of(side)) unit->computer = true;
  if (!std::exchange(isOpened, true)) open();
  think();
}

Bot::Units Bot::force() const {
  Units units;
  for (const Unit* unit : std::as_const(battle).units().of(side))
    if (unit->alive() && !unit->ship && !unit->type->ship && unit->type->speed > 0 &&
        (unit->type->vehicle() || unit->type->infantry() || unit->type->artillery()))
      units.push_back(unit);
  return units;
}

// --- orders

core::Cell Bot::somewhereIn(int zone) {
  std::vector<core::Cell> open;
  for (const core::Cell cell : battle.map().level().cellsOf(zone))
    if (battle.map().passable(cell)) open.push_back(cell);
  return open.empty() ? board.zone(zone).centre : dice.pick(open);
}

// Queues marches 300 ms apart. Only units that have to go take a place in the queue: if the first
// of three is already there, the others leave after 300 and 600 ms. A new march replaces the
// unit's queued one, so calling this every second with the same zone doesn't pile up orders.
void Bot::send(const Units& units, int zone) {
  int place = 0;
  for (const Unit* unit : units) {
    const auto goal = unit->way ? unit->way->goal() : std::nullopt;
    if (battle.map().zoneOf(goal.value_or(unit->cell)) == zone) continue;  // there, or on the way
    std::erase_if(marches, [&](const March& march) { return march.unit == unit->id; });
    marches.push_back({battle.time() + STAGGER_MS * ++place, unit->id, zone});
  }
}

void Bot::carryOut() {
  std::vector<March> due;
  std::erase_if(marches, [&](const March& march) {
    if (march.at > battle.time()) return false;
    due.push_back(march);
    return true;
  });
  // Units are queued by id and looked up only now, because they may have died while waiting. Each
  // gets its own random cell, which spreads the troops over the zone.
  for (const March& march : due) {
    const Unit* unit = std::as_const(battle).units().alive(march.unit);
    if (!unit) continue;
    if (unit->deployed) give(order::Deploy{{unit->id}, false});
    give(order::Move{{unit->id}, somewhereIn(march.zone)});
  }
}

// --- what it looks at

int Bot::count(int zone, Side whose) const {
  int number = 0;
  for (const Unit* unit : std::as_const(battle).units().of(whose))
    number += unit->alive() && battle.map().zoneOf(unit->cell) == zone;
  return number;
}

// Of its own zones, or of all others: the first with the fewest units of a side.
int Bot::weakest(Side flag, bool isTheirs, Side whose) const {
  int best = 0, fewest = 0;
  for (const Zone& zone : board.zones()) {
    if ((zone.flag == flag) != isTheirs) continue;
    const int units = count(zone.number, whose);
    if (!best || units < fewest) best = zone.number, fewest = units;
  }
  return best ? best : target;
}

// The nearest zone that nobody has taken yet; 0: there is none.
int Bot::openNear(int to) const {
  int best = 0;
  // Squared distances are enough for comparing. Of two equally near zones, the later one wins.
  const core::Cell from = board.zone(to).centre;
  for (const Zone& zone : board.zones())
    if (board.owner(zone.number) == Side::none &&
        (!best || distance(zone.centre, from) <= distance(board.zone(best).centre, from)))
      best = zone.number;
  return best;
}

// --- what it decides

void Bot::open() {
  const Units army = force();
  switch (style) {
    case Style::diversifier:
      // The last company takes whoever is left: 35 units split into 10, 10 and 15. With 7 units,
      // the first company gets them all and the others stay empty.
      for (std::size_t company = 0; company < std::size(MIDDLE); ++company) {
        const std::size_t from = std::min(army.size(), company * COMPANY);
        const std::size_t to =
            company + 1 == std::size(MIDDLE) ? army.size() : std::min(army.size(), from + COMPANY);
        send(Units(army.begin() + std::ptrdiff_t(from), army.begin() + std::ptrdiff_t(to)), MIDDLE[company]);
      }
      return;
    case Style::zerg:
      return send(army, MIDDLE[dice.whole(0, 2)]);
    case Style::defender: {
      // Picks up to three groups at random and leaves the other units in the camp. Units without a
      // group are never chosen.
      std::vector<int> groups;
      for (const Unit* unit : army)
        if (unit->group && std::find(groups.begin(), groups.end(), unit->group) == groups.end())
          groups.push_back(unit->group);
      while (groups.size() > 3) groups.erase(groups.begin() + dice.whole(0, int(groups.size()) - 1));
      Units chosen;
      for (const Unit* unit : army)
        if (std::find(groups.begin(), groups.end(), unit->group) != groups.end()) chosen.push_back(unit);
      target = openNear(home());
      if (!target || target == home()) target = 1;
      return send(chosen, target);
    }
    case Style::cheater:
      return;
  }
}

void Bot::think() {
  std::vector<int> theirs;
  for (const Zone& zone : board.zones())
    if (board.owner(zone.number) == foe()) theirs.push_back(zone.number);
  const int attack = theirs.empty() ? 0 : dice.pick(theirs);

  // Who has come ashore goes on.
  std::erase_if(crews, [&](battle::UnitId id) {
    const Unit* man = std::as_const(battle).units().alive(id);
    if (man && man->ship) return false;
    // These styles gather at `target`; the others attack a random enemy zone. If the enemy has
    // none, `attack` is 0 and the men stay where they landed.
    const int zone = style == Style::zerg || style == Style::defender ? target : attack;
    if (man && zone) send({man}, zone);
    return true;
  });

  // Nobody stays in his camp while the enemy wins by the clock.
  if (battle.referee().holder() != foe()) {
    rescue = 0;
  } else {
    // The zone is kept until its flag is no longer the enemy's. Choosing anew each second would
    // turn the army around whenever the counts change.
    if (!rescue || board.zone(rescue).flag != foe()) rescue = weakest(foe(), true, foe());
    send(force(), rescue);
  }

  // Both loops run downwards, so the lowest ready zone and the lowest free slot remain. A slot is
  // free again once its whole group is dead.
  int ready = 0;
  for (int zone = 5; zone >= 1; --zone)
    if (board.isReady(zone, side)) ready = zone;
  if (!ready) return;
  int slot = -1;
  for (int i = SLOTS - 1; i >= 0; --i) {
    const auto& units = std::as_const(battle).units().of(side);
    const auto isOf = [&](const Unit* unit) { return unit->alive() && unit->group == firstSlot(side) + i; };
    if (std::none_of(units.begin(), units.end(), isOf)) slot = i;
  }
  // A rescue suspends the style's own plan, but troops are still called.
  if (!rescue) decide(slot >= 0);
  if (slot >= 0) spend(ready, firstSlot(side) + slot, style == Style::diversifier ? attack : target, attack);
}

void Bot::decide(bool hasFreeSlot) {
  const int held = board.held(side);
  if (held >= 4) {
    if (hasFreeSlot) target = weakest(side, true, side);
    return;
  }
  int empty = 0;  // the last zone that nobody defends
  for (const Zone& zone : board.zones())
    if (zone.flag != side && !count(zone.number, foe())) empty = zone.number;
  switch (style) {
    case Style::cheater:
      if (held == 1) target = home();
      if (held < 2) return;
      target = empty ? empty : held == 2 ? weakest(side, false, foe()) : weakest(side, true, side);
      if (empty) send(force(), empty);
      return;
    case Style::zerg:
      target = weakest(side, false, foe());
      return send(force(), target);
    case Style::defender:
      target = weakest(side, false, foe());
      // Allows one regrouping each time the slots fill up. Without this flag, the army would be
      // sent to a new target every second while all slots are taken.
      if (held < 2 || hasFreeSlot) mayRegroup = true;
      if (held < 2) return;
      if (hasFreeSlot)
        target = empty ? empty : weakest(side, true, side);
      else if (std::exchange(mayRegroup, false))
        regroup();
      return;
    case Style::diversifier:
      return;
  }
}

// The called troops take at most 11 vehicles of the starting army along. The two calls of send()
// count their delays separately, so both columns set out together.
void Bot::regroup() {
  Units called, tanks;
  for (const Unit* unit : force())
    if (unit->group >= firstSlot(side))
      called.push_back(unit);
    else if (unit->type->vehicle() && tanks.size() < ESCORT)
      tanks.push_back(unit);
  send(called, target);
  send(tanks, target);
}

void Bot::spend(int zone, int group, int goal, int attack) {
  if (!board.call(zone, side, group)) return;
  Units come;
  std::vector<battle::UnitId> ships;
  for (const Unit* unit : std::as_const(battle).units().of(side)) {
    if (!unit->alive() || unit->group != group) continue;
    // Men aboard can't march yet; think() sends them on once they are ashore.
    if (unit->ship)
      crews.push_back(unit->id);
    else if (unit->type->ship)
      ships.push_back(unit->id);
    else
      come.push_back(unit);
  }
  if (goal) send(come, goal);
  if (!ships.empty()) sail(ships);
  // Neither ships nor marching units have come, so the call is used as air support, provided that
  // the enemy owns a zone to aim at.
  if (come.empty() && ships.empty() && attack) give(order::AirSupport{group, board.zone(attack).centre});
}

// Waters that nobody guards are taken first; later ships put their men ashore.
void Bot::sail(const std::vector<battle::UnitId>& ships) {
  for (const Zone& zone : board.zones())
    if (zone.number != 1 && zone.flag != side && !count(zone.number, foe()) && !count(zone.number, side))
      return give(order::Move{ships, zone.centre});
  const auto& docks = battle.map().level().docks;
  if (!docks.empty()) give(order::Dock{ships, dice.pick(docks)});
}

void Bot::zoneTaken(int, Side by) {
  if (style != Style::cheater || by != foe() || board.held(foe()) != 2) return;
  if (const int open = openNear(home())) send(force(), open);
}

void Hunt::step() {
  constexpr double PAUSE_MS = 4000;
  if (battle.over() || battle.time() < next) return;
  next += THINK_MS;
  battle::Units& units = battle.world().units;
  Unit* tank = nullptr;
  for (Unit* unit : units.of(Side::enemy))
    if (unit->alive()) tank = unit;
  if (!tank) return;
  // It sees little beside its way, but whoever hits it has shown himself.
  if (const Unit* attacker = units.alive(tank->lastBy);
      attacker && !units.alive(tank->target) && tank->near(*attacker, tank->type->reach())) {
    tank->target = attacker->id;
    tank->lookAround = true;
  }
  if (battle.time() < nextOrders) return;
  nextOrders += PAUSE_MS;
  std::vector<battle::UnitId> free, guns;
  for (const Unit* unit : units.of(Side::own)) {
    // Skips units that the computer doesn't lead, that are moving, or that already aim at the
    // tank, so repeated orders don't interrupt them.
    if (!unit->alive() || !unit->computer || unit->way || unit->target == tank->id) continue;
    free.push_back(unit->id);
    if (unit->deployed) guns.push_back(unit->id);
  }
  if (!guns.empty()) battle.give({Side::own, battle::Origin::bot, order::Deploy{guns, false}});
  if (!free.empty()) battle.give({Side::own, battle::Origin::bot, order::AttackUnit{free, tank->id}});
}

}
