#include "battlefield/save_losses.h"

#include <algorithm>

#include "player/army.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/task_kind.h"

namespace battlefield {

void saveSurvivors(player::Player& player, const battle::Battle& battle) {
  if (battle.over()) return;  // after the end, endBattle() or loseBattle() removes the fallen units
  battle::UnitCounts living = battle.referee().scorer().unitsLeft();
  living.merge(battle.referee().scorer().planes());
  std::ignore = player.army.removeFallen(living);  // if it fails, the next call does it
}

void saveHireRefund(player::Player& player, const battle::Battle& battle, int price) {
  if (battle.over()) return;
  const auto sum = [](const battle::UnitCounts& counts) {
    int all = 0;
    for (const auto& [kind, number] : counts) all += number;
    return all;
  };
  const battle::Tally& tally = battle.referee().tally();
  if (const int all = sum(tally.ownStart))
    player.setSetting("army_hire", price * std::max(all - sum(tally.ownLosses), 0) / all);
}

void countLosses(player::Player& player, const battle::Tally& tally) {
  std::ignore = player.transaction([&] {
    player.addSettingValue("units_lost", tally.unitsLost);
    player.addSettingValue("units_destroyed", tally.killCount);
    for (std::size_t family = 0; family < tally.killsByFamily.size(); ++family)
      player.quests.countKills(core::Family(family), tally.killsByFamily[family]);
    return true;
  });
}

void countDuel(player::Player& player, const battle::Outcome& outcome, const DuelKind& duel) {
  using Task = player::TaskKind;
  std::ignore = player.transaction([&] {
    if (outcome.won) player.quests.countForBigQuests(duel.isHunt ? Task::huntWins : Task::onlineWins, 1);
    if (outcome.won && duel.isBaseArmy) player.quests.countForBigQuests(Task::baseArmyWins, 1);
    for (const auto& [task, family] : {std::pair{Task::vehicles, core::Family::vehicle},
                                       {Task::infantry, core::Family::infantry},
                                       {Task::artillery, core::Family::artillery}})
      if (const int killed = outcome.tally.killsByFamily[std::size_t(family)])
        player.quests.countForBigQuests(task, killed);
    return true;
  });
}

}
