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
#include "battle/line_up.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/zones.h"
#include "core/constants.h"
#include "core/tuning.h"
#include "ground.h"
#include "server/bots.h"
#include "server/database.h"
#include "store/dictionary.h"

namespace {

using battle::Side, battle::Unit;

constexpr int STYLES = 4;
constexpr double LIMIT = 20 * 60000, PATIENCE = 20000, AN_ORDER = 2500;

struct Army {
  std::string name;
  int party;
  std::vector<int> kinds;  // of each group
  bool isNewcomers = false;
  int headquarters = 1;
  int least = 40, most = 60;  // victories in a hundred battles
};

std::vector<int> lentSquads(int level, const std::vector<int>& own = {}) {
  std::vector<int> squads(core::BASE_ARMY_UNITS.begin(),
                          core::BASE_ARMY_UNITS.begin() + core::freeGroups(level));
  squads.insert(squads.end(), own.begin(), own.end());
  return squads;
}

std::vector<Army> allArmies() {
  std::vector<Army> armies = {
      {"base 1", 1, core::baseArmy(1).units},
      {"lent squads", 1, lentSquads(1)},
      // At level 10, the lent squads should win less often than a good army of the player's own.
      {"lent squads, level 10", 1, lentSquads(10), false, 10, 25, 40},
      {"base 10", 1, core::baseArmy(10).units, false, 10, 50, 60},
      {"a good army, level 10", 1, lentSquads(10, {4, 6, 2, 77, 8}), false, 10, 60, 75},
      {"beginner's", 1, {core::NOOB_ARMY_UNITS.begin(), core::NOOB_ARMY_UNITS.end()}},
      {"beginner's, slow", 1, {core::NOOB_ARMY_UNITS.begin(), core::NOOB_ARMY_UNITS.end()}, true},
      {"German", 2, {core::GERMAN_ARMY_UNITS.begin(), core::GERMAN_ARMY_UNITS.end()}},
      // Strong armies within the weight limits of online battles (core::ONLINE_WEIGHTS).
      {"everything, Soviet", 1, {124, 124, 77, 33, 29, 24, 28}, false, 10, 55, 80},
      {"everything, German", 2, {122, 122, 127, 72, 46, 48, 59}, false, 10, 55, 80},
      {"everything, American", 3, {107, 107, 153, 157, 166, 168, 169}, false, 10, 55, 80}};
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

class Beginner {
 public:
  explicit Beginner(bool isSlow) : isSlow(isSlow), next(isSlow ? 15000 : 1000) {}
  void step(battle::Battle& battle) {
    if (battle.time() < next) return;
    next += 1000;
    const auto& zones = battle.zones();
    std::map<int, std::vector<battle::UnitId>> groups;
    core::MapPoint middle;
    int count = 0;
    for (const Unit* unit : std::as_const(battle).units().of(Side::own))
      if (unit->alive()) {
        groups[unit->group].push_back(unit->id);
        middle.x += unit->at.x, middle.y += unit->at.y;
        ++count;
      }
    for (int group = core::FIRST_REINFORCEMENT; group < core::LAST_REINFORCEMENT; ++group)
      for (int zone = 1; zone <= 5 && !groups.contains(group); ++zone)
        if (zones.isReady(zone, Side::own)) {
          battle.give({.what = battle::order::CallUnits{zone, group}});
          groups[group], goal = 0;
        }
    const bool isBusy = goal && zones.zone(goal).owner != Side::own && battle.time() < since + PATIENCE;
    if (isBusy || !count) return;
    goal = 0;
    double least = 0;
    for (const battle::Zone& zone : zones.all()) {
      const double away =
          std::hypot(zone.middle.x - middle.x / float(count), zone.middle.y - middle.y / float(count));
      if (zone.owner != Side::own && (!goal || away < least)) goal = zone.number, least = away;
    }
    since = battle.time();
    if (!goal) return;
    for (const auto& [group, units] : groups)
      if (!units.empty()) {
        battle.give({.what = battle::order::Move{units, zones.zone(goal).centre}});
        if (isSlow) next += AN_ORDER;
      }
  }

 private:
  const bool isSlow;  // a new player looks round first, and needs time for each order
  int goal = 0;
  double next, since = 0;
};

}

bool fightForZones(const store::Dictionary& dictionary, int battles) {
  const Ground ground(dictionary);
  server::ServerDatabase db("", [] { return std::int64_t(1'800'000'000); }, "data/main.db");
  const std::vector<Army> armies = allArmies();
  std::vector<std::array<int, 2>> results(armies.size());  // won, fought
  std::mutex lock;

  const auto fight = [&](std::size_t number, int seed) {
    const Army& army = armies[number];
    engine::Random dice(std::uint64_t(seed) * 1000 + number);
    api::Army own;
    for (std::size_t group = 0; group < army.kinds.size(); ++group)
      for (int i = 0; i < core::GROUP_SIZE; ++i) {
        const int x = dice.whole(1, api::ARMY_FIELD), y = dice.whole(1, api::ARMY_FIELD);
        own.push_back({int(group) + 1, army.kinds[group], true, x, y});
      }
    const int foe = (army.party + seed % 2) % 3 + 1;
    api::Army his;
    {
      const std::lock_guard guard(lock);
      his = server::armyAgainst(db, own, army.headquarters, foe, dice);
    }
    battle::BattleSetup setup = ground.setup(std::size_t(dice.whole(0, Ground::LANDS - 1)));
    setup.seed = dice.next() >> 12;
    setup.leaders[std::size_t(Side::enemy)] = battle::Origin::bot;
    setup.online.isHost = true;
    for (const auto& [units, side] : {std::pair{&own, Side::own}, {&his, Side::enemy}})
      for (const api::ArmyEntry& entry : *units)
        setup.army.push_back({.unitDictID = entry.unit,
                              .unitGroup = entry.group,
                              .cell = *setup.level->start[std::size_t(side)] + core::Cell{entry.x, entry.y} -
                                      battle::FIELD_START,
                              .side = side,
                              .uniqueID = int(setup.army.size()) + 1,
                              .origin = side == Side::own ? battle::Origin::local : battle::Origin::bot});
    battle::lineUp(setup);
    battle::Battle battle(std::move(setup));
    battle::DuelBot bot(Side::enemy, battle::DuelBot::Strategy(seed / 2 % STYLES), dice.next(),
                        army.isNewcomers ? battle::DuelBot::SLOW : battle::DuelBot::QUICK,
                        army.headquarters >= core::EXPERIENCED_LEVEL);
    Beginner player(army.isNewcomers);
    while (!battle.over() && battle.time() < LIMIT) {
      player.step(battle);
      bot.step(battle);
      battle.step(battle::STEP_MS);
    }
    const std::lock_guard guard(lock);
    results[number][0] += battle.referee().outcome().won;
    ++results[number][1];
  };

  std::atomic<int> next = 0;
  std::vector<std::jthread> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency() / 2); ++i)
    workers.emplace_back([&] {
      for (int at; (at = next++) < battles * int(armies.size());)
        fight(std::size_t(at) % armies.size(), at / int(armies.size()));
    });
  workers.clear();

  bool isFair = true;
  for (std::size_t at = 0; at < armies.size(); ++at) {
    const int share = 100 * results[at][0] / std::max(1, results[at][1]);
    const bool ok = share >= armies[at].least && share <= armies[at].most;
    isFair = isFair && ok;
    std::printf("%-24s wins %3d of 100 %s\n", armies[at].name.c_str(), share, ok ? "" : " short");
  }
  return isFair;
}
