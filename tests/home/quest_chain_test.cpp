/*
 * Plays the chain of big quests from start to end with a new player in each of three editions. The
 * loop takes the next offered quest, starts it, meets its tasks from the dictionary one by one and
 * collects the prize, until nothing more is offered. The type of a task decides how it is met: by
 * raising a building, by paying, or by reporting progress.
 */
#include <gtest/gtest.h>

#include "core/constants.h"
#include "home/deals.h"
#include "home/first_buildings.h"
#include "player/home_base.h"
#include "player/quests.h"
#include "store/dictionary.h"

// Each quest of the chain is offered when the player has taken the prize of the quest before it. So a quest
// that can't be finished would end the chain. The test only reports battles and missions, but upgrades
// buildings as far as the rules of the base allow.
TEST(BigQuests, CanAllBeFinishedInTheirOrder) {
  // These values are compared with `task.type`, so their numbers matter. Unnumbered ones count on
  // from the one before: coins is 8, steel 9 and soldiers 10. The range check for payments below
  // needs these three to stay adjacent.
  enum { wonWars = 3, headquarters, airfield, mission = 7, coins, steel, soldiers, streak = 12 };
  enum { laboratory = 13, tankFactory, artilleryFactory, warehouse };
  for (const int party : {1, 2, 3}) {
    const core::Edition& edition = core::edition(party);
    player::Player player({.edition = edition, .now = [] { return player::Time(1'700'000'000); }},
                          store::Dictionary("data/main.db", edition, "en"));
    player::HomeBase& homeBase = player.homeBase;
    home::placeFirstBuildings(player);
    const std::map<int, int> kinds{{headquarters, edition.hqId},
                                   {airfield, core::AIRFIELD},
                                   {laboratory, edition.labId},
                                   {tankFactory, edition.tankFactoryId},
                                   {artilleryFactory, core::ARTILLERY_FACTORY},
                                   {warehouse, core::WAREHOUSE}};
    // Builds the first building of a kind if the menu offers it, then raises it level by level
    // without cost or waiting. The result is the level reached, which can be lower than the one
    // asked for, so the caller has to compare.
    const auto raise = [&](int kind, int level) {  // as far as the rules allow
      if (!homeBase.highestLevel(kind) && std::ranges::count(home::constructionMenu(player), kind))
        homeBase.buildings.add({.dict_building_id = kind, .level = 1});
      // The building is looked up again in each round, so the rules are asked about its new level
      // and not the old one.
      while (const player::Building* building =
                 homeBase.buildings.find(&player::Building::dict_building_id, kind)) {
        if (building->level >= level || !home::upgradeOf(player, *building).isAvailable()) break;
        homeBase.buildings.update(building->id, [](player::Building& row) { ++row.level; });
      }
      return homeBase.highestLevel(kind);
    };
    const auto next = [&]() -> const store::dict::BigQuest* {
      for (const auto* quest : player.quests.offeredBigQuests(false))
        if (quest->type == 2) return quest;
      return nullptr;
    };
    int last = 0;
    while (const auto* quest = next()) {
      SCOPED_TRACE("edition " + std::to_string(party) + ", quest " + std::to_string(quest->id));
      last = quest->id;
      ASSERT_TRUE(player.quests.startBigQuest(quest->id));
      for (const auto& task : player.dict.big_quests_tasks) {
        if (task.big_quest_id != quest->id) continue;
        if (const auto kind = kinds.find(task.type); kind != kinds.end()) {
          constexpr int HIGHEST = 20;
          raise(edition.hqId, HIGHEST),
              raise(edition.tankFactoryId, HIGHEST);  // their levels limit other buildings
          // A building raised earlier keeps its level: if the headquarters already has level 5 and
          // the target is 2, this returns 5, which still meets the task.
          const int level = raise(kind->second, task.target);
          EXPECT_GE(level, task.target) << "building " << kind->second;
          player.quests.countForBigQuests(task.type, level);
        } else if (task.type == mission) {
          EXPECT_LE(task.target, player.dict.missions.size());
          player.quests.countForBigQuests(mission, task.target);
        } else if (task.type >= coins && task.type <= soldiers) {
          // The stocks are refilled before each payment, so what earlier tasks have cost doesn't
          // matter.
          player.setSetting("balance", 10'000), player.setSetting("steel", 10'000);
          player.setSetting("soldiers", 10'000);
          EXPECT_TRUE(player.quests.payObjective(quest->id, task.type, task.target));
        } else {
          // Wars and streaks are reported as a running number, the others as single events. A
          // target of 3 is sent as 1, 2, 3 in the first case and as 1, 1, 1 in the second.
          const bool isCount = task.type == streak || task.type == wonWars;
          for (int i = 1; i <= task.target; ++i) player.quests.countForBigQuests(task.type, isCount ? i : 1);
        }
      }
      ASSERT_TRUE(player.quests.takeBigQuestPrize(quest->id));
    }
    // The loop also ends when the chain breaks off early, or at once with `last` still 0, so the
    // number of the final quest has to be checked.
    EXPECT_EQ(last, 23);
  }
}
