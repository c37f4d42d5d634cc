/*
 * Checks the two kinds of quests. Local quests have a table for each edition and are checked in
 * every run; big quests, with their tasks, prizes and events, are checked only in the Soviet run.
 * In both, a type column decides how a reward or prize number is read, and so in which table it
 * must exist. Tasks are read before the big quests, so that quests without a task can be found.
 */
#include <cstdlib>
#include <set>
#include <sstream>

#include "checks.h"
#include "core/constants.h"
#include "store/dictionary.h"

namespace content {

namespace {

void checkLocal(const Audit& audit) {
  const store::Dictionary& dict = audit.dict;
  const std::string table = audit.ofEdition("quests_local");
  for (const store::dict::LocalQuest& quest : dict.quests_local) {
    const auto wrong = [&](std::string_view column, std::string_view what) {
      audit.wrong(table, quest.id, column, what);
    };
    if ((quest.id == 1 || quest.id == 3) && quest.special) wrong("special", "quests 1 and 3 are everybody's");
    // Special quests, and only they, have a start date, and a start date never stands without an
    // end date. A special quest with only a start passes the first comparison and is caught by the
    // second.
    if ((quest.special != 0) != !quest.date_start.empty() ||
        quest.date_start.empty() != quest.date_end.empty())
      wrong("date_start", "special quests have two dates, others none");
    if (quest.time <= 0) wrong("time", "must be above 0");
    if (quest.mission_count < 1 || quest.mission_count > 199) wrong("mission_count", "must be 1 to 199");
    // MISSION_TYPES itself is already too high.
    if (quest.mission_type < 1 || quest.mission_type >= quest.MISSION_TYPES)
      wrong("mission_type", "there is no such task");
    // For this task, unit_type is the id of a unit, which must belong to the edition's own
    // country.
    if (quest.mission_type == store::dict::LocalQuest::produceUnit) {
      const store::dict::Unit& unit = dict.units[quest.unit_type];
      if (unit.country != audit.edition.party || unit.type < 11 || unit.type > 49)
        wrong("unit_type", "this edition cannot build the unit");
    }
    if (quest.reward_count < 1) wrong("reward_count", "must be at least 1");
    // Medals need no reward_id, so none is looked up for them.
    if (quest.reward_type == store::dict::LocalQuest::units)
      audit.refers(table, quest.id, "reward_id", quest.reward_id, dict.units);
    else if (quest.reward_type == store::dict::LocalQuest::gadgets)
      audit.refers(table, quest.id, "reward_id", quest.reward_id, dict.gadgets);
    else if (quest.reward_type != store::dict::LocalQuest::medals)
      wrong("reward_type", "must be 1 to 3");
  }
}

// The prize_type decides whether prize_number is the id of a row or something else. It must be at
// least 1 either way.
void checkPrize(const Audit& audit, const store::dict::BigQuest& quest) {
  const store::Dictionary& dict = audit.dict;
  const auto refers = [&](int to, const auto& rows) {
    audit.refers("big_quests", quest.id, "prize_number", to, rows);
  };
  if (quest.prize_number < 1) audit.wrong("big_quests", quest.id, "prize_number", "must be at least 1");
  using store::dict::BigQuest;
  switch (quest.prize_type) {
    case BigQuest::general:
      return refers(quest.prize_number, dict.generals);
    case BigQuest::reward:
      return refers(quest.prize_number, dict.rewards);
    case BigQuest::units:
      return refers(quest.prize_number, dict.units);
    case BigQuest::research:
      return refers(quest.prize_number, dict.research);
    default:
      // The gadget's id is packed into the type: BigQuest::gadget + 7 means gadget 7, so the type
      // is looked up here and not the prize_number.
      if (quest.prize_type > BigQuest::gadget)
        return refers(quest.prize_type - BigQuest::gadget, dict.gadgets);
      // Prizes in this range refer to no table, so only the type is checked.
      if (quest.prize_type < BigQuest::baseExtension || quest.prize_type > BigQuest::warehouse)
        audit.wrong("big_quests", quest.id, "prize_type", "there is no such prize");
  }
}

void checkBig(const Audit& audit) {
  const store::Dictionary& dict = audit.dict;
  // Pairs of quest and task type. A quest may have types 2 and 3, but not 2 twice.
  std::set<std::pair<int, int>> tasks;
  std::set<int> withTask;
  for (const store::dict::BigQuestTask& task : dict.big_quests_tasks) {
    audit.refers("big_quests_tasks", task.id, "big_quest_id", task.big_quest_id, dict.big_quests);
    audit.refers("big_quests_tasks", task.id, "type", task.type, dict.big_quests_targets);
    if (!tasks.emplace(task.big_quest_id, task.type).second)
      audit.wrong("big_quests_tasks", task.id, "type", "the quest already has a task of this type");
    if (task.target < 1) audit.wrong("big_quests_tasks", task.id, "target", "must be at least 1");
    if (task.unites.size() > core::ARMY_GROUPS)
      audit.wrong("big_quests_tasks", task.id, "unites", "an army has seven groups");
    for (const int unit : task.unites) audit.refers("big_quests_tasks", task.id, "unites", unit, dict.units);
    withTask.insert(task.big_quest_id);
  }
  for (const store::dict::BigQuest& quest : dict.big_quests) {
    if (!withTask.contains(quest.id)) audit.wrong("big_quests", quest.id, "name", "has no task");
    checkPrize(audit, quest);
  }
  // A quest that belongs to several events would be offered only while all of them run.
  constexpr int LAST_OF_EVENTS = 77;  // belongs to every event, but no event lists it
  // Starts with the last quest already taken, so an event that lists it is reported.
  std::set<int> ofEvents = {LAST_OF_EVENTS};
  for (const store::dict::BigQuestEvent& event : dict.big_quests_events) {
    std::istringstream quests(event.quests_id);
    // Splits a list such as "4,5,6" at the commas.
    for (std::string quest; std::getline(quests, quest, ',');) {
      // Text that isn't a number becomes 0 and is then looked up like any other id.
      const int id = std::atoi(quest.c_str());
      audit.refers("big_quests_events", event.id, "quests_id", id, dict.big_quests);
      // Also catches a quest that one event lists twice.
      if (!ofEvents.insert(id).second)
        audit.wrong("big_quests_events", event.id, "quests_id", quest + " belongs to another event");
    }
  }
  using store::dict::BigQuest;
  if (dict.big_quests[3].prize_type != BigQuest::missionPack)
    audit.wrong("big_quests", 3, "prize_type", "quest 3 brings the missions");
  if (dict.big_quests[LAST_OF_EVENTS].prize_type == BigQuest::missionPack)
    audit.wrong("big_quests", LAST_OF_EVENTS, "prize_type", "is every event's last prize");
}

}

void checkQuests(const Audit& audit) {
  checkLocal(audit);
  if (audit.edition.party == core::SOVIETS) checkBig(audit);
}

}
