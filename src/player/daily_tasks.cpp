// The daily tasks. The player has one task at a time, with a time limit of one day or more.
#include <algorithm>
#include <set>

#include "player/player.h"
#include "player/quests.h"
#include "store/dictionary.h"

namespace player {

Quests::DailyTask Quests::dailyTask() const {
  if (quests_local.empty() || quests_local.newest().completed) return {};
  DailyTask quest{&quests_local.newest(), dict.quests_local.find(quests_local.newest().quest_id)};
  if (!quest.dictRow) return {};
  switch (quest.dictRow->mission_type) {
    case dict::LocalQuest::winBattles:
      quest.result = int(getSetting("quest_wins"));
      break;
    case dict::LocalQuest::destroyFamily: {
      constexpr NumberKey KILLS[] = {"quest_kills1", "quest_kills2", "quest_kills3",
                                     "quest_kills4", "quest_kills5", "quest_kills6"};
      const int family = quest.dictRow->unit_type;
      if (family >= 1 && family <= int(std::size(KILLS))) quest.result = int(getSetting(KILLS[family - 1]));
      break;
    }
    default:
      quest.result = quest.row->result;
  }
  const int count = std::max(quest.dictRow->mission_count, 1);
  // Rounded to the nearest integer.
  quest.progress = std::min((200 * quest.result + count) / (2 * count), 100);
  return quest;
}

bool Quests::isDailyTaskOpen() const {
  const DailyTask quest = dailyTask();
  return quest.row && (quest.progress >= 100 || quest.row->time_end > now());
}

bool Quests::countForDailyTask(int missionType, int unitType) {
  const DailyTask quest = dailyTask();
  const bool isWanted =
      quest.row && quest.dictRow->mission_type == missionType && quest.dictRow->unit_type == unitType;
  return !isWanted || quests_local.update(quest.row->id, [](LocalQuest& row) { ++row.result; });
}

static GoodsList rewardOf(const dict::LocalQuest& quest) {
  switch (quest.reward_type) {
    case dict::LocalQuest::units:
      return {{Goods::unit, quest.reward_count, quest.reward_id}};
    case dict::LocalQuest::medals:
      return {{Goods::badges, quest.reward_count}};
    case dict::LocalQuest::gadgets:
      return {{Goods::gadget, quest.reward_count, quest.reward_id}};
  }
  return {};
}

std::optional<PrizeBoxes> Quests::takeDailyTaskPrize() {
  const DailyTask quest = dailyTask();
  if (!quest.row || quest.progress < 100) return {};
  std::optional<PrizeBoxes> boxes;
  const bool isTaken = transaction([&] {
    boxes = giveDailyPrizes(player, rewardOf(*quest.dictRow));
    return boxes && quests_local.update(quest.row->id, [&](LocalQuest& row) {
      row.result = quest.result;
      row.completed = 1;
    });
  });
  return isTaken ? boxes : std::nullopt;
}

int Quests::startNextDailyTask() {
  const dict::LocalQuest* quest = dict.quests_local.find(nextLocalQuest());
  return quest ? startLocalQuest(quest->id, quest->time) : 0;
}

int Quests::nextLocalQuest() const {
  if (const int again = unfinishedSpecial()) return again;
  if (const int special = nextSpecial()) return special;
  if (quests_local.empty()) return 1;
  if (const int missed = missedLocalQuest()) return missed;
  return nextOrdinary();
}

// A special quest that wasn't completed in time starts again, until its `date_end`.
int Quests::unfinishedSpecial() const {
  if (quests_local.empty() || quests_local.newest().completed) return 0;
  const dict::LocalQuest& quest = dict.quests_local[quests_local.newest().quest_id];
  if (!quest.special) return 0;
  const auto end = core::parseDate(quest.date_end, player.zone);
  return !end || *end > now() ? quest.id : 0;
}

int Quests::nextSpecial() const {
  const Time time = now();
  const auto isOpen = [&](const dict::LocalQuest& quest) {
    const auto start = core::parseDate(quest.date_start, player.zone),
               end = core::parseDate(quest.date_end, player.zone);
    return (quest.date_start.empty() || (start && *start <= time)) &&
           (quest.date_end.empty() || (end && *end > time));
  };
  int last = 0;
  for (const LocalQuest& row : quests_local)
    if (const int special = dict.quests_local[row.quest_id].special; special && row.completed) last = special;
  for (const dict::LocalQuest& quest : dict.quests_local)
    if (quest.special > last && isOpen(quest)) return quest.id;
  return 0;
}

// The ordinary quest with the lowest id that was started but never completed. Ignores the newest quest.
int Quests::missedLocalQuest() const {
  std::set<int> missed, completed;
  for (const LocalQuest& row : quests_local)
    if (const dict::LocalQuest& quest = dict.quests_local[row.quest_id]; quest.id && !quest.special)
      (row.completed ? completed : missed).insert(quest.id);
  missed.erase(quests_local.newest().quest_id);
  for (const int id : missed)
    if (!completed.contains(id)) return id;
  return 0;
}

int Quests::nextOrdinary() const {
  int last = 0;
  for (const LocalQuest& row : quests_local)
    if (const dict::LocalQuest& quest = dict.quests_local[row.quest_id]; !quest.special)
      last = std::max(last, quest.id);
  for (const dict::LocalQuest& quest : dict.quests_local)
    if (!quest.special && quest.id > last) return quest.id;
  return 0;
}

int Quests::startLocalQuest(int questId, Time duration) {
  int id = 0;
  const bool isStarted = transaction([&] {
    // Saves the last quest's result in its row, because the counters are reset below.
    if (const DailyTask last = dailyTask();
        last.row && last.result != last.row->result &&
        !quests_local.update(last.row->id, [&](LocalQuest& row) { row.result = last.result; }))
      return false;
    for (NumberKey counter : {NumberKey("quest_wins"), NumberKey("quest_kills1"), NumberKey("quest_kills2"),
                              NumberKey("quest_kills3"), NumberKey("quest_kills4"), NumberKey("quest_kills5"),
                              NumberKey("quest_kills6")})
      setSetting(counter, 0);
    id = quests_local.add({.quest_id = questId, .time_end = now() + duration});
    return id != 0;
  });
  return isStarted ? id : 0;
}

}
