/*
 * Tests whether two simulated devices agree about a battle while random players lead both sides. A
 * seed determines the match, the players and the connection, so a reported seed can be run again.
 * RandomBattles draws the match, OnlineMaps turns it into a setup for each device, and field::Pair
 * steps both battles and calls the players. Once per second of battle time, two DifferenceCounters
 * compare the units in both directions. Worker threads share the maps and the RandomBattles only
 * for reading.
 */
#include "people.h"

#include <atomic>
#include <cmath>
#include <cstdio>
#include <map>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/unit.h"
#include "battle/units.h"
#include "battle/zones.h"
#include "core/constants.h"
#include "core/units.h"
#include "online_maps.h"
#include "store/dictionary.h"
#include "tests/battle/pair.h"

namespace {

using namespace battle;

constexpr double LIMIT = 40 * 60000;
constexpr int LONG = 20;  // seconds for which a unit may differ between the two devices

// A random player who gives any order that the game allows, as fast as a person.
class RandomPlayer {
 public:
  explicit RandomPlayer(std::uint64_t seed) : dice(seed) {}

  // Does nothing until the time for the next orders has come, then waits 400 to 3000 ms before the
  // following ones. look() has to run before command() and somewhere(), because they use the lists
  // that it fills with pointers to the units of this battle.
  void operator()(Battle& field) {
    if (field.over() || field.time() < next) return;
    next = field.time() + dice.whole(400, 3000);
    battle = &field;
    look();
    for (const Zone& zone : field.zones().all())
      if (field.zones().isReady(zone.number, Side::own) && dice.percent(40))
        give(order::CallUnits{zone.number, dice.whole(core::FIRST_REINFORCEMENT, core::LAST_REINFORCEMENT)});
    if (const auto wings = field.air().wings(); !wings.empty() && dice.percent(12))
      give(order::AirSupport{wings[std::size_t(dice.whole(0, int(wings.size()) - 1))].group, somewhere()});
    if (!squads.empty()) command(squads[std::size_t(dice.whole(0, int(squads.size()) - 1))]);
  }

 private:
  using Squad = std::vector<const Unit*>;

  // Collects the units afresh at each turn, so that no pointer is kept from an earlier one. Own
  // units count only if this device controls them. A squad is made when its first unit is found
  // and is therefore never empty, which command() relies on.
  void look() {
    std::map<int, Squad> groups;
    foes.clear(), ships.clear(), guns.clear(), squads.clear();
    for (const Unit& unit : battle->units()) {
      if (unit.side == Side::enemy) foes.push_back(&unit);
      if (unit.side != Side::own || unit.controller != Controller::local) continue;
      groups[unit.group].push_back(&unit);
      if (unit.type->ship) ships.push_back(&unit);
      if (unit.type->towable) guns.push_back(&unit);
    }
    for (auto& [group, squad] : groups) squads.push_back(std::move(squad));
  }

  void command(const Squad& squad) {
    // The first unit stands for the whole squad: its type decides which orders are possible.
    const UnitType& type = *squad.front()->type;
    std::vector<UnitId> units;
    for (const Unit* unit : squad) units.push_back(unit->id);
    // Breaks the build when the number of orders changes, so that a new one isn't forgotten in
    // this list.
    static_assert(std::variant_size_v<Order::What> == 23, "the new order is missing here");
    std::vector<Order::What> ideas;
    // Puts an idea into the list `often` times, which makes it more likely in the draw at the end.
    // If a squad has only Move, Stop, SpreadOut and AttackUnit, the list has 4 + 1 + 1 + 4 = 10
    // entries, and it moves in 4 of 10 cases.
    const auto may = [&](Order::What what, int often = 1) {
      ideas.insert(ideas.end(), std::size_t(often), what);
    };
    may(order::Move{units, somewhere()}, 4);
    may(order::Stop{units});
    may(order::SpreadOut{units, dice.whole(1, 3)});
    if (!foes.empty()) may(order::AttackUnit{units, dice.pick(foes)->id}, 4);
    const auto& houses = battle->map().buildings();
    // Stays empty if there are no buildings or all are destroyed; the orders for buildings are
    // then left out.
    const BuildingId house = houses.empty() ? BuildingId{} : nearest(*squad.front());
    if (house) may(order::AttackBuilding{units, house});
    if (type.infantry()) {
      if (house) may(order::EnterBuilding{units, house}, 2);
      may(order::LeaveBuilding{units});
      may(order::SetLying{units, dice.percent(60)});
      if (const auto& trenches = battle->map().trenches(); !trenches.empty())
        may(order::EnterTrench{units, trenches[std::size_t(dice.whole(0, int(trenches.size()) - 1))].id});
    }
    if (!type.ship && !ships.empty()) may(order::Board{units, dice.pick(ships)->id}, 3);
    if (const auto& docks = battle->setup().level->docks; type.transportShip && !docks.empty())
      may(order::Dock{units, dice.pick(docks)}, 5);
    if (!type.carries.empty()) may(order::Disembark{units}, 3);
    if (type.firesAtCells()) may(order::AttackCell{units, somewhere()}, 10), may(order::CeaseFire{units});
    if (type.digsIn) may(order::Dig{units, dice.percent(60)});
    if (type.deployable()) may(order::SetDeployed{units, dice.percent(50)}, 3);
    if (type.minelayer) may(order::LayMine{units}, 5);
    if (type.canTow) may(order::Unhook{units}, 2);
    // Unlike the other orders, Hook takes a single unit, so each unit of the squad adds an idea
    // with a gun of its own.
    if (type.canTow && !guns.empty())
      for (const UnitId unit : units) may(order::Hook{unit, dice.pick(guns)->id});
    give(dice.pick(ideas));
  }

  core::Cell somewhere() {
    // With enemies, 3 of 10 cells are an enemy's, 2 are anywhere and 5 are within 2 cells of a
    // zone's centre in each direction. Without enemies, the first 3 fall through to the next test,
    // so half are anywhere.
    const int luck = dice.whole(1, 10);
    if (luck <= 3 && !foes.empty()) return dice.pick(foes)->cell;
    if (luck <= 5) return {dice.whole(1, 60), dice.whole(1, 60)};
    // Declared first, because C++ may evaluate the sides of `+` in any order.
    const core::Cell aside{dice.whole(-2, 2), dice.whole(-2, 2)};
    return battle->zones().zone(dice.whole(1, 5)).centre + aside;
  }

  BuildingId nearest(const Unit& unit) const {
    BuildingId best;
    float least = 0;
    for (const Building& house : battle->map().buildings()) {
      const float away = screenDistance(core::centre(house.level->cell), unit.at);
      // While `best` is empty, the first building that stands is taken whatever its distance, so
      // the 0 in `least` never wins a comparison.
      if (!house.isDestroyed && (!best || away < least)) best = house.id, least = away;
    }
    return best;
  }

  void give(Order::What what) { battle->give({.what = std::move(what)}); }

  Random dice;
  Battle* battle = nullptr;
  double next = 2000;
  std::vector<Squad> squads;
  Squad foes, ships, guns;
};

// Counts for how many seconds in a row a unit is dead, elsewhere, or has other hit points on the other device.
class DifferenceCounter {
 public:
  // Checks the units on the device of `his` against their twins on the other one. Units led by the
  // peer are skipped; the second counter covers them with the battles exchanged. Must be called
  // once per second, since each call counts as one.
  void look(const Battle& his, const Battle& there) {
    if (his.referee().isStopped() || there.referee().isStopped()) return;
    for (const Unit& unit : his.units()) {
      if (unit.controller == Controller::peer) continue;
      const Unit* same = there.units().byNumber(unit.number);
      // Positions may differ by 200 on the screen, and hit points by a fifth of full health: by up
      // to 100 for a unit with 500.
      const bool isAlike = same && same->alive() && screenDistance(unit.at, same->at) <= 200 &&
                           std::abs(unit.hp - same->hp) <= 0.2f * unit.type->hp;
      int& seconds = since[unit.number];
      seconds = isAlike ? 0 : seconds + 1;
      // Compares with `==`, so a unit that differs for 45 seconds on end is noted once, at the
      // 20th.
      if (seconds == LONG) found += " " + std::to_string(unit.type->id);
    }
  }
  std::string found;  // kinds of the units that differed for too long

 private:
  std::map<int, int> since;
};

// Random armies, generals and battles.
class RandomBattles {
 public:
  // Sorts the usable kinds into lists: `kinds` has all of them, also the planes and the carriers.
  // Ships aren't drawn for armies. Keeps a reference to `maps`, which must live longer than this
  // object.
  RandomBattles(const store::Dictionary& dictionary, const OnlineMaps& maps) : maps(maps) {
    for (const store::dict::Unit& row : dictionary.units) {
      const UnitType* type = maps.catalogue->unit(row.id);
      if (!type || type->family == Family::none || type->family > Family::aircraft || type->ship ||
          type->id == core::unit::ZEVO)
        continue;
      kinds.push_back(row.id);
      if (type->family == Family::aircraft)
        planes.push_back(row.id);
      else if (!type->carries.empty())
        carriers.push_back(row.id);
    }
  }

  Match match(std::uint64_t seed) const {
    Random dice(seed);
    Match match{.map = std::size_t(dice.whole(0, OnlineMaps::MAPS - 1)), .seed = seed};
    for (auto& army : match.armies) {
      // Draws again until the first group isn't a plane. Up to 6 groups follow, so an army has 1
      // to 7.
      do army = {dice.pick(kinds)};
      while (maps.catalogue->unit(army[0])->family == Family::aircraft);  // needs a unit on the ground
      for (int more = dice.whole(0, 6); more; --more) {
        const int luck = dice.whole(1, 100);
        // 15 % of the draws take a carrier, the next 20 % a plane, and the other 65 % any kind,
        // which may again be one of these.
        army.push_back(dice.pick(luck <= 15 ? carriers : luck <= 35 ? planes : kinds));
      }
    }
    for (General& general : match.generals) {
      for (const int gadget : {GADGET_HALF_DAMAGE, GADGET_TOUGH_INFANTRY, GADGET_FAR_ARTILLERY})
        if (dice.percent(25)) general.gadgets.push_back(gadget);
      for (float& points : general.skillPoints)
        if (dice.percent(30)) points = float(dice.whole(0, 20));
    }
    if (seed % 2 == 0) match.hunt = TankHunt{.hp = dice.whole(5, 300) * 10000};
    return match;
  }

 private:
  const OnlineMaps& maps;
  std::vector<int> kinds, planes, carriers;
};

}

bool compareRandomBattles(const store::Dictionary& dictionary, int battles) {
  const OnlineMaps maps(dictionary);
  const RandomBattles random(dictionary, maps);
  // Index 0 of `doubtful` counts bad connections, index 1 good ones.
  std::atomic<int> next = 1, different = 0, doubtful[2] = {0, 0};
  std::vector<std::jthread> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency() / 2); ++i)
    workers.emplace_back([&] {
      for (int seed; (seed = next++) <= battles;) {
        const Match match = random.match(std::uint64_t(seed));
        // Even seeds are hunts, so four seeds in a row give each mix once: 1 is zones and 2 a
        // hunt, with good and bad connection; 3 is zones with a bad one, 4 a hunt with a good one.
        const bool isGood = seed % 4 < 2;
        const field::Line line =
            isGood ? field::Line{60} : field::Line{double(seed * 37 % 480), 5, seed % 3 == 0};
        // The inverted seed gives the second player other dice than the first.
        field::Pair pair(match.seed, line, [&](bool isHost) { return maps.setup(match, isHost); },
                         {RandomPlayer(match.seed), RandomPlayer(~match.seed)});
        DifferenceCounter host, guest;
        for (double second = 0; !pair.over() && pair.time() < LIMIT; pair.step())
          if (pair.time() >= second) {
            second += 1000;
            host.look(pair.host(), pair.guest());
            guest.look(pair.guest(), pair.host());
          }
        const std::string end = pair.over() ? pair.difference() : "no end", units = host.found + guest.found;
        different += !end.empty();
        doubtful[isGood] += !units.empty();
        if (!end.empty() || (isGood && !units.empty()))
          std::printf("seed %d, %s: %s%s%s\n", seed, match.hunt ? "hunt" : "zones", end.c_str(),
                      units.empty() ? "" : "not the same for both: units of the kinds", units.c_str());
      }
    });
  workers.clear();
  std::printf(
      "%d of %d battles ended differently on the two devices\n"
      "in %d over good connections and %d over bad ones, a unit was dead, weaker or elsewhere on one device for %d s\n",
      different.load(), battles, doubtful[1].load(), doubtful[0].load(), LONG);
  // Integer division: 250 battles allow 2 doubtful ones over good connections, and fewer than 100
  // allow none. Those over bad connections are only printed.
  return !different && doubtful[1] <= battles / 100;
}
