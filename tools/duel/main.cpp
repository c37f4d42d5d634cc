/*
 * Turns the command line into one of several balance measurements and prints the result. The
 * comparisons of units share a Field, which holds an empty level and the catalogue, fills a
 * BattleSetup with as many units as a fixed budget buys, and lets two bots fight. Single fights
 * are averaged over a few seeds, and the averages become the rows of a table. Where threads share
 * the work, each takes its next index from an atomic counter, and all must be joined before the
 * results are read. The options for zones, people, newcomers and countries only pass their numbers
 * on.
 */
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <thread>
#include <vector>

#include "battle/battle.h"
#include "battle/bots/mission_bot.h"
#include "battle/missions.h"
#include "battle/referee.h"
#include "battle/setup.h"
#include "core/constants.h"
#include "countries.h"
#include "people.h"
#include "store/dictionary.h"
#include "tests/battle/pair.h"
#include "zones.h"

// Simulates battles to measure whether units and countries are balanced, and whether two devices see the same
// end of a battle.
namespace {

constexpr const char* USAGE =
    "duel UNIT UNIT      lets two units fight that cost the same in total, by their ids in the table units\n"
    "duel --side 1|2|3   lets every unit of a country fight the same mixed enemy: vehicles, infantry, guns\n"
    "duel --planes       measures how much of a company an air raid of five planes destroys, by price\n"
    "duel --pairs N      simulates N battles of two devices over bad connections: do both see the same end?\n"
    "duel --people N     the same with random players who use all orders, units and maps\n"
    "duel --zones N      lets each ready-made army fight N online battles against the bot: who wins?\n"
    "duel --newcomers N [SEED]  lets N people who see the game for the first time fight three online battles\n"
    "duel --countries N  lets equal players of each two countries fight N battles, at three levels\n"
    "Prices count steel and soldiers alike. A result of +1 means that the first unit destroys the other without a\n"
    "loss; -1 means the opposite.\n";

// Milliseconds of battle time: a fight between two units' armies is cut off after four minutes.
constexpr double LIMIT = 4 * 60000;
constexpr int SIZE = 60, BUDGET = 60, MOST = 35, PLANES = 7;

// Writes a level as text for readLevel(): eight tile layers of 60 x 60 cells that all hold the
// same 3600 zeros, so the ground is equal for both sides.
std::string openField() {
  std::string cells;
  for (int i = 0; i < SIZE * SIZE; ++i) cells += "0,";
  std::string text =
      "return { properties = { }, tilesets = { { firstgid = 1, tiles = { { id = 0 } } } }, layers = {";
  for (const char* name : {"NoWay", "spawn_zone", "ballistics_layer", "NoTanks", "height_layer",
                           "event_layer", "trench_layer", "sea_way"})
    text += std::string("{ name = \"") + name + "\", type = \"tilelayer\", width = " + std::to_string(SIZE) +
            ", height = " + std::to_string(SIZE) + ", data = {" + cells + "} },";
  return text + "} }";
}

struct Field {
  const store::Dictionary& dictionary;
  std::shared_ptr<const battle::Catalogue> catalogue = battle::catalogueOf(dictionary);
  // Members are initialised in the order of their declaration, so `catalogue` has to stay above
  // `level`, whose initialiser uses it.
  std::shared_ptr<const battle::LevelMap> level = [this] {
    auto file = battle::readLevel(openField(), "field");
    return battle::buildLevelMap(std::make_shared<battle::LevelFile>(std::move(file.value)), catalogue).value;
  }();

  // The budget divided by the price, rounded, but at least 1 and at most 35 units. A price of 7
  // gives 60 / 7 = 8.57, so 9 units; a price of 100 still gives one unit, and a price of 1 gives
  // 35 instead of 60.
  int count(int unit) const {
    return std::clamp(int(std::lround(double(BUDGET) / dictionary.units[unit].build_price)), 1, MOST);
  }

  // Sets the units up as a square block with a free cell between neighbours. Nine units have
  // `wide` 3, so unit 4 stands 2 cells right of and 2 below the corner. The largest block, 35
  // units, is 6 wide and reaches from x 18 to 28 on the own side, so it can't touch the enemy's,
  // which starts at 38.
  void place(battle::BattleSetup& setup, int unit, battle::Side side) const {
    const int units = count(unit), wide = int(std::ceil(std::sqrt(units)));
    for (int i = 0; i < units; ++i) {
      battle::PlacedUnit placed;
      placed.kind = unit;
      placed.group = 1 + i % core::ARMY_GROUPS;
      const core::Cell step{i % wide * 2, i / wide * 2};
      placed.cell = core::Cell{side == battle::Side::own ? 18 : 38, 26} + step;
      placed.side = side;
      setup.army.push_back(placed);
    }
  }

  // The part of the army of `side` that is left, from 0 to 1.
  double left(const battle::Battle& battle, battle::Side side, int unit) const {
    // Adds up the hit points as fractions of full health, so a damaged unit counts in part. The
    // divisor is the number placed at the start, which makes a unit that is gone count as 0.
    double hp = 0;
    for (const battle::Unit& one : battle.units())
      if (one.side == side) hp += one.hp / one.type->hp;
    return hp / count(unit);
  }

  // The result is seen from the own side: the part of its army that is left minus the part of the
  // enemy's. 0.5 against 0 gives 0.5, and two equal remains give 0, also when time ran out before
  // the end.
  double fight(int own, int enemy, std::uint64_t seed) const {
    battle::BattleSetup setup;
    setup.catalogue = catalogue;
    setup.level = level;
    setup.mission.primary.kind = core::GoalKind::destroyAll;
    setup.seed = seed;
    place(setup, own, battle::Side::own);
    place(setup, enemy, battle::Side::enemy);
    battle::Battle battle(std::move(setup));
    battle::MissionBot ours(battle::Side::own, battle::Controller::local, 0);
    battle::MissionBot theirs(battle::Side::enemy, battle::Controller::bot, 0);
    while (!battle.over() && battle.time() < LIMIT) {
      ours.step(battle);
      theirs.step(battle);
      battle.step();
    }
    return left(battle, battle::Side::own, own) - left(battle, battle::Side::enemy, enemy);
  }

  // The average of four battles. The sides are exchanged in half of them, so that the place doesn't count.
  double compare(int a, int b) const {
    double sum = 0;
    // The second fight is subtracted because there `a` is the enemy, and fight() reports for the
    // own side. If `a` gets 0.4 as own side and `b` gets -0.2 in the exchanged fight, `a` earns
    // 0.4 + 0.2 for this seed.
    for (const std::uint64_t seed : {1, 2}) sum += fight(a, b, seed) - fight(b, a, seed);
    return sum / 4;
  }
};

// The price of the units that five planes destroy in a raid, on average. The price of lost planes isn't
// subtracted.
double priceOfRaid(const Field& field, int plane, int enemy) {
  double destroyed = 0;
  for (const std::uint64_t seed : {1, 2, 3, 4}) {
    battle::BattleSetup setup;
    setup.catalogue = field.catalogue;
    setup.level = field.level;
    setup.mission.primary.kind = core::GoalKind::destroyAll;
    setup.seed = seed;
    field.place(setup, enemy, battle::Side::enemy);
    battle::PlacedUnit spotter{.kind = 9, .cell = {5, 5}};
    setup.army.push_back(spotter);
    // The planes get no cell. They share the group PLANES, by which the order below calls them.
    for (int i = 0; i < 5; ++i) setup.army.push_back({.kind = plane, .group = PLANES});
    battle::Battle battle(std::move(setup));
    // The target lies inside the enemy's block, which starts at {38, 26}. With 17 to 25 units, the
    // block is 5 wide and {42, 30} is exactly its middle.
    battle.give({.what = battle::order::AirSupport{PLANES, {42, 30}}});
    while (!battle.over() && battle.time() < 60000) battle.step();
    // A share of hit points, so damage to surviving units counts too.
    destroyed += 1 - field.left(battle, battle::Side::enemy, enemy);
  }
  // The average share times the price of the whole company. If a quarter is destroyed of 9 units
  // that cost 7 each, the result is 0.25 * 9 * 7 = 15.75.
  return destroyed / 4 * field.count(enemy) * field.dictionary.units[enemy].build_price;
}

// Battles over connections with delays up to 300 ms. Most of them lose a tenth of the messages, and half are
// interrupted for up to 12 seconds. Returns whether both devices always saw the same end.
bool comparePairs(int pairs) {
  std::atomic<int> next = 1, different = 0;
  std::vector<std::jthread> workers;
  // hardware_concurrency() may return 0 if the number of cores is unknown, hence at least one
  // worker.
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency() / 4); ++i)
    workers.emplace_back([&] {
      // Fetching and raising `next` is one atomic step, so no two workers get the same seed. The
      // seeds run from 1 to `pairs`.
      for (int seed; (seed = next++) <= pairs;) {
        // The seed alone decides the connection, so a printed seed is enough to repeat a battle.
        // Seed 10 gives 370 % 301 = 69 ms of delay, lost messages and interruptions; seeds
        // divisible by 4 lose no messages.
        const field::Line line{double(seed * 37 % 301), seed % 4 ? 10 : 0, seed % 2 == 0};
        field::Pair pair(std::uint64_t(seed), line, {1, 1, 1, 9, 9, 9, 2, 10, 33, 13, 1, 9, 86, 47});
        while (!pair.over() && pair.time() < 40 * 60000) pair.step();
        // A battle that isn't over after 40 minutes counts as a difference as well.
        const std::string difference = pair.over() ? pair.difference() : "no end";
        if (difference.empty()) continue;
        ++different;
        std::printf("seed %d: %s\n", seed, difference.c_str());
      }
    });
  // Destroying a jthread joins it, so the counter below is final.
  workers.clear();
  std::printf("%d of %d battles ended differently on the two devices\n", different.load(), pairs);
  return !different;
}

struct EnemyClass {
  const char* name;
  std::vector<int> units;
};

void compareUnits(const store::Dictionary& dictionary, int side) {
  const Field field{dictionary};
  const std::vector<EnemyClass> foes = {{"light", {18, 12, 98}},      {"medium", {19, 5, 113}},
                                        {"heavy", {22, 2, 94}},       {"infantry", {51, 31, 165}},
                                        {"anti-tank", {59, 28, 169}}, {"guns", {39, 10, 148}}};
  std::vector<int> units;
  // Keeps the armed units of the country: they need a gun or a machine gun, and a type from 11 to
  // 39.
  for (const store::dict::Unit& unit : dictionary.units)
    if (unit.country == side && unit.type > 10 && unit.type < 40 && (unit.gun_type || unit.machine_gun_type))
      units.push_back(unit.id);
  // The table has its full size before the threads start. Each worker writes only to the row whose
  // index it took, so no lock is needed.
  std::vector<std::vector<double>> results(units.size(), std::vector<double>(foes.size()));
  std::atomic<std::size_t> next = 0;
  std::vector<std::jthread> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency() / 2); ++i)
    workers.emplace_back([&] {
      for (std::size_t at; (at = next++) < units.size();)
        for (std::size_t foe = 0; foe < foes.size(); ++foe) {
          int fought = 0;
          for (const int enemy : foes[foe].units)
            if (dictionary.units[enemy].country != side) {
              // Enemies from the unit's own country are left out, so the sum is divided by the
              // fights that took place, not by the size of the class.
              results[at][foe] += field.compare(units[at], enemy);
              ++fought;
            }
          results[at][foe] /= fought;
        }
    });
  workers.clear();

  std::printf("%-24s %5s", "", "price");
  for (const EnemyClass& foe : foes) std::printf(" %9s", foe.name);
  std::printf(" %9s\n", "best");
  for (std::size_t at = 0; at < units.size(); ++at) {
    const store::dict::Unit& unit = dictionary.units[units[at]];
    std::printf("%3d %-20s %5d", unit.id, unit.name.text.c_str(), unit.build_price);
    for (const double result : results[at]) std::printf(" %9.2f", result);
    std::printf(" %9.2f\n", *std::max_element(results[at].begin(), results[at].end()));
  }
}

void comparePlanes(const store::Dictionary& dictionary) {
  const Field field{dictionary};
  const std::vector<int> targets = {51, 18, 20, 22, 39};
  std::printf("%-24s %5s", "", "price");
  for (const int target : targets) std::printf(" %12s", dictionary.units[target].name.text.c_str());
  std::printf("\n");
  for (const store::dict::Unit& unit : dictionary.units)
    if (unit.family() == core::Family::aircraft && unit.fire_damage > 0) {
      // The price of all five planes, to be compared with the prices destroyed in the same row.
      std::printf("%3d %-20s %5d", unit.id, unit.name.text.c_str(), 5 * unit.build_price);
      for (const int target : targets) std::printf(" %12.1f", priceOfRaid(field, unit.id, target));
      std::printf("\n");
    }
}

}

int main(int count, char** words) {
  try {
    // Runs before the dictionary is opened, because comparePairs() doesn't take one. The functions
    // return true for success, but an exit code of 0 means success, hence the negation here and
    // below.
    if (count == 3 && std::string_view(words[1]) == "--pairs") return !comparePairs(std::atoi(words[2]));
    const store::Dictionary dictionary("data/main.db", core::edition(3), "en");
    if (count == 3 && std::string_view(words[1]) == "--zones")
      return !fightForZones(dictionary, std::atoi(words[2]));
    if (count >= 3 && std::string_view(words[1]) == "--newcomers") {
      fightAsNewcomers(dictionary, std::atoi(words[2]), count > 3 ? std::atoi(words[3]) : 1);
      return 0;
    }
    if (count == 3 && std::string_view(words[1]) == "--people")
      return !compareRandomBattles(dictionary, std::atoi(words[2]));
    if (count == 3 && std::string_view(words[1]) == "--countries")
      return !compareCountries(dictionary, std::atoi(words[2]));
    if (count == 3 && std::string_view(words[1]) == "--side") {
      compareUnits(dictionary, std::atoi(words[2]));
      return 0;
    }
    if (count == 2 && std::string_view(words[1]) == "--planes") {
      comparePlanes(dictionary);
      return 0;
    }
    // atoi() gives 0 for words that aren't numbers, so an unknown option ends at the usage text
    // unless both ids are found.
    const int a = count == 3 ? std::atoi(words[1]) : 0, b = count == 3 ? std::atoi(words[2]) : 0;
    if (dictionary.units.find(a) && dictionary.units.find(b)) {
      const Field field{dictionary};
      std::printf("%d x %s against %d x %s: %.2f\n", field.count(a), dictionary.units[a].name.text.c_str(),
                  field.count(b), dictionary.units[b].name.text.c_str(), field.compare(a, b));
      return 0;
    }
  } catch (const std::exception& problem) {
    std::fprintf(stderr, "duel: %s\n", problem.what());
    return 1;
  }
  std::fputs(USAGE, stderr);
  return 2;
}
