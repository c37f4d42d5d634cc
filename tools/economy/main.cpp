#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

#include "core/constants.h"
#include "core/tuning.h"
#include "engine/owner.h"
#include "home/deals.h"
#include "home/economy.h"
#include "home/factories.h"
#include "home/first_buildings.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/prizes.h"
#include "player/quests.h"
#include "player/records.h"
#include "player/task_kind.h"
#include "player/wallet.h"
#include "store/dictionary.h"

// Simulates the first weeks of a player who never pays, with the game's own rules and tables. Prints what the
// player owns, how long they can't fight, and when nothing is left to research or build. Battles aren't
// simulated: their results are estimates.
namespace {

using player::Player, player::Time, store::Currency;

constexpr const char* USAGE =
    "economy [--edition 1|2|3] [--days N] [--visits N] [--minutes N] [--seed N]\n"
    "Simulates a player who never pays, and prints what they own on some of the days.\n"
    "  --visits   how often they play a day (default: 3)\n"
    "  --minutes  how long they play each time (default: 10)\n";

struct Arguments {
  int edition = 1, days = 60, visits = 3, minutes = 10;
  std::uint64_t seed = 1;
};

// Estimates from the results of tools/balance, corrected for human players.
constexpr int BATTLE_SECONDS = 280;
constexpr double WIN_CHANCE = 0.87, ONLINE_WIN_CHANCE = 0.5;
// Part of the army that is lost in a victory. A third of its price is refunded.
constexpr double LOST_SHARE = 0.35;
// The chance of each objective (core::Objective) after a victory.
constexpr double OBJECTIVE_CHANCES[] = {1, 0.75, 0.45, 0.9, 0.05};
constexpr int KILLS[] = {8, 14, 3};  // vehicles, soldiers, guns

// The player collects coins and steel even if the part above the limit gets lost.
constexpr int ANY_LOSS = 1'000'000;
constexpr Time STEP = 10;  // seconds between two looks at the base

class Life {
 public:
  explicit Life(const Arguments& arguments)
      : arguments(arguments),
        player({.edition = core::edition(arguments.edition),
                .now = [this] { return time; },
                .seed = arguments.seed},
               store::Dictionary("data/main.db", core::edition(arguments.edition), "en")) {
    std::ignore = home::placeFirstBuildings(player);
    player.setSetting("extra_space", 10'000);  // units won as prizes are neither sent to battle nor sold
  }

  void live() {
    std::puts(
        "day  missions  headquarters  research  buildings  coins/limit  steel  soldiers  medals  waited");
    for (int day = 1; day <= arguments.days; ++day) {
      waited = 0;
      bool isIdle = true;
      for (int visit = 0; visit < arguments.visits; ++visit) {
        isIdle = visitBase() && isIdle;
        time += (24 - 8) * 3600 / arguments.visits;
      }
      time += 8 * 3600 - arguments.visits * arguments.minutes * 60;
      if (!hasResearch() && !researchedDay) researchedDay = day;
      if (isIdle && !emptyDay) emptyDay = day;
      if (!isIdle) emptyDay = 0;
      if (day <= 7 || day % 5 == 0) printDay(day);
    }
    if (researchedDay) std::printf("all research done on day %d; ", researchedDay);
    if (emptyDay)
      std::printf("nothing left to research or build from day %d on\n", emptyDay);
    else
      std::printf("something was left to research or build to the end\n");
  }

 private:
  // Returns true if the player has no aim left at the end of the visit. See hasAim().
  bool visitBase() {
    const Time end = time + arguments.minutes * 60;
    int replays = 1, online = 1;
    economy.secondPassed();
    while (time < end) {
      collectGoods();
      while (buyNext()) {
      }
      if (!fight(replays, online)) waited += STEP;
      pass(STEP);
    }
    return !hasAim();
  }

  void pass(Time seconds) {
    const Time minute = time / 60;
    time += seconds;
    economy.secondPassed();
    if (time / 60 != minute) economy.minutePassed();
  }

  void collectGoods() {
    // With enough soldiers, the trains bring mostly steel.
    player.setSetting("track1_percent", player.getSetting("soldiers") > 60 ? 900 : 500);
    for (const player::Building& building : player.homeBase.buildings) {
      if (building.dict_building_id == core::OIL_RIG) economy.collectOil(building.id, ANY_LOSS);
      economy.collectUnits(building.id);
    }
    if (player.getSetting("track1_arrived")) std::ignore = economy.unloadTrains(ANY_LOSS);
    orderForTask();
    player.quests.takeDailyTaskPrize();
    if (!player.quests.isDailyTaskOpen()) player.quests.startNextDailyTask();
    const int big = int(player.getSetting("current_global_mission"));
    if (const auto* quest = player.dict.big_quests.find(big)) {
      using Task = player::TaskKind;
      for (int type : {Task::coins, Task::steel, Task::soldiers})
        std::ignore = player.quests.payObjective(big, type, player.quests.objectivePayment(big, type).amount);
      if (player.quests.canTakeBigQuestPrize(*quest)) std::ignore = player.quests.takeBigQuestPrize(big);
    } else if (const auto offered = player.quests.offeredBigQuests(false); !offered.empty()) {
      player.quests.startBigQuest(player.random.pick(offered)->id);
    }
  }

  // If the task is to build units, the player builds and sells them at once. This costs half their price.
  void orderForTask() {
    const auto task = player.quests.dailyTask();
    if (!task.row || task.dictRow->mission_type != store::dict::LocalQuest::produceUnit) return;
    const store::dict::Unit& unit = player.dict.units[task.dictRow->unit_type];
    const int count = task.dictRow->mission_count;
    std::ignore = home::sellUnits(player, unit.id, count);
    const auto factories = home::factoriesFor(player, home::factoryKind(unit, player.edition));
    const auto ordered = std::ranges::count(player.army.units, unit.id, &player::Unit::dict_unit_id);
    if (task.result + ordered < count && !factories.empty() &&
        !home::isUnitLocked(player, unit, home::factoryKind(unit, player.edition)))
      std::ignore = home::orderUnits(player, unit.id, 1);
  }

  // Buys one thing. Returns false if there is nothing that the player wants and can pay.
  bool buyNext() {
    const auto& edition = player.edition;
    if (home::startUpgrade(player, player.homeBase.bestHeadquarters()->id)) return true;
    const player::Building* laboratory =
        player.homeBase.buildings.find(&player::Building::dict_building_id, edition.labId);
    int wanted = 0;  // lowest level of the laboratory that allows more research; 0: none
    const store::dict::Research* next = nullptr;
    for (const store::dict::Research& research : player.dict.research) {
      const auto state = home::researchOf(player, research.id, laboratory->id).state;
      if (state == home::ResearchState::available && (!next || research.price < next->price))
        next = &research;
      if (state == home::ResearchState::levelNeeded && (!wanted || research.level < wanted))
        wanted = research.level;
    }
    if (next && home::startResearch(player, next->id, laboratory->id)) return true;
    researchPrice = next ? next->price : 0;

    // First builds missing buildings. Then upgrades the building with the lowest `rank`.
    for (int kind :
         {edition.tankFactoryId, core::ARTILLERY_FACTORY, core::OIL_RIG, core::AIRFIELD, core::BARRACKS})
      if (build(kind)) return true;
    const player::Building* lowest = nullptr;
    for (const player::Building& building : player.homeBase.buildings) {
      const home::Upgrade upgrade = home::upgradeOf(player, building);
      if (!isUseful(building) || !upgrade.isAvailable() || !canSpare(upgrade.price)) continue;
      const auto rank = [&](const player::Building& one) {
        return one.level -
               (one.dict_building_id == core::RAILWAY_STATION || one.dict_building_id == core::OIL_RIG ? 2
                : one.dict_building_id == edition.labId && wanted > one.level                          ? 3
                                                                                                       : 0);
      };
      if (!lowest || rank(building) < rank(*lowest)) lowest = &building;
    }
    return lowest && home::startUpgrade(player, lowest->id);
  }

  bool isUseful(const player::Building& building) const {
    return player.dict.buildings[building.dict_building_id].type == store::dict::Building::upgradable &&
           building.dict_building_id != player.edition.hqId;
  }

  // The player keeps coins for the next research, and steel for the next battle. But if the research costs more
  // coins than the limit allows, the player keeps no steel: they need it for oil rigs, which raise the limit.
  bool canSpare(const store::Price& price) const {
    const int kept = price.currency == Currency::balance ? researchPrice
                     : price.currency == Currency::steel && researchPrice <= player.homeBase.treasuryLimit()
                         ? armyPrice()
                         : 0;
    return player.wallet.missing({price.amount + kept, price.currency}) <= 0;
  }

  bool build(int kind) {
    int copies = 0, useful = 0;
    for (const player::Building& building : player.homeBase.buildings) {
      copies += building.dict_building_id == kind;
      useful += isUseful(building);
    }
    if (copies >= (kind == core::OIL_RIG ? 5 : 1)) return false;
    const home::Construction tile = home::constructionOf(player, kind);
    const bool isFree = tile.state == home::Construction::prebuilt;
    if (!isFree && (tile.state != home::Construction::buy || !canSpare(tile.price))) return false;
    const int size = int(player.getSetting("base_location_size"));
    if (useful >= 5 + 3 * size) return home::buyLand(player);  // there is no room
    return home::build(player, {.dict_building_id = kind}) != 0;
  }

  // --- battles

  int nextMission() const {
    const int next = int(player.getSetting("max_mission")) + 1;
    return next <= player.dict.missions.size() ? next : 0;
  }
  struct Army {
    double steel = 0, soldiers = 0;  // price of the units
  };
  Army armyOf(const std::vector<int>& kinds) const {
    Army army;
    for (int kind : kinds) {
      const store::dict::Unit& unit = player.dict.units[kind];
      (unit.price().currency == Currency::steel ? army.steel : army.soldiers) += 5 * unit.build_price;
    }
    return army;
  }
  Army wantedArmy() const {
    const int mission = nextMission();
    return armyOf(player.dict.missions[mission ? mission : player.dict.missions.size()].army);
  }
  int armyPrice() const { return int(std::max(wantedArmy().steel - ownArmy.steel, 0.)); }

  // Replaces the losses. But if the ready-made army costs less steel, or if soldiers are missing, hires it.
  bool payArmy(const core::ReadyArmy& ready, const Army& wanted) {
    const int steel = int(std::max(wanted.steel - ownArmy.steel, 0.)),
              soldiers = int(std::max(wanted.soldiers - ownArmy.soldiers, 0.));
    if (steel <= ready.price && player.wallet.missing({soldiers, Currency::soldiers}) <= 0) {
      if (!player.wallet.charge({steel, Currency::steel})) return false;
      if (!player.wallet.charge({soldiers, Currency::soldiers})) return false;
      ownArmy = {std::max(ownArmy.steel, wanted.steel), std::max(ownArmy.soldiers, wanted.soldiers)};
      return isArmyOwn = true;
    }
    isArmyOwn = false;
    return player.wallet.charge({ready.price, Currency::steel});
  }
  void countLosses(const Army& army, bool isWon) {
    if (!isArmyOwn) return;
    const double lost = isWon ? LOST_SHARE : 1;
    ownArmy = {ownArmy.steel - lost * army.steel, ownArmy.soldiers - lost * army.soldiers};
    if (!isWon) return;
    player.addSettingValue("steel", std::int64_t(lost * army.steel / 3));
    player.addSettingValue("soldiers", std::int64_t(lost * army.soldiers / 3));
  }

  // The next mission. After the campaign, each visit has one mission with missing objectives and one online
  // battle.
  bool fight(int& replays, int& online) {
    int mission = nextMission();
    if (!mission && replays > 0) {
      const auto counts = player.records.reachedObjectiveCounts();
      for (const auto& [id, count] : counts)
        if (count < int(core::OBJECTIVES.size()) && (!mission || count < counts.at(mission))) mission = id;
    }
    const bool isOnline = !mission;
    if (isOnline && online <= 0) return false;
    const store::dict::Mission& row = player.dict.missions[mission];
    const core::ReadyArmy ready =
        isOnline ? core::baseArmy(player.homeBase.hqLevel()) : core::ReadyArmy{row.army_price, row.army};
    const Army army = wantedArmy();
    if (!payArmy(ready, army)) return false;
    if (isOnline) --online;
    if (!isOnline && !nextMission()) --replays;
    for (Time left = BATTLE_SECONDS; left > 0; left -= STEP) pass(STEP);
    const bool isWon = happens(isOnline ? ONLINE_WIN_CHANCE : WIN_CHANCE);
    countLosses(army, isWon);
    countKills(isWon ? 1 : 0.5);
    if (isWon) isOnline ? winOnline() : win(mission);
    return true;
  }

  void win(int mission) {
    const auto reached = player.records.reachedObjectives(mission);
    int medals = 0;
    for (const core::Objective objective : core::OBJECTIVES)
      if (!reached.contains(objective) && happens(OBJECTIVE_CHANCES[int(objective) - 1])) {
        std::ignore = player.records.goals.add({.mission_id = mission, .goal = int(objective)});
        ++medals;
      }
    player.addSettingValue("badges", medals);
    player.setSetting("max_mission", std::max<std::int64_t>(player.getSetting("max_mission"), mission));
    player.quests.countForBigQuests(player::TaskKind::mission, mission);
    if (medals > 0) player.quests.countVictory();
  }

  void winOnline() {
    player.setSetting("prize_turns", 1);
    std::ignore = player::turnBattleWheel(player, player::drawBattleWheel(player));
    player.quests.countForBigQuests(player::TaskKind::onlineWins, 1);
    for (int type = 0; type < 3; ++type)
      player.quests.countForBigQuests(player::TaskKind::vehicles + type, KILLS[type]);
    player.quests.countVictory();
  }

  void countKills(double part) {  // for the daily task
    for (int type = 0; type < 3; ++type)
      player.quests.countKills(core::Family(type + 1), int(part * KILLS[type]));
  }

  bool happens(double part) { return player.random.whole(0, 999) < int(1000 * part); }

  // --- remaining aims

  bool hasResearch() const {
    return player.army.researches.size() < player.dict.research.size() ||
           std::ranges::any_of(
               player.army.researches,
               [](const player::Research& row) { return row.status != player::Research::done; });
  }
  // True if research is left, or an upgrade that costs coins. Upgrades for steel or medals don't count.
  bool hasAim() const {
    if (hasResearch()) return true;
    const int highest = player.homeBase.limits().buildingLevel;
    return std::ranges::any_of(player.homeBase.buildings, [&](const player::Building& building) {
      return isUseful(building) && building.level < highest &&
             home::upgradeOf(player, building).price.currency == Currency::balance;
    });
  }

  void printDay(int day) const {
    int researched = 0, lowest = 99, highest = 0;
    for (const player::Research& row : player.army.researches)
      researched += row.status == player::Research::done;
    for (const player::Building& building : player.homeBase.buildings)
      if (isUseful(building))
        lowest = std::min(lowest, building.level), highest = std::max(highest, building.level);
    std::printf("%3d  %8lld  %12d  %5d/%d  %4d to %-2d  %5lld/%-5d  %5lld  %8lld  %6lld  %3lld min\n", day,
                (long long)player.getSetting("max_mission"), player.homeBase.hqLevel(), researched,
                player.dict.research.size(), lowest, highest, (long long)player.getSetting("balance"),
                player.homeBase.treasuryLimit(), (long long)player.getSetting("steel"),
                (long long)player.getSetting("soldiers"), (long long)player.getSetting("badges"),
                (long long)waited / 60);
  }

  static constexpr Time START = 1'800'000'000;
  const Arguments arguments;
  Time time = START;
  Player player;
  engine::Bus bus;
  home::Economy economy{player, bus};
  Time waited = 0;        // seconds of this day in which the player couldn't fight
  int researchPrice = 0;  // price of the next research in coins
  Army ownArmy;
  bool isArmyOwn = false;  // the player's own army, not a hired one
  int researchedDay = 0, emptyDay = 0;
};

bool read(int count, char** words, Arguments& arguments) {
  for (int i = 1; i < count; ++i) {
    const struct {
      const char* name;
      int* number;
    } numbers[] = {{"--edition", &arguments.edition},
                   {"--days", &arguments.days},
                   {"--visits", &arguments.visits},
                   {"--minutes", &arguments.minutes}};
    if (i + 1 >= count) return false;
    if (!std::strcmp(words[i], "--seed")) {
      arguments.seed = std::strtoull(words[++i], nullptr, 10);
      continue;
    }
    const auto* known = std::ranges::find_if(
        numbers, [&](const auto& option) { return !std::strcmp(words[i], option.name); });
    if (known == std::end(numbers)) return false;
    *known->number = std::atoi(words[++i]);
  }
  return arguments.edition >= 1 && arguments.edition <= 3 && arguments.visits > 0;
}

}

int main(int count, char** words) {
  Arguments arguments;
  if (!read(count, words, arguments)) return std::fputs(USAGE, stderr), 2;
  Life(arguments).live();
}
