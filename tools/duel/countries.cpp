#include "countries.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <functional>
#include <map>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "battle/air_support.h"
#include "battle/bots/duel_bot.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/zones.h"
#include "core/constants.h"
#include "core/tuning.h"
#include "online_maps.h"
#include "store/dictionary.h"
#include "tests/battle/pair.h"

namespace {

using namespace battle;

// Levels of the headquarters. The laboratory has the same level. All research up to this level is finished.
constexpr int STAGES[] = {2, 5, 9};
constexpr const char* NAMES[] = {"Soviets", "Germans", "Americans"};
constexpr std::size_t COUNTRIES = std::size(NAMES);
constexpr std::pair<std::size_t, std::size_t> PAIRS[] = {{0, 1}, {0, 2}, {1, 2}};
constexpr int LESSONS = 4;
constexpr double LIMIT = 40 * 60000;

// Leads an army like the bot. Also sends out the army's planes, and unloads infantry from its carriers.
class CountryBot {
 public:
  CountryBot(DuelBot::Strategy style, std::uint64_t seed) : bot(Side::own, style, seed), dice(seed) {}

  void operator()(Battle& battle) {
    bot.step(battle);
    if (battle.over() || battle.time() < next) return;
    next += 2000;
    unload(battle);
    for (const Wing& wing : std::vector(battle.air().wings()))
      if (const auto target = targetOf(battle, wing))
        battle.give({Side::own, Controller::bot, order::AirSupport{wing.group, *target}});
  }

 private:
  // Infantry gets out when an enemy is near. From 20 seconds after the start, it also gets out if its carrier
  // stands still.
  static void unload(Battle& battle) {
    constexpr double START = 20000;
    constexpr int CONTACT = 12;  // cells
    std::vector<UnitId> cars;
    const auto& units = battle.units();
    for (const Unit* car : units.of(Side::own)) {
      if (!car->alive() || car->type->carries.empty() || car->controller != Controller::bot) continue;
      const bool isNear = std::ranges::any_of(units.of(Side::enemy), [&](const Unit* foe) {
        return foe->alive() && core::cellDistance(foe->cell, car->cell) <= CONTACT;
      });
      if (isNear || (!car->path && battle.time() > START)) cars.push_back(car->id);
    }
    if (!cars.empty()) battle.give({Side::own, Controller::bot, order::Disembark{cars}});
  }

  // Planes with bombs fly to the largest group of visible enemies that has no own unit near. Paratroopers jump
  // over a zone that isn't the player's and has no enemies in it.
  std::optional<core::Cell> targetOf(const Battle& battle, const Wing& wing) {
    constexpr int CROWD = 3, NEAR = 2, SAFE = 4;
    if (!battle.setup().catalogue->unit(wing.kind)->carries.empty()) {
      std::vector<core::Cell> open;
      for (const Zone& zone : battle.zones().all())
        if (zone.owner != Side::own && !battle.units().inZone(zone.number, Side::enemy))
          open.push_back(zone.centre);
      return open.empty() ? std::nullopt : std::optional(dice.pick(open));
    }
    std::vector<core::Cell> seen;
    for (const Unit* foe : battle.units().of(Side::enemy))
      if (foe->alive() && battle.vision().shows(Side::own, *foe)) seen.push_back(foe->cell);
    std::optional<core::Cell> best;
    std::ptrdiff_t most = CROWD - 1;
    for (const core::Cell cell : seen) {
      const auto crowd = std::ranges::count_if(
          seen, [&](core::Cell other) { return core::cellDistance(other, cell) <= NEAR; });
      const bool isSafe = std::ranges::none_of(battle.units().of(Side::own), [&](const Unit* friendly) {
        return friendly->alive() && core::cellDistance(friendly->cell, cell) <= SAFE;
      });
      if (crowd > most && isSafe) most = crowd, best = cell;
    }
    return best;
  }

  DuelBot bot;
  Random dice;
  double next = 0;
};

// How much a squad of each kind helps its army, as in the Elo rating of chess: a side whose sum is higher by
// 1 wins e times as often as it loses.
using Ratings = std::map<int, double>;

using Squads = std::vector<int>;  // kinds of units

// The squads that a country can build when its headquarters has the level `stage`, and their ratings.
class Arsenal {
 public:
  Arsenal(const store::Dictionary& dictionary, int country, int stage) : country(country), stage(stage) {
    const std::function<bool(int)> isKnown = [&](int id) {
      if (!id) return true;
      const store::dict::Research& research = dictionary.research[id];
      return research.level <= stage && std::ranges::all_of(research.research, isKnown);
    };
    for (const store::dict::Unit& unit : dictionary.units)
      if (unit.country == country && unit.family() >= core::Family::vehicle &&
          unit.family() <= core::Family::aircraft && !unit.is(core::Role::unbuildable) &&
          std::ranges::all_of(unit.research, isKnown))
        units.push_back(&unit);
    for (int group = 0; group < core::freeGroups(stage); ++group) {
      lent.push_back(core::FREE_GROUPS[std::size_t(group)]);
      take(weights, dictionary.units[lent.back()]);
    }
  }

  // Draws how much money each player of a battle may spend on squads.
  int purse(Random& dice) const { return places() * dice.whole(3 + stage, 6 + 2 * stage); }

  // Draws a few armies that the player can pay, and takes the one with the best ratings. Without ratings it
  // takes the first.
  Squads draft(int purse, Random& dice) const {
    constexpr int IDEAS = 12;
    Squads best = draw(purse, dice);
    for (int idea = 1; idea < IDEAS; ++idea)
      if (Squads army = draw(purse, dice); worth(army) > worth(best)) best = std::move(army);
    return best;
  }

  double worth(const Squads& army) const {
    double sum = 0;
    for (const int kind : army)
      if (const auto rating = ratings.find(kind); rating != ratings.end()) sum += rating->second;
    return sum;
  }

  const int country, stage;
  Squads lent;  // squads that the game lends to every player
  Ratings ratings;

 private:
  using Weights = std::array<int, core::ONLINE_WEIGHTS.size()>;

  int places() const { return core::ARMY_GROUPS - int(lent.size()); }

  static bool take(Weights& weights, const store::dict::Unit& unit) {
    int& left = weights[std::size_t(unit.armyFamily())];
    const int weight = unit.weight * core::GROUP_SIZE;
    return weight <= left && (left -= weight, true);
  }

  // A random army within the limits of money, places and weights.
  Squads draw(int purse, Random& dice) const {
    constexpr int TRIES = 30;
    Weights left = weights;
    Squads army;
    for (int i = 0; i < TRIES && int(army.size()) < places(); ++i) {
      const store::dict::Unit& unit = *dice.pick(units);
      if (unit.build_price > purse || !take(left, unit)) continue;
      purse -= unit.build_price;
      army.push_back(unit.id);
    }
    return army;
  }

  std::vector<const store::dict::Unit*> units;
  Weights weights = core::ONLINE_WEIGHTS;
};

struct Fight {
  std::array<Arsenal*, 2> arsenals;  // the host's, the guest's
  std::array<Squads, 2> squads;      // without the lent squads
  Match match;
  double won = 0;  // by the host; a draw is half a victory
};

struct Share {
  double won = 0;
  int fought = 0;
  void add(double victory) { won += victory, ++fought; }
  int percent() const { return int(std::lround(100 * won / std::max(1, fought))); }
};

class Comparison {
 public:
  Comparison(const store::Dictionary& dictionary, int battles)
      : dictionary(dictionary), maps(dictionary), battles(battles) {
    for (const int stage : STAGES)
      for (const int country : {core::SOVIETS, core::GERMANS, core::AMERICANS})
        arsenals.emplace_back(dictionary, country, stage);
  }

  bool run() {
    for (int lesson = 0; lesson < LESSONS; ++lesson) {  // in the first lesson, there are no ratings yet
      fightAll(battles / LESSONS);
      learn();
    }
    fightAll(battles);
    const bool isFair = tell();
    for (const Arsenal& arsenal : arsenals) tellBest(arsenal);
    return isFair;
  }

 private:
  void fightAll(int count) {
    const std::size_t begun = fights.size();
    for (std::size_t stage = 0; stage < arsenals.size(); stage += COUNTRIES)
      for (const auto& [one, other] : PAIRS)
        for (int i = 0; i < count; ++i) {
          Fight& fight = fights.emplace_back();
          fight.arsenals = {&arsenals[stage + one], &arsenals[stage + other]};
          if (i % 2) std::swap(fight.arsenals[0], fight.arsenals[1]);
          draft(fight);
        }
    std::atomic<std::size_t> next = begun;
    std::vector<std::jthread> workers;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency() / 2); ++i)
      workers.emplace_back([&] {
        for (std::size_t at; (at = next++) < fights.size();) carryOut(fights[at]);
      });
  }

  void draft(Fight& fight) const {
    Match& match = fight.match;
    match.seed = fights.size();
    match.controller = Controller::bot;
    Random dice(match.seed);
    match.map = std::size_t(dice.whole(0, OnlineMaps::LAND_MAPS - 1));
    const int purse = fight.arsenals[0]->purse(dice);
    for (const std::size_t who : {0, 1}) {
      fight.squads[who] = fight.arsenals[who]->draft(purse, dice);
      match.armies[who] = fight.arsenals[who]->lent;
      match.armies[who].insert(match.armies[who].end(), fight.squads[who].begin(), fight.squads[who].end());
    }
  }

  void carryOut(Fight& fight) const {
    const Match& match = fight.match;
    const auto style = DuelBot::Strategy(match.seed / 2 % DuelBot::STRATEGIES);  // the same for both sides
    field::Pair pair(match.seed, field::Line{60}, [&](bool isHost) { return maps.setup(match, isHost); },
                     {CountryBot(style, match.seed), CountryBot(style, ~match.seed)});
    while (!pair.over() && pair.time() < LIMIT) pair.step();
    const Outcome& end = pair.host().referee().outcome();
    fight.won = !pair.over() || end.reason == EndReason::draw ? 0.5 : end.won;
  }

  // Adjusts the ratings to the results of all battles so far. If a side won more than its ratings predicted,
  // its squads get higher ratings, and the squads of the other side get lower ones.
  void learn() {
    constexpr int PASSES = 10;
    constexpr double STEP = 0.02;
    for (int pass = 0; pass < PASSES; ++pass)
      for (const Fight& fight : fights) {
        const auto& [host, guest] = fight.arsenals;
        const double expected =
            1 / (1 + std::exp(guest->worth(fight.squads[1]) - host->worth(fight.squads[0])));
        for (const int kind : fight.squads[0]) host->ratings[kind] += STEP * (fight.won - expected);
        for (const int kind : fight.squads[1]) guest->ratings[kind] -= STEP * (fight.won - expected);
      }
  }

  // Prints the shares of victories in the last fightAll(). Reads the battles in the order in which fightAll()
  // adds them. Returns false if a share is out of its range.
  bool tell() const {
    bool isFair = true;
    const auto print = [&](const Share& share, int most) {
      const bool ok = std::abs(share.percent() - 50) <= most;
      isFair = isFair && ok;
      std::printf("  %18d%-6s", share.percent(), ok ? "" : " short");
    };
    std::printf("%-8s", "");
    for (const auto& [one, other] : PAIRS)
      std::printf("  %24s", (std::string(NAMES[one]) + " : " + NAMES[other]).c_str());
    std::printf("  %24s\n", "host");
    auto fight = fights.end() - std::ptrdiff_t(std::size(STAGES) * std::size(PAIRS)) * battles;
    for (const int stage : STAGES) {
      std::printf("level %-2d", stage);
      Share host;
      for (std::size_t pair = 0; pair < std::size(PAIRS); ++pair) {
        Share first;
        for (int i = 0; i < battles; ++i, ++fight) {
          host.add(fight->won);
          first.add(i % 2 ? 1 - fight->won : fight->won);
        }
        print(first, 5);
      }
      print(host, 4);
      std::printf("\n");
    }
    return isFair;
  }

  // Prints the squads with the highest ratings, and how many more victories in a hundred battles each of them
  // brings than an average squad.
  void tellBest(const Arsenal& arsenal) const {
    constexpr std::size_t SHOWN = 5;
    constexpr double VICTORIES = 25;  // in a hundred battles between equal sides, for one point of rating
    double average = 0;
    std::vector<std::pair<double, int>> best;
    for (const auto& [kind, rating] : arsenal.ratings) {
      average += rating / double(arsenal.ratings.size());
      best.emplace_back(rating, kind);
    }
    std::ranges::sort(best, std::greater());
    std::printf("%s, level %d:", NAMES[arsenal.country - 1], arsenal.stage);
    for (std::size_t i = 0; i < std::min(SHOWN, best.size()); ++i)
      std::printf("%s %s %+.0f", i ? "," : "", dictionary.units[best[i].second].name.text.c_str(),
                  VICTORIES * (best[i].first - average));
    std::printf("\n");
  }

  const store::Dictionary& dictionary;
  const OnlineMaps maps;
  const int battles;              // for each two countries at each stage, without the lessons
  std::vector<Arsenal> arsenals;  // by stage and country
  std::vector<Fight> fights;
};

}

bool compareCountries(const store::Dictionary& dictionary, int battles) {
  return Comparison(dictionary, battles).run();
}
