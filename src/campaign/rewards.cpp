#include "campaign/rewards.h"

#include <algorithm>

namespace campaign {

Rewards rewardsFor(const data::Dictionary& dict, const battle::Outcome& outcome, bool isAutoArmy) {
  int steel = 0, soldiers = 0;
  if (!isAutoArmy) {
    for (const auto& [kind, count] : outcome.tally.losses) {
      const data::dict::Unit& unit = dict.units[kind];
      (unit.resource_type == 1 ? steel : soldiers) += unit.build_price * count;
    }
  }
  return {int(outcome.newGoals.size()), (steel + 2) / 3, (soldiers + 2) / 3};
}

Rewards recordVictory(data::Data& data, const battlefield::OpenBattle& battle,
                      const battle::Outcome& outcome) {
  const Rewards rewards = rewardsFor(data.dict, outcome, battle.isAuto);
  const int mission = battle.mission;
  data.transaction([&] {
    auto& goals = battle.isPacked ? data.pack_goals : data.goals;
    for (int goal : outcome.newGoals) goals.add({.mission_id = mission, .goal = goal});
    data.addSettingValue("wins", 1);

    data.addSettingValue("badges", rewards.medals);
    data.addSettingValue("steel", rewards.steel);
    data.addSettingValue("soldiers", rewards.soldiers);
    std::vector<data::Unit> back;
    for (const auto& [kind, count] : outcome.survivors)
      back.insert(back.end(), std::size_t(count), {.dict_unit_id = kind, .status = data::Unit::ready});
    if (!back.empty()) data.units.addAll(back);

    if (!battle.isPacked) {
      if (mission > data.getSetting("max_mission")) data.setSetting("max_mission", mission);
      if (data.getSetting("current_mission") <= mission)
        data.setSetting("current_mission", std::min(mission + 1, data.dict.missions.size()));
    }
    const bool isMainNew = std::ranges::find(outcome.newGoals, 1) != outcome.newGoals.end();
    if (!outcome.newGoals.empty()) {
      if (const data::General* general = data.currentGeneral())
        data.generals.update(general->id, [](data::General& row) { ++row.wins; });
      data.addSettingValue("quest_wins", 1);
    }
    // From time to time the player is asked to rate the game, and once to help with its translation.
    const auto completed = std::ranges::count(data.goals, 1, &data::Goal::goal);
    if (isMainNew && completed == 4 && data.getSetting("rated") == 0) data.setSetting("rated", 3);
    if (isMainNew && completed >= 4 && data.getSetting("ask_rosetta_last") == 0)
      data.setSetting("ask_rosetta", 1);
    if (data.getSetting("wins") % 15 == 0) data.setSetting("rated", 3);
    return true;
  });
  if (!battle.isPacked) data.updateGlobalMission(7, mission);  // packs count their missions from 1
  return rewards;
}

void recordDefeat(data::Data& data, const battlefield::OpenBattle& battle, const battle::Outcome& outcome) {
  data.transaction([&] {
    if (outcome.reason != battle::EndReason::retreat) data.addSettingValue("loses", 1);
    data.addSettingValue("loses_show", 1);
    if (data.getSetting("first_fail") == 0) data.setSetting("first_fail", battle.mission);
    return true;
  });
}

}
