// The player's daily tasks and big quests, and the events, which offer more big quests for some weeks.
#pragma once
#include <optional>
#include <vector>

#include "core/kinds.h"
#include "player/player_module.h"
#include "player/prizes.h"
#include "store/columns.h"
#include "store/dict_shop.h"
#include "store/goods.h"
#include "store/table.h"

namespace player {

struct LocalQuest {  // the newest row is the current task, unless it is `completed`
  int id = 0;
  int quest_id = 0;
  Time time_end = 0;
  int result = 0, completed = 0;
  COLUMNS("quests_local", quest_id, time_end, result, completed)
};
struct BigQuest {  // a quest whose prize was taken
  int id = 0;
  int big_quest_id = 0, status = 1;
  COLUMNS("big_quests", big_quest_id, status)
};
struct PremiumQuest {
  int id = 0;
  int big_quest_id = 0;
  int progress = 0;  // per cent; 101: its prize was taken
  COLUMNS("premium_quests", big_quest_id, progress)
};
struct Event {
  int id = 0;
  int event_id = 0;
  int showed = 0;  // days from the event's start to its latest announcement
  COLUMNS("events", event_id, showed)
};

class Quests : PlayerModule {
 public:
  Quests(Player&, store::Store&);

  store::Table<LocalQuest> quests_local;
  store::Table<BigQuest> big_quests;
  store::Table<PremiumQuest> premium_quests;
  store::Table<Event> events;

  // --- daily tasks (daily_tasks.cpp)
  struct DailyTask {
    const LocalQuest* row = nullptr;  // null: there is no task yet, or the prize of the last one was taken
    const dict::LocalQuest* dictRow = nullptr;
    int result = 0, progress = 0;  // `result`: counted so far; `progress`: per cent
  };
  DailyTask dailyTask() const;
  int startNextDailyTask();      // returns the id of the new row; 0: no task is left, or saving failed
  bool isDailyTaskOpen() const;  // the current task has time left, or its prize is waiting
  // Completes the task, and gives its reward and the daily prizes. Nullopt: its goal isn't reached, or saving
  // failed.
  std::optional<PrizeBoxes> takeDailyTaskPrize();
  void countVictory();
  void countKills(core::Family, int number);
  // For all other tasks. Adds one to the current task if it has these types.
  bool countForDailyTask(int missionType, int unitType = 0);

  // --- big quests
  // Call it when the player has made progress. `type`: id of a TaskKind, whose `tally` says how `value` is
  // counted.
  bool countForBigQuests(int type, std::int64_t value);
  void countLevel(int kind, int level);  // reports a building's level to countForBigQuests
  void updateBigQuests();
  bool startBigQuest(int questId);
  static bool countsEarlierProgress(int task);
  // For TaskKind::mission, the highest mission that the player has won. For a building's task, the building's
  // highest level. For other tasks, 0.
  std::int64_t earlierProgress(int task) const;
  // The progress in per cent, for display. Unfinished objectives count in part. A quest that hasn't begun has the
  // progress that it would begin with. 101: the prize of a premium quest was taken.
  int progressOf(const dict::BigQuest&) const;
  struct ObjectivePayment {
    Currency currency = Currency::balance;
    std::int64_t left = 0, amount = 0;  // what is missing, and how much of it the player can pay
    bool isOpen = false;                // the quest is running, and the player can pay something
  };
  ObjectivePayment objectivePayment(int questId, int type) const;
  // Pays for an objective, but never more than is missing.
  [[nodiscard]] bool payObjective(int questId, int type, std::int64_t amount);
  bool canTakeBigQuestPrize(const dict::BigQuest&) const;
  bool hasBigQuestPrize() const;
  [[nodiscard]] bool takeBigQuestPrize(int questId);
  GoodsList prizeOf(const dict::BigQuest&) const;
  // The big quests whose prize wasn't taken yet, including disabled quests.
  std::vector<const dict::BigQuest*> openBigQuests() const;
  std::vector<const dict::BigQuest*> offeredBigQuests(bool isPremium) const;
  struct Objective {
    int type = 0;
    std::int64_t value = 0;
    bool isDone = false;
  };
  struct QuestState {     // the state of the running quest; all premium quests share one state
    Time start_time = 0;  // 0: no quest has begun yet
    std::vector<Objective> objectives;
    std::int64_t value(int type) const;
  };
  QuestState bigQuestState(bool isPremium) const;
  Time endOf(const dict::BigQuest&) const;  // call it only for the running quest or a premium quest

  // --- events (quest_events.cpp)
  static constexpr int HERO_QUEST = 77;  // belongs to every event; is also offered without one
  struct Availability {
    bool isAvailable = true;
    int eventId = 0;  // the quest's event; for HERO_QUEST, the current event; 0: none
  };
  Availability availabilityOf(int questId) const;
  std::vector<int> questsOf(const dict::BigQuestEvent&) const;
  struct EventStatus {
    std::vector<int> quests;  // the event's own quests, and HERO_QUEST
    int percent = 0;          // completed quests, in per cent
    int questWithPrize = 0;   // id of a quest whose prize is waiting; 0: none
    int nextQuest = 0;        // id of the event's running quest, or of its first uncompleted one; 0: none
    Time end = 0;
  };
  EventStatus statusOf(const dict::BigQuestEvent&) const;
  // Called when the player enters the base. Returns the id of the event to announce, or 0, and saves that the
  // event was announced. Each event is announced at most once a day.
  int announceEvent();

 private:
  void resetBigQuest(int questId);
  bool hasMissionPack(const dict::BigQuest&) const;  // the player already has the mission pack of this quest
  Goods decoration(int id) const;
  Goods research(int id) const;
  // Ends the running quest if its time is over. Restarts the premium quests if their 30 days are over.
  void endExpiredQuests();
  void startPremiumPeriod();
  QuestState stateAtStart() const;  // of a quest that begins now: some earlier progress counts
  void countForRunning(int type, std::int64_t value);
  void countForPremium(int type, std::int64_t value);
  void updateRunningQuest();  // updates `current_global_mission_progress`
  bool updatePremiumQuests();
  // Dictionary ids; 0: there is none.
  int nextTask() const;
  int unfinishedSpecial() const;
  int nextSpecial() const;
  int missedTask() const;
  int nextOrdinary() const;
  int startTask(int dictId, Time duration);  // returns the id of the new row; 0: it wasn't saved
};

}
