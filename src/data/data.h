#pragma once
#include <array>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/edition.h"
#include "core/format.h"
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
  std::function<Time()> now;            // calendar seconds
  core::Zone zone;                      // for offers and quests that run from one date to another
  std::uint64_t seed = 1;               // of what is drawn at random
  std::string commander = "Commander";  // name of a new player
  std::string hashKey;                  // of the row hashes; empty: rows aren't checked
  engine::Bus* bus = nullptr;           // hears of every change
};

// All that the game knows of its player, with the rules over it. Pure data: no picture, no window, no socket.
// Whoever shows or sends something asks here, and whoever changes something changes it here, in one
// transaction.
class Data {
 public:
  Data(Options, Dictionary, core::Tuning = {});
  ~Data();

  const core::Edition& edition;
  const core::Tuning tuning;
  const Dictionary dict;

 private:
  std::unique_ptr<Store> store;

 public:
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

  // Several changes that belong together: all of them are saved, or none. False: nothing was changed.
  bool transaction(const std::function<void()>& changes);

  Time now() const;

  // --- money and goods ---
  std::int64_t amount(Currency) const;
  bool canPay(const Price&) const;
  bool pay(const Price&);               // false and nothing taken when there is too little
  bool give(const GoodsList&);          // credits all of it or nothing; unknown ids are nothing
  GoodsList draw(const core::Prizes&);  // decides what is left to chance

  // --- buildings ---
  struct HQLimits {
    int building_copy_number = 0, buiding_at_the_same_time = 0, building_max_upgrade = 0, base_expansion = -1;
  };
  HQLimits calcHQLimits() const;
  struct HQLevel {
    int level = 0, building = 0;
  };  // the highest headquarters and its row
  HQLevel getHQLevel() const;
  int getMoneyLimit() const;  // caps `balance` and `steel`
  int getSteelLimit() const { return getMoneyLimit(); }
  struct WarehouseLimit {
    int total = 0, used = 0, free = 0, maxLevel = 1, maxNumber = 1;
  };
  WarehouseLimit getWarehouseLimit() const;
  Price getBuildingPrice(int dictBuildingId) const;
  std::string getBuildingPic(int buildingId) const;
  int getAvailableBaseExtensions() const;
  int addBuilding(int dictBuildingId, bool isPremium = false);
  Prebuilded getPrebuilded(int dictBuildingId) const;  // zeros when the player never got one
  Prebuilded addPrebuilded(int dictBuildingId, int count, int parts);
  bool removePrebuilded(int dictBuildingId);
  const Road* getBuildingRoad(int buildingId) const;
  const Road* getRoadByCell(RoadCell) const;
  std::vector<const Barrel*> getBuildingBarrels(int buildingId) const;

  // --- units ---
  std::vector<const Unit*> getBuildingUnits(int buildingId) const;
  std::vector<const Unit*> getBuildingUnits(int buildingId, int status) const;
  int addUnitsNumber(int dictUnitId, int number, int status = Unit::ready);

  // --- generals, gadgets, medals ---
  using Rates = std::array<int, 33>;  // points by skill; [0] is skill 1. Skills above 20 have no effect
  Rates currentGeneralRates(int unitId = 0) const;
  Rates currentGeneralRatesLocal(int unitId = 0) const;  // of gadgets alone
  const General* currentGeneral() const;
  void addGadgets(int dictGadgetId, int number, int generalId = 0);
  void processGadgets(bool isForced = false);  // one row per gadget
  void activateGeneral(int dictGeneralId, double hours);
  void addReward(int rewardId);
  struct Rank {
    const dict::MilitaryRank* row;
    std::string pic;
    int stars;
  };  // stars: 0 to 5 lit
  Rank getMilitaryRank(int stars) const;

  // --- campaign ---
  std::array<bool, 5> getMissionGoals(int mission, bool isPacked = false) const;
  std::vector<dict::Event> getMissionEvents(int mission, bool isPacked = false) const;
  const dict::MissionLimit* getMissionLimit(int mission) const;

  // --- quests and offers ---
  struct CurrentQuest {
    const LocalQuest* row = nullptr;
    const dict::LocalQuest* meta = nullptr;
    int progress = 0;
  };
  CurrentQuest getCurrentLocalQuest();  // no row: start the next one
  int addNextLocalQuest();
  int addNextSpecialOffer();
  struct CurrentOffer {
    SpecialOffer row;
    dict::SpecialOffer meta;
    dict::Product product;
  };
  std::optional<CurrentOffer> getCurrentSpecialOffer() const;
  std::vector<const dict::BigQuest*> getAvailableGlobalQuests() const;
  struct DailyBonus {
    int day = 1;
    bool isActive = false;
    std::int64_t timeLeft = 0;
  };
  DailyBonus getDailyBonusStatus() const;
};

}
