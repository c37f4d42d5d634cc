// The player's tasks: daily tasks, big quests with several objectives, and timed events.
#pragma once
#include <vector>

#include "player/player_module.h"
#include "store/columns.h"
#include "store/dict_shop.h"
#include "store/goods.h"
#include "store/table.h"

namespace player {

struct TaskNote;

struct LocalQuest {  // the newest row is the current task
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
  int showed = 0;  // day of the event on which it was announced last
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
  struct CurrentQuest {
    const LocalQuest* row = nullptr;  // null: there is no task yet, or its prize was taken
    const dict::LocalQuest* meta = nullptr;
    int result = 0, progress = 0;  // `result`: counted so far; `progress`: per cent
  };
  CurrentQuest getCurrentLocalQuest() const;
  GoodsList rewardOf(const dict::LocalQuest&) const;
  int addNextLocalQuest();        // 0: there is none
  bool finishLocalQuest();        // completes the task; the caller pays the prize
  bool isLocalQuestOpen() const;  // the task is running, or its prize is waiting
  // Adds one to the current task if it has these types. Tasks for victories and destroyed units are counted
  // in settings instead.
  bool countLocal(int missionType, int unitType = 0);
  bool takeOverLocalQuest();  // converts the settings in which an older version kept the task

  // --- big quests
  bool updateGlobalMission(int type, std::int64_t value);  // `type`: see TaskKind
  void countLevel(int dictBuildingId, int level);          // the same for a building that has reached a level
  // For Player::correctClock. Quests that a wrong date has moved or ended continue after the correction.
  // `by`: seconds that the date was set back.
  void goBack(Time by);
  void followDate(bool isOther);  // brings back quests that fit the date again; isOther: the date has jumped
  void endLapsed();               // ends quests whose time is over
  void checkGlobalMissionCompleted();
  bool startGlobalMission(int questId);
  static bool isRemembered(int task);          // progress from before the quest counts, too
  std::int64_t reachedBefore(int task) const;  // progress from before the quest; 0: none that counts
  // The progress in per cent, for display; unfinished objectives count in part. Quests that haven't begun
  // show what they would start with. 101: a premium prize was taken.
  int progressOf(const dict::BigQuest&) const;
  struct ObjectivePayment {
    Currency currency = Currency::balance;
    std::int64_t left = 0, amount = 0;  // what is missing, and how much of it the player can pay
    bool isOpen = false;                // the quest is running, and the player can pay something
  };
  ObjectivePayment getObjectivePayment(int questId, int type) const;
  // Pays for an objective, but never more than is missing.
  [[nodiscard]] bool payObjective(int questId, int type, std::int64_t amount);
  bool isGlobalMissionReached(const dict::BigQuest&) const;  // its prize can be taken
  bool hasGlobalMissionPrize() const;                        // at least one prize is waiting
  [[nodiscard]] bool takeGlobalMissionPrize(int questId);
  GoodsList prizeOf(const dict::BigQuest&) const;
  std::vector<const dict::BigQuest*> getAvailableGlobalQuests() const;  // quests whose prize wasn't taken
  std::vector<const dict::BigQuest*> getOfferedGlobalQuests(bool isPremium) const;
  struct Objective {
    int type = 0;
    std::int64_t value = 0;
    bool isDone = false;
  };
  struct QuestState {
    Time start_time = 0;  // 0: no quest was ever started
    std::vector<Objective> objectives;
    std::int64_t value(int type) const;
  };
  QuestState globalMission(bool isPremium) const;
  Time endOf(const dict::BigQuest&) const;  // when the running quest's time is over

  // --- events (quest_events.cpp)
  static constexpr int HERO = 77;  // the last quest of every event; it is also offered without an event
  struct Availability {
    bool isAvailable = true;
    int eventId = 0;  // the event to which the quest belongs
  };
  Availability isQuestAvailable(int questId) const;
  std::vector<int> questsOf(const dict::BigQuestEvent&) const;
  struct EventStatus {
    std::vector<int> quests;  // the event's own quests, and HERO
    int percent = 0;          // completed quests, in per cent
    int waiting = 0;          // a quest whose prize is waiting
    int next = 0;             // the running quest, or the first one that isn't completed
    Time end = 0;
  };
  EventStatus getEventStatus(const dict::BigQuestEvent&) const;
  // Returns the event to announce when the player enters the base, and notes that it was announced. Each
  // event is announced at most once a day. 0: none.
  int announceEvent();

 private:
  void resetGlobalMission(int questId);
  bool hasMissionPack(const dict::BigQuest&) const;  // the player already has the mission pack of this quest
  Goods medal(int id) const;                         // the prize, or another one if the player has it already
  Goods knowledge(int id) const;
  // Notes a quest before a new date changes it. `isRunning`: the quest goes on; false: the new date ends it.
  void doubt(bool isPremium, bool isRunning);
  bool bringBack(const TaskNote&);
  void countForRunning(int type, std::int64_t value);
  void countForPremium(int type, std::int64_t value);
  void measureRunning();  // computes the progress of the running quest
  bool measurePremium();
  // Dictionary ids; 0: there is none.
  int nextLocalQuest() const;
  int unfinishedSpecial() const;
  int nextSpecial() const;
  int missedLocalQuest() const;
  int nextOrdinary() const;
  int startLocalQuest(int questId, Time duration);  // returns the id of the new row; 0: it wasn't saved
};

}
