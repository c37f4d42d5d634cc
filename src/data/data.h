#pragma once
#include <array>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <vector>

#include "core/edition.h"
#include "core/format.h"
#include "core/random.h"
#include "core/tuning.h"
#include "data/dictionary.h"
#include "data/player_rows.h"
#include "data/prizes.h"
#include "data/settings.h"
#include "data/table.h"

namespace engine {
class Bus;
}

namespace data {

struct Options {
  std::filesystem::path file;  // general.db; empty: in memory
  const core::Edition& edition = core::edition(3);
  std::function<Time()> now;                  // calendar seconds
  core::Zone zone;                            // for offers and quests that run from one date to another
  std::uint64_t seed = 1;                     // of what is drawn by chance
  std::string commander = "Commander";        // name of a new player
  std::string country;                        // two letters
  std::string hashKey;                        // of the row hashes; empty: rows aren't checked
  bool isTrusting = false;                    // developers edit the file by hand: rows are read as they are
  std::function<void(std::string_view)> log;  // one line for each fault
  engine::Bus* bus = nullptr;                 // hears of every change: Changed<Row> and SettingChanged
};

// All that the game knows of its player, with the rules over it. Pure data:
// no picture, no window, no socket. Whoever shows or sends something asks here,
// and whoever changes something changes it here, in one transaction.
class Data {
  std::unique_ptr<Store> store;  // before the tables, which write through it

 public:
  Data(Options, Dictionary, core::Tuning = {});
  ~Data();

  const core::Edition& edition;
  const core::Tuning tuning;
  const Dictionary dict;
  const std::function<Time()> now;
  const core::Zone zone;
  const std::string country;  // in small letters, as flags are named
  core::Random random;

  // --- settings ---
  Settings settings;
  std::int64_t getSetting(NumberKey key) const { return settings.getSetting(key); }
  const std::string& getText(TextKey key) const { return settings.getText(key); }
  bool setSetting(NumberKey key, std::int64_t value) { return settings.setSetting(key, value); }
  bool setSetting(TextKey key, std::string_view value) { return settings.setSetting(key, value); }
  bool addSettingValue(NumberKey key, std::int64_t value) { return settings.addSettingValue(key, value); }

  // --- tables ---
  Table<Building> buildings;
  Table<Unit> units;
  Table<Research> researches;
  Table<Road> roads;
  Table<Barrel> barrels;
  Table<Prebuilded> prebuilded;
  Table<General> generals;
  Table<GeneralEnable> generals_enabled;
  Table<Gadget> gadgets;
  Table<Reward> rewards;
  Table<Goal> goals, pack_goals;
  Table<LocalQuest> quests_local;
  Table<BigQuest> big_quests;
  Table<PremiumQuest> premium_quests;
  Table<Event> events;
  Table<SpecialOffer> special_offers;
  Table<Promo> promo;
  Table<CachedImage> cached_images;
  Table<LevelCache> level_caches;
  Table<Rating> top_daily, top_month, top_total;
  Table<Notification> notifications;
  Table<QueuedPopup> popup_queue;

  // Several changes that belong together: all of them are saved, or none. The steps answer false to take back
  // what they did. False: nothing was changed.
  bool transaction(const std::function<bool()>& steps);
  // Rows that failed their check at the start. They are neither read nor written.
  const std::vector<DamagedRow>& damaged() const;

  // --- money and goods (wallet.cpp) ---
  std::int64_t amount(Currency) const;
  std::int64_t missing(const Price&) const;  // 0: the player can pay
  bool pay(const Price&);                    // false and nothing taken when there is too little
  bool give(const GoodsList&);               // all of it or nothing; an unknown id is nothing
  GoodsList goodsOf(const dict::Product&) const;
  // Decides what a prize table leaves to chance. `remote`: what the server adds where the table says so.
  GoodsList draw(const core::Prizes&, const GoodsList& remote = {});
  bool isPremium() const { return getSetting("premium_end") > now(); }
  struct UserData {  // the player as others see him in lists
    std::string name, flag;
    std::int64_t avatar, online_wins, leadership, clan_id, rating_in_clan, royal_wins;
  };
  UserData getUserData() const;

  // --- buildings (base.cpp) ---
  struct HQLimits {
    int building_copy_number = 0, buiding_at_the_same_time = 0;  // summed over all headquarters
    int building_max_upgrade = 0;                                // of the best one
    int base_expansion = -1;  // of the best one, and one more for each further headquarters
  };
  HQLimits calcHQLimits() const;
  struct HQLevel {  // the highest headquarters and its row
    int level = 0, building = 0;
  };
  HQLevel getHQLevel() const;
  int highestLevel(int dictBuildingId) const;  // 0: there is none
  int getMoneyLimit() const;                   // caps `balance` and `steel`
  int getSteelLimit() const { return getMoneyLimit(); }
  struct WarehouseLimit {
    int total = 0, used = 0, free = 0, maxLevel = 1, maxNumber = 1;
  };
  WarehouseLimit getWarehouseLimit() const;
  Price getBuildingPrice(int dictBuildingId) const;
  std::string getBuildingPic(int buildingId) const;
  int getAvailableBaseExtensions() const;
  struct LevelBonus {  // per cent by which a factory of this level works faster; what the next level adds
    double percent = 0, percentNext = 0;
  };
  static LevelBonus calcBuildingLevel(int level);
  static int productionTime(int seconds, int buildingLevel);

  int addBuilding(int dictBuildingId, bool isPremium = false);
  Prebuilded getPrebuilded(int dictBuildingId) const;  // zeros when the player never got one
  bool addPrebuilded(int dictBuildingId, int count, int parts);
  bool removePrebuilded(int dictBuildingId);  // spends a whole one
  const Road* getBuildingRoad(int buildingId) const;
  const Road* getRoadByCell(RoadCell) const;
  struct BarrelList : std::vector<const Barrel*> {
    int total_value = 0;  // coins in all of them
  };
  BarrelList getBuildingBarrels(int buildingId) const;
  bool emptyBarrels(int buildingId);
  std::vector<const Building*> getAllWarehouses() const;

  // --- units (base.cpp) ---
  std::vector<const Unit*> getAllUnits(int status) const;
  std::vector<const Unit*> getBuildingUnits(int buildingId, std::optional<int> status = {}) const;
  int addUnitsNumber(int dictUnitId, int number, int status = Unit::ready);

  // --- generals, gadgets, medals (generals.cpp) ---
  using Rates = std::array<int, 20>;  // points by skill; [0] is skill 1
  Rates currentGeneralRates(int unitId = 0) const;
  Rates currentGeneralRatesLocal(int unitId = 0) const;  // of gadgets alone
  Rates ratesOfGadgets(const General&, int unitId = 0) const;
  const General* currentGeneral() const { return generals.find(int(getSetting("current_general"))); }
  bool addGadgets(int dictGadgetId, int uses, int generalId = 0);
  bool processGadgets(bool isForced = false);  // one row for each kind of gadget
  bool activateGeneral(int dictGeneralId, double hours);
  bool addReward(int rewardId);
  struct Rank {
    const dict::MilitaryRank* row;
    std::string pic;
    int stars;  // 0 to 5 are lit
  };
  Rank getMilitaryRank(int stars) const;
  struct SkillValue {
    int skill;
    double percent;
  };
  // What a general of another player brings, by the points that the server tells for his 20 skills.
  std::vector<SkillValue> genGadgedInfluence(int dictGeneralId, const std::vector<int>& points) const;

  // Puts another general in command where the current one is gone or his service has ended, and clears spent
  // gadgets. Answers the row of the general who has earned a level-up, else 0.
  int checkGeneralLevelup();
  int levelupPoints(int generalId) const;  // points that a level-up gives him now
  int levelupGadget(int generalId);        // the gadget that comes with it, drawn once; 0: none
  // `skills`: one for each point that the player assigned; the other points go round the general's skills.
  bool applyLevelup(int generalId, const std::vector<int>& skills, int points);
  bool releaseGadgets(int generalId);  // back to the stock
  void consumeGeneral();               // a battle begins: each gadget of the current general wears by one

  // --- campaign (campaign.cpp) ---
  std::array<bool, 5> getMissionGoals(int mission, bool isPacked = false) const;
  std::map<int, int> getAllMissionGoalCount(bool isPacked = false) const;  // goals reached, by mission
  const dict::MissionLimit* getMissionLimit(int mission) const;
  bool getTutorialStepState(int step) const;  // true: that lesson has been given
  bool updateTutorialStepState(int step, bool state);
  struct Level {
    int reputation = 0, capacity = 0;  // experience that it takes; what the player may own then
  };
  struct PlayerLevel {
    int level = 1, next = 1;
    int nextCapacity = 1;  // the next level that lets him own more
  };
  // Finds the player's level by his experience and keeps it in the setting `level`.
  PlayerLevel getPlayerLevel(const std::vector<Level>&);

  // --- quests (quests.cpp) ---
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
  void countProduced(int dictUnitId);  // for quests that want units built

  void updateGlobalMission(int type, std::int64_t value);  // progress of big quests, by objective type
  void checkGlobalMissionTimeout();
  void checkGlobalMissionCompleted();
  bool startGlobalMission(int questId);
  GoodsList prizeOf(const dict::BigQuest&) const;
  // Pays as much of a pay objective (types 8 to 10) as is left of it and as the player has.
  struct ObjectivePayment {
    Currency currency = Currency::balance;
    std::int64_t left = 0, amount = 0;  // of the target; what the player can give of it
    bool isOpen = false;                // the quest runs, and there is something to pay
  };
  ObjectivePayment getObjectivePayment(int questId, int type) const;
  bool payObjective(int questId, int type);
  bool isGlobalMissionReached(const dict::BigQuest&) const;  // its prize can be taken
  bool hasGlobalMissionPrize() const;                        // of any quest
  bool takeGlobalMissionPrize(int questId);
  struct Availability {
    bool isAvailable = true;
    int eventId = 0;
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
  std::vector<const dict::BigQuest*> getAvailableGlobalQuests() const;  // whose prize wasn't taken
  std::vector<const dict::BigQuest*> getOfferedGlobalQuests(bool isPremium) const;  // those that he may see now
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

  // --- offers (offers.cpp) ---
  int addNextSpecialOffer();  // 0: none is to be had
  struct Offer {
    int type = 0;  // 1 to 8 of the dictionary; 101 premium ends, 102 a general leaves, 103 lost battles
    Time time_start = 0, time_end = 0;
    int used = 0;
    dict::Product product;
    const dict::SpecialOffer* meta = nullptr;
    const dict::General *general_1 = nullptr, *general_2 = nullptr;  // 102: who leaves, who may replace him
    std::vector<core::UnitCount> army;                               // 103
    int missions_num = 0;                                            // 7: missions in the pack
  };
  std::optional<Offer> getCurrentSpecialOffer() const;
  // What the base offers now. When an offer has ended, the next one is chosen and begins later.
  std::optional<Offer> defineSpecialOffer(bool isGoldShop);
  std::vector<const dict::Product*> getProducts(std::string_view tag) const;
  const dict::Product* getProduct(std::string_view name) const;
  // The store's key, which its price goes by, too: former subscribers buy units cheaper.
  std::string purchaseKey(const dict::Product&) const;
  struct DailyBonus {
    int day = 1;  // 1 to 70
    bool isActive = false;
    std::int64_t timeLeft = 0;
  };
  DailyBonus getDailyBonusStatus() const;

  // --- backup (backup.cpp) ---
  nlohmann::json makeBackup() const;
  bool restoreBackup(const nlohmann::json&);  // checks all of it, then replaces all of it

 private:
  void resetGlobalMission(int questId);
  void takeOverLocalQuest();
  int startLocalQuest(int questId, Time duration);
};

}
