/*
 * Measures how often given armies win online battles against the bot. BotBattles prepares each
 * battle: it places the player's army, asks the server's code for an opposing one, and lets either
 * a simple program or a simulated newcomer play against a DuelBot. Many threads run such battles
 * at once and add the results to shared counters of type Share. fightForZones() checks the
 * victories of each army against its range; fightAsNewcomers() gives each person several battles
 * in a row, because the lead so far influences the next opponent.
 */
#include "zones.h"

#include <atomic>
#include <cmath>
#include <cstdio>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "battle/battle.h"
#include "battle/bots/duel_bot.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/zones.h"
#include "core/constants.h"
#include "online_maps.h"
#include "server/bots.h"
#include "server/database.h"
#include "store/dictionary.h"
#include "tools/person/person.h"

namespace {

using battle::Side, battle::Unit;

// Both in milliseconds of battle time: the longest battle, and how long Beginner keeps to one
// zone.
constexpr double LIMIT = 20 * 60000, PATIENCE = 20000;
constexpr double LOOK = 20;  // seconds that a person looks round before the first order

struct Army {
  std::string name;
  int party;
  std::vector<int> kinds;  // of each group
  int headquarters = 1;
  int least = 40, most = 60;  // victories in a hundred battles
  double slowness = 0;        // above 0: a newcomer leads the army, and needs this many times the usual time
};

// The lent squads come first and the player's own after them. Groups are numbered by position, so
// this order decides the group numbers.
std::vector<int> lentSquads(int level, const std::vector<int>& own = {}) {
  std::vector<int> squads(core::FREE_GROUPS.begin(), core::FREE_GROUPS.begin() + core::freeGroups(level));
  squads.insert(squads.end(), own.begin(), own.end());
  return squads;
}

std::vector<Army> allArmies() {
  std::vector<Army> armies = {
      {"base 1", 1, core::baseArmy(1).units},
      {"lent squads", 1, lentSquads(1)},
      // At level 10, the lent squads should win less often than a good army of the player's own.
      {"lent squads, level 10", 1, lentSquads(10), 10, 25, 40},
      {"base 10", 1, core::baseArmy(10).units, 10, 50, 60},
      {"a good army, level 10", 1, lentSquads(10, {4, 6, 2, 77, 8}), 10, 60, 75},
      {"beginner's", 1, {core::BEGINNERS_ARMY_UNITS.begin(), core::BEGINNERS_ARMY_UNITS.end()}},
      {"beginner's, newcomer",
       1,
       {core::BEGINNERS_ARMY_UNITS.begin(), core::BEGINNERS_ARMY_UNITS.end()},
       1,
       50,
       75,
       1},
      {"German", 2, {core::GERMAN_ARMY_UNITS.begin(), core::GERMAN_ARMY_UNITS.end()}},
      // Strong armies within the weight limits of online battles (core::ONLINE_WEIGHTS).
      {"everything, Soviet", 1, {124, 124, 77, 33, 29, 24, 28}, 10, 55, 80},
      {"everything, German", 2, {122, 122, 127, 72, 46, 48, 59}, 10, 55, 80},
      {"everything, American", 3, {107, 107, 153, 157, 166, 168, 169}, 10, 55, 80},
      {"KV-5s and 85 mm guns", 1, lentSquads(10, {124, 124, 26, 26, 26}), 10, 55, 80}};
  // Adds 13 armies to the 12 above, each with the default level and range. Every edition needs its
  // own dictionary, since the armies are read from its missions.
  for (const auto& [party, missions] : {std::pair{1, std::vector{6, 10, 13, 19, 30, 44}},
                                        {2, std::vector{6, 10, 13, 19}},
                                        {3, std::vector{6, 10, 13}}}) {
    const store::Dictionary dictionary("data/main.db", core::edition(party), "en");
    for (const int mission : missions)
      armies.push_back({"edition " + std::to_string(party) + ", mission " + std::to_string(mission), party,
                        dictionary.missions[mission].army});
  }
  return armies;
}

// Plays without tactics: once a second it calls the reinforcements that are ready, and sends the
// whole army to the nearest zone that isn't its own. It keeps that goal until the zone is taken,
// 20 seconds have passed or reinforcements were called.
class Beginner {
 public:
  void step(battle::Battle& battle) {
    if (battle.time() < next) return;
    next += 1000;
    const auto& zones = battle.zones();
    std::map<int, std::vector<battle::UnitId>> groups;
    core::MapPoint middle;
    int count = 0;
    for (const Unit* unit : battle.units().of(Side::own))
      if (unit->alive()) {
        groups[unit->group].push_back(unit->id);
        middle.x += unit->at.x, middle.y += unit->at.y;
        ++count;
      }
    for (int group = core::FIRST_REINFORCEMENT; group < core::LAST_REINFORCEMENT; ++group)
      for (int zone = 1; zone <= 5 && !groups.contains(group); ++zone)
        if (zones.isReady(zone, Side::own)) {
          battle.give({.what = battle::order::CallUnits{zone, group}});
          // The empty entry marks the group as called, so the inner loop ends and the next zone
          // goes to another group. Setting `goal` to 0 makes the army choose again below.
          groups[group], goal = 0;
        }
    const bool isBusy = goal && zones.zone(goal).owner != Side::own && battle.time() < since + PATIENCE;
    // Without living units there is no middle, and the division by `count` below would fail.
    if (isBusy || !count) return;
    goal = 0;
    double least = 0;
    for (const battle::Zone& zone : zones.all()) {
      const double away = std::hypot(zone.centrePoint.x - middle.x / float(count),
                                     zone.centrePoint.y - middle.y / float(count));
      if (zone.owner != Side::own && (!goal || away < least)) goal = zone.number, least = away;
    }
    since = battle.time();
    // No goal is found when all zones are its own; it then looks again a second later.
    if (!goal) return;
    for (const auto& [group, units] : groups)
      if (!units.empty()) battle.give({.what = battle::order::Move{units, zones.zone(goal).centre}});
  }

 private:
  int goal = 0;
  double next = 1000, since = 0;
};

// Online battles against the bot, as server and game prepare them.
class BotBattles {
 public:
  explicit BotBattles(const store::Dictionary& dictionary) : maps(dictionary) {}

  struct Result {
    bool isWon = false;
    std::size_t map = 0;
  };
  // `lead`: the player's earlier victories minus the defeats.
  Result fight(const Army& army, std::uint64_t luck, int seed, int lead = 0) {
    // Everything random in the battle is drawn from `luck` in a fixed order. An additional draw
    // between the others would change the later ones, and so the results for the same seeds.
    engine::Random dice(luck);
    api::Army own;
    for (std::size_t group = 0; group < army.kinds.size(); ++group)
      for (int i = 0; i < core::GROUP_SIZE; ++i) {
        const int x = dice.whole(1, api::ARMY_FIELD), y = dice.whole(1, api::ARMY_FIELD);
        own.push_back({int(group) + 1, army.kinds[group], true, x, y});
      }
    // Never the player's own country: for party 1, even seeds give 2 and odd ones 3; for party 3,
    // they give 1 and 2.
    const int foe = (army.party + seed % 2) % 3 + 1;
    api::Army his;
    {
      // The threads share one database, so only one at a time may ask it for an army.
      const std::lock_guard guard(lock);
      his = server::armyAgainst(db, own, army.headquarters, foe, dice, lead);
    }
    Result result{.map = std::size_t(dice.whole(0, OnlineMaps::LAND_MAPS - 1))};
    battle::BattleSetup setup = maps.setup(result.map);
    setup.seed = dice.next() >> 12;
    battle::OnlineArmies armies;
    for (const auto& [units, placed] : {std::pair{&own, &armies.own}, {&his, &armies.others}})
      for (const api::ArmyEntry& entry : *units)
        placed->push_back({.kind = entry.unit, .group = entry.group, .cell = {entry.x, entry.y}});
    placeArmies(setup, armies, {});
    battle::Battle battle(std::move(setup));
    const bool isNew = army.slowness > 0;
    // The lowest bit of the seed already chose the country. Dividing by 2 lets seeds 0 and 1 meet
    // the same strategy with different countries, before 2 and 3 go on to the next.
    battle::DuelBot bot(Side::enemy, battle::DuelBot::Strategy(seed / 2 % battle::DuelBot::STRATEGIES),
                        dice.next(), isNew ? battle::DuelBot::SLOW : battle::DuelBot::QUICK,
                        army.headquarters >= core::EXPERIENCED_LEVEL);
    Beginner program;
    // Made for every battle but only stepped for a newcomer. A slowness of 1.5 makes the person
    // look round for 20 * 1.5 = 30 seconds.
    Person person(battle, {}, {.lookSeconds = LOOK * army.slowness, .slowness = army.slowness}, dice.next());
    while (!battle.over() && battle.time() < LIMIT) {
      if (isNew)
        person.step(battle);
      else
        program.step(battle);
      bot.step(battle);
      battle.step();
    }
    result.isWon = battle.referee().outcome().won;
    return result;
  }

 private:
  const OnlineMaps maps;
  // The clock gives the same time at each call, so nothing derived from it changes between runs.
  server::ServerDatabase db{"", [] { return std::int64_t(1'800'000'000); }, "data/main.db"};
  std::mutex lock;
};

// Calls `job` for each number below `count`, on half of the processor's cores.
void inParallel(int count, const auto& job) {
  // Returns only when all jobs are done, because the jthreads are joined when `workers` is
  // destroyed. `next` must be declared before `workers`, so that it outlives the threads. Jobs run
  // at the same time and have to protect what they share.
  std::atomic<int> next = 0;
  std::vector<std::jthread> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency() / 2); ++i)
    workers.emplace_back([&] {
      for (int at; (at = next++) < count;) job(at);
    });
}

// Atomic counters let several threads add results without a lock. percent() rounds down, so 2 of 3
// gives 66, and it returns 0 if nothing was fought.
struct Share {
  std::atomic<int> won = 0, fought = 0;
  void add(bool isWon) { won += isWon, ++fought; }
  int percent() const { return 100 * won / std::max(1, fought.load()); }
};

}

bool fightForZones(const store::Dictionary& dictionary, int battles) {
  BotBattles online(dictionary);
  const std::vector<Army> armies = allArmies();
  std::vector<Share> shares(armies.size());
  // Goes through all armies before the next seed. With 25 armies, job 30 is army 5 with seed 1 and
  // the luck 1 * 1000 + 5 = 1005. The luck stays unique while there are fewer than 1000 armies.
  inParallel(battles * int(armies.size()), [&](int at) {
    const std::size_t number = std::size_t(at) % armies.size();
    const int seed = at / int(armies.size());
    shares[number].add(online.fight(armies[number], std::uint64_t(seed) * 1000 + number, seed).isWon);
  });

  bool isFair = true;
  for (std::size_t at = 0; at < armies.size(); ++at) {
    const int share = shares[at].percent();
    // Both limits belong to the range, and one army outside its range makes the whole result
    // false.
    const bool ok = share >= armies[at].least && share <= armies[at].most;
    isFair = isFair && ok;
    std::printf("%-24s wins %3d of 100 %s\n", armies[at].name.c_str(), share, ok ? "" : " short");
  }
  return isFair;
}

void fightAsNewcomers(const store::Dictionary& dictionary, int people, int first) {
  constexpr std::size_t BATTLES = 3, EDITIONS = 3;
  BotBattles online(dictionary);
  std::printf("victories in 100 battles:%10s first to third%9s on each map%5s by edition  all\n", "", "", "");
  for (const bool isLent : {false, true})
    for (const double slowness : {1., 1.5, 2., 3.}) {
      std::array<Share, BATTLES> byOrder;
      std::array<Share, OnlineMaps::LAND_MAPS> byMap;
      std::array<Share, EDITIONS> byEdition;
      std::array<Share, 1> all;
      inParallel(people, [&](int at) {
        // Person 7 has the edition 7 % 3 = 1, which is party 2, and fights with the seeds 21 to
        // 23.
        const std::size_t person = std::size_t(first + at), edition = person % EDITIONS;
        const Army army{.party = int(edition) + 1,
                        .kinds = isLent ? lentSquads(1)
                                        : std::vector(core::BEGINNERS_ARMY_UNITS.begin(),
                                                      core::BEGINNERS_ARMY_UNITS.end()),
                        .slowness = slowness};
        int lead = 0;
        for (std::size_t battle = 0; battle < BATTLES; ++battle) {
          const std::size_t seed = person * BATTLES + battle;
          // The luck doesn't depend on the slowness, so each slowness is tried with the same
          // draws. The 500 keeps the numbers apart from those of fightForZones().
          const auto [isWon, map] = online.fight(army, seed * 1000 + 500 + isLent, int(seed), lead);
          lead += isWon ? 1 : -1;
          // Each battle counts once in every table.
          for (Share* share : {&byOrder[battle], &byMap[map], &byEdition[edition], &all[0]})
            share->add(isWon);
        }
      });
      std::printf("%-16s slowness %.1f", isLent ? "lent squads" : "beginner's army", slowness);
      const auto print = [](const auto& shares) {
        std::printf("  ");
        for (const Share& share : shares) std::printf(" %4d", share.percent());
      };
      print(byOrder), print(byMap), print(byEdition), print(all);
      std::printf("\n");
    }
}
