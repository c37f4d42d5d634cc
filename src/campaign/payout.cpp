#include "campaign/payout.h"

#include <algorithm>

#include "campaign/progress.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/records.h"
#include "player/task_kind.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace campaign {

Payout payoutFor(const store::Dictionary& dict, const battle::Outcome& outcome, bool isAutoArmy) {
  int steel = 0, soldiers = 0;
  if (!isAutoArmy) {
    for (const auto& [kind, count] : outcome.tally.losses) {
      const store::dict::Unit& unit = dict.units[kind];
      (unit.price().currency == store::Currency::steel ? steel : soldiers) += unit.build_price * count;
    }
  }
  return {int(outcome.newlyReached.size()), (steel + 2) / 3, (soldiers + 2) / 3};
}

std::optional<Payout> recordVictory(player::Player& player, const battlefield::OpenBattle& battle,
                                    const battle::Outcome& outcome) {
  const Payout payout = payoutFor(player.dict, outcome, battle.isArmyLent);
  const int mission = battle.mission;
  const bool isStored = player.transaction([&] {
    auto& reached = battle.isPacked ? player.records.pack_goals : player.records.goals;
    for (const core::Objective objective : outcome.newlyReached)
      if (!reached.add({.mission_id = mission, .goal = int(objective)})) return false;
    player.addSettingValue("wins", 1);

    if (!player.wallet.credit({{store::Goods::badges, payout.medals},
                               {store::Goods::steel, payout.steel},
                               {store::Goods::soldiers, payout.soldiers}}))
      return false;
    if (!player.army.endBattle(outcome.survivors)) return false;

    if (!battle.isPacked) {
      if (mission > player.getSetting("max_mission")) player.setSetting("max_mission", mission);
      if (player.getSetting("current_mission") <= mission)
        player.setSetting("current_mission", std::min(mission + 1, player.dict.missions.size()));
    }
    const bool isFirstVictory = outcome.newlyReached.contains(core::Objective::victory);
    if (!outcome.newlyReached.empty()) {
      if (!player.generals.countVictory()) return false;
      player.quests.countVictory();
    }
    // Makes the game ask the player later: `rated` 3 for a rating, `ask_rosetta` 1 for help with translations.
    const int completed = Progress(player).wonCount();
    if (isFirstVictory && completed == 4 && player.getSetting("rated") == 0) player.setSetting("rated", 3);
    if (isFirstVictory && completed >= 4 && player.getSetting("ask_rosetta_last") == 0)
      player.setSetting("ask_rosetta", 1);
    if (player.getSetting("wins") % 15 == 0) player.setSetting("rated", 3);
    // Missions of mission packs don't count for big quests.
    return battle.isPacked || player.quests.countForBigQuests(player::TaskKind::mission, mission);
  });
  return isStored ? std::optional(payout) : std::nullopt;
}

void recordDefeat(player::Player& player, const battlefield::OpenBattle& battle,
                  const battle::Outcome& outcome) {
  std::ignore = player.transaction([&] {
    if (!player.army.loseBattle(outcome.survivors)) return false;
    if (outcome.reason != battle::EndReason::retreat) player.addSettingValue("loses", 1);
    player.addSettingValue("loses_show", 1);
    if (player.getSetting("first_fail") == 0) player.setSetting("first_fail", battle.mission);
    return true;
  });
}

}
