// The daily tasks. The player has one task at a time, with a time limit of one day or more.
#include <algorithm>
#include <set>

#include "player/player.h"
#include "player/quests.h"
#include "store/dictionary.h"

namespace player {

// These settings count victories and destroyed units since the task began.
constexpr NumberKey WINS = "quest_wins";
constexpr NumberKey KILLS[] = {"quest_kills1", "quest_kills2", "quest_kills3",
                               "quest_kills4", "quest_kills5", "quest_kills6"};  // by core::Family, from 1

Quests::DailyTask Quests::dailyTask() const {
  if (quests_local.empty() || quests_local.newest().completed) return {};
  DailyTask task{&quests_local.newest(), dict.quests_local.find(quests_local.newest().quest_id)};
  if (!task.dictRow) return {};
  switch (task.dictRow->mission_type) {
    case dict::LocalQuest::winBattles:
      task.result = int(getSetting(WINS));
      break;
    case dict::LocalQuest::destroyFamily: {
      const int family = task.dictRow->unit_type;
      if (family >= 1 && family <= int(std::size(KILLS))) task.result = int(getSetting(KILLS[family - 1]));
      break;
    }
    default:
      task.result = task.row->result;
  }
  const int count = std::max(task.dictRow->mission_count, 1);
  // Rounded to the nearest integer.
  task.progress = std::min((200 * task.result + count) / (2 * count), 100);
  return task;
}

bool Quests::isDailyTaskOpen() const {
  const DailyTask task = dailyTask();
  return task.row && (task.progress >= 100 || task.row->time_end > now());
}

void Quests::countVictory() { addSettingValue(WINS, 1); }

void Quests::countKills(core::Family family, int number) {
  const std::size_t index = std::size_t(family) - 1;
  if (number && index < std::size(KILLS)) addSettingValue(KILLS[index], number);
}

bool Quests::countForDailyTask(int missionType, int unitType) {
  const DailyTask task = dailyTask();
  const bool isWanted =
      task.row && task.dictRow->mission_type == missionType && task.dictRow->unit_type == unitType;
  return !isWanted || quests_local.update(task.row->id, [](LocalQuest& row) { ++row.result; });
}

static GoodsList rewardOf(const dict::LocalQuest& task) {
  switch (task.reward_type) {
    case dict::LocalQuest::units:
      return {{Goods::unit, task.reward_count, task.reward_id}};
    case dict::LocalQuest::medals:
      return {{Goods::badges, task.reward_count}};
    case dict::LocalQuest::gadgets:
      return {{Goods::gadget, task.reward_count, task.reward_id}};
  }
  return {};
}

std::optional<PrizeBoxes> Quests::takeDailyTaskPrize() {
  const DailyTask task = dailyTask();
  if (!task.row || task.progress < 100) return {};
  std::optional<PrizeBoxes> boxes;
  const bool isTaken = transaction([&] {
    boxes = giveDailyPrizes(player, rewardOf(*task.dictRow));
    return boxes && quests_local.update(task.row->id, [&](LocalQuest& row) {
      row.result = task.result;
      row.completed = 1;
    });
  });
  return isTaken ? boxes : std::nullopt;
}

int Quests::startNextDailyTask() {
  const dict::LocalQuest* task = dict.quests_local.find(nextTask());
  return task ? startTask(task->id, task->time) : 0;
}

int Quests::nextTask() const {
  if (const int again = unfinishedSpecial()) return again;
  if (const int special = nextSpecial()) return special;
  if (quests_local.empty()) return 1;
  if (const int missed = missedTask()) return missed;
  return nextOrdinary();
}

// A special task that wasn't completed in time starts again, until its `date_end`.
int Quests::unfinishedSpecial() const {
  if (quests_local.empty() || quests_local.newest().completed) return 0;
  const dict::LocalQuest& task = dict.quests_local[quests_local.newest().quest_id];
  if (!task.special) return 0;
  const auto end = core::parseDate(task.date_end, player.zone);
  return !end || *end > now() ? task.id : 0;
}

int Quests::nextSpecial() const {
  const Time time = now();
  const auto isOpen = [&](const dict::LocalQuest& task) {
    const auto start = core::parseDate(task.date_start, player.zone),
               end = core::parseDate(task.date_end, player.zone);
    return (task.date_start.empty() || (start && *start <= time)) &&
           (task.date_end.empty() || (end && *end > time));
  };
  int last = 0;
  for (const LocalQuest& row : quests_local)
    if (const int special = dict.quests_local[row.quest_id].special; special && row.completed) last = special;
  for (const dict::LocalQuest& task : dict.quests_local)
    if (task.special > last && isOpen(task)) return task.id;
  return 0;
}

// The ordinary task with the lowest id that was started but never completed. Ignores the newest task.
int Quests::missedTask() const {
  std::set<int> missed, completed;
  for (const LocalQuest& row : quests_local)
    if (const dict::LocalQuest& task = dict.quests_local[row.quest_id]; task.id && !task.special)
      (row.completed ? completed : missed).insert(task.id);
  missed.erase(quests_local.newest().quest_id);
  for (const int id : missed)
    if (!completed.contains(id)) return id;
  return 0;
}

int Quests::nextOrdinary() const {
  int last = 0;
  for (const LocalQuest& row : quests_local)
    if (const dict::LocalQuest& task = dict.quests_local[row.quest_id]; !task.special)
      last = std::max(last, task.id);
  for (const dict::LocalQuest& task : dict.quests_local)
    if (!task.special && task.id > last) return task.id;
  return 0;
}

int Quests::startTask(int dictId, Time duration) {
  int id = 0;
  const bool isStarted = transaction([&] {
    // Saves the last task's result in its row, because the counters are reset below.
    if (const DailyTask last = dailyTask();
        last.row && last.result != last.row->result &&
        !quests_local.update(last.row->id, [&](LocalQuest& row) { row.result = last.result; }))
      return false;
    setSetting(WINS, 0);
    for (const NumberKey& kills : KILLS) setSetting(kills, 0);
    id = quests_local.add({.quest_id = dictId, .time_end = now() + duration});
    return id != 0;
  });
  return isStarted ? id : 0;
}

}
