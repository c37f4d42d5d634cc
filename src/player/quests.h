#pragma once
#include <vector>

#include "player/player_module.h"
#include "store/columns.h"
#include "store/dict_shop.h"
#include "store/goods.h"
#include "store/table.h"

namespace player {

struct TaskNote;

struct LocalQuest {  // the newest row is the current quest
  int id = 0;
  int quest_id = 0;
  Time time_end = 0;
  int result = 0, completed = 0;
  COLUMNS("quests_local", quest_id, time_end, result, completed)
};
struct BigQuest {  // its prize has been taken
  int id = 0;
  int big_quest_id = 0, status = 1;
  COLUMNS("big_quests", big_quest_id, status)
};
struct PremiumQuest {
  int id = 0;
  int big_quest_id = 0;
  int progress = 0;  // per cent; 101: prize taken
  COLUMNS("premium_quests", big_quest_id, progress)
};
struct Event {
  int id = 0;
  int event_id = 0;
  int showed = 0;  // day of the event on which it was last announced
  COLUMNS("events", event_id, showed)
};

// Tasks: one local quest at a time, big quests with several objectives, and timed events made of them.
class Quests : PlayerModule {
 public:
  Quests(Player&, store::Store&);

  store::Table<LocalQuest> quests_local;
  store::Table<BigQuest> big_quests;
  store::Table<PremiumQuest> premium_quests;
  store::Table<Event> events;

  // --- daily tasks (daily_tasks.cpp)
  struct CurrentQuest {
    const LocalQuest* row = nullptr;  // none: no quest yet, or its prize was taken
    const dict::LocalQuest* meta = nullptr;
    int result = 0, progress = 0;  // counted so far; per cent
  };
  CurrentQuest getCurrentLocalQuest() const;
  GoodsList rewardOf(const dict::LocalQuest&) const;
  int addNextLocalQuest();          // 0: none is to be had
  int addNextLocalQuestByNumber();  // the older rule: by `mission_number`, and a missed one comes again first
  bool finishLocalQuest();          // its prize is taken
  bool isLocalQuestOpen() const;    // it runs, or its reward waits: time takes nothing that was earned
  // One more for the current quest, if it asks for this and for such units. Victories and losses are counted by settings.
  bool countLocal(int missionType, int unitType = 0);
  bool takeOverLocalQuest();  // from the settings in which a former version kept it

  // --- big quests
  bool updateGlobalMission(int type, std::int64_t value);  // progress of big quests, by the type of a task
  void countLevel(int dictBuildingId, int level);          // the same, for a building that has risen
  // For Player::correctClock: tasks that a wrong date has moved or called off run on when it is put right.
  void goBack(Time by);
  void followDate(bool isOther);  // another one has come
  void endLapsed();               // tasks whose time is over
  void checkGlobalMissionCompleted();
  bool startGlobalMission(int questId);
  static bool isRemembered(int task);  // what was reached before a quest with such a task counts for it
  std::int64_t reachedBefore(int task) const;  // so much; else 0
  // In per cent, to be shown: half an objective counts, too. Of one that hasn't begun, what it would begin with. A
  // premium one whose prize was taken: 101.
  int progressOf(const dict::BigQuest&) const;
  struct ObjectivePayment {
    Currency currency = Currency::balance;
    std::int64_t left = 0, amount = 0;  // of the target; what the player can give of it
    bool isOpen = false;                // the quest runs, and there is something to pay
  };
  ObjectivePayment getObjectivePayment(int questId, int type) const;
  // Pays that much of an objective, never more than is left of it. The player has agreed to the amount.
  [[nodiscard]] bool payObjective(int questId, int type, std::int64_t amount);
  bool isGlobalMissionReached(const dict::BigQuest&) const;  // its prize can be taken
  bool hasGlobalMissionPrize() const;                        // of any quest
  [[nodiscard]] bool takeGlobalMissionPrize(int questId);
  GoodsList prizeOf(const dict::BigQuest&) const;                       // quest_prizes.cpp
  std::vector<const dict::BigQuest*> getAvailableGlobalQuests() const;  // whose prize wasn't taken
  std::vector<const dict::BigQuest*> getOfferedGlobalQuests(bool isPremium) const;  // that he may see now
  struct Objective {
    int type = 0;
    std::int64_t value = 0;
    bool isDone = false;
  };
  struct QuestState {
    Time start_time = 0;  // 0: none runs
    std::vector<Objective> objectives;
    std::int64_t value(int type) const;
  };
  QuestState globalMission(bool isPremium) const;
  Time endOf(const dict::BigQuest&) const;  // of the time that a running one has

  // --- events (quest_events.cpp)
  static constexpr int HERO = 77;  // ends every event's list, and can be had at any time
  struct Availability {
    bool isAvailable = true;
    int eventId = 0;  // it belongs to
  };
  Availability isQuestAvailable(int questId) const;
  std::vector<int> questsOf(const dict::BigQuestEvent&) const;
  struct EventStatus {
    std::vector<int> quests;  // its own, and the one that ends every event's list
    int percent = 0;          // of them completed
    int waiting = 0;          // a quest whose prize waits
    int next = 0;             // the running one, else the first that isn't completed
    Time end = 0;
  };
  EventStatus getEventStatus(const dict::BigQuestEvent&) const;
  // The event to tell the player about as he enters the base, at most once a day; 0: none. He counts as told.
  int announceEvent();

 private:
  void resetGlobalMission(int questId);
  bool hasMissionPack(const dict::BigQuest&) const;  // its prize is one that he has
  Goods medal(int id) const;                         // as prizes that he hasn't yet
  Goods knowledge(int id) const;
  void doubt(bool isPremium, bool isRunning);  // the date, which moves a task or (not running) has ended it
  bool bringBack(const TaskNote&);
  void countForRunning(int type, std::int64_t value);
  void countForPremium(int type, std::int64_t value);
  void measureRunning();  // how much of it is done
  bool measurePremium();
  // Ids of the dictionary; 0: there is none.
  int nextLocalQuest() const;
  int unfinishedSpecial() const;
  int nextSpecial() const;
  int missedLocalQuest() const;
  int nextOrdinary() const;
  int startLocalQuest(int questId, Time duration);
};

}
