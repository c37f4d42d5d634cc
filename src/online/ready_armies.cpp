#include "online/ready_armies.h"

#include <algorithm>

#include "player/army.h"
#include "player/home_base.h"
#include "player/quests.h"
#include "player/task_kind.h"
#include "store/dictionary.h"

namespace online {

std::map<int, int> missingUnits(const player::Player& player, const api::Army& army) {
  std::map<int, int> missing;
  for (const api::ArmyEntry& entry : army) missing[entry.unit] += !entry.isAuto;
  for (const player::Unit& unit : player.army.units)
    if (const auto kind = missing.find(unit.dict_unit_id); kind != missing.end())
      kind->second -= unit.status == player::Unit::ready;
  std::erase_if(missing, [](const auto& kind) { return kind.second <= 0; });
  return missing;
}

api::Army lastArmy(const player::Player& player) {
  const auto army = api::readArmy(player.getText("last_net_army"));
  return army && missingUnits(player, *army).empty() ? *army : api::Army();
}

static int levelOfBaseArmy(const player::Player& player) {
  constexpr int HIGHEST_LEVEL = 20;
  const int level = player.homeBase.hqLevel();
  return level >= 1 ? std::min(level, HIGHEST_LEVEL) : HIGHEST_LEVEL;
}

core::ReadyArmy baseArmy(const player::Player& player) {
  constexpr int WINS_WITH_IT = player::TaskKind::baseArmyWins;
  core::ReadyArmy army = core::baseArmy(levelOfBaseArmy(player));
  const auto objectives = player.quests.bigQuestState(false).objectives;
  const bool isDone = std::ranges::any_of(
      objectives, [](const auto& objective) { return objective.type == WINS_WITH_IT && objective.isDone; });
  const auto quest = player.getSetting("current_global_mission");
  if (quest == 0 || isDone) return army;
  for (const store::dict::BigQuestTask& task : player.dict.big_quests_tasks)
    if (task.big_quest_id == quest && task.type == WINS_WITH_IT && !task.unites.empty())
      army.units = task.unites;
  return army;
}

std::vector<ArmyOffer> readyArmies(const player::Player& player) {
  const auto list = [](const auto& units) { return std::vector<int>(units.begin(), units.end()); };
  if (player.getSetting("noob_armies") < BEGINNERS_ARMIES)
    return {{"noob_army", list(core::BEGINNERS_ARMY_UNITS), {.isReady = true, .isBeginners = true}}};
  const core::ReadyArmy base = baseArmy(player);
  return {
      {"base_army",
       base.units,
       {.isReady = true, .price = {base.price, store::Currency::balance}},
       levelOfBaseArmy(player)},
      {"de_army", list(core::GERMAN_ARMY_UNITS), {.isReady = true, .price = {1, store::Currency::badges}}}};
}

}
