// The dictionary's rows for quests, events, products and offers.
#pragma once
#include <string>
#include <vector>

#include "store/columns.h"

namespace store::dict {

struct LocalQuest {
  int id = 0;
  int special = 0;                   // 0: an ordinary quest; otherwise its number among the special ones
  std::string date_start, date_end;  // "31 12 2026"; empty for ordinary quests
  int time = 0;                      // seconds that it lasts
  // The progress of produceUnit is in player::LocalQuest, that of the others in settings.
  enum { winBattles = 1, destroyFamily, produceUnit, MISSION_TYPES };
  int mission_type = 0, mission_count = 0;
  int unit_type = 0;  // the family to destroy, or the unit to produce
  Localised text;     // "#" stands for the count
  enum { units = 1, medals, gadgets };
  int reward_type = 0, reward_id = 0, reward_count = 0;
  int mission_number = 0;
  COLUMNS("quests_local", special, date_start, date_end, time, mission_type, mission_count, unit_type, text,
          reward_type, reward_id, reward_count, mission_number)
};

struct BigQuest {
  int id = 0;
  int type = 1;  // 2: quests of this type are offered one after another
  int is_premium = 0, is_enabled = 1;
  int time = 0;  // days to complete the quest; unused if `is_premium`
  enum {
    baseExtension = 1,
    oilRig,
    missionPack,
    medals,
    general,  // for `general`, `reward`, `units` and `research`, `prize_number` is a dictionary id
    reward,
    thirdReward,
    units,
    steel,
    coins,
    soldiers,
    research,
    giftBuilding,
    warehouse,
    gadget = 100  // plus the gadget's dictionary id; `prize_number` is the number of uses
  };
  int prize_type = 0, prize_number = 0;
  std::string pic;
  Localised name;
  COLUMNS("big_quests", type, is_premium, is_enabled, time, prize_type, prize_number, pic, name)
};
struct BigQuestTask {
  int id = 0;
  int big_quest_id = 0;
  int type = 0, target = 0;  // `type`: a row of big_quests_targets
  // Until this task is done, the ready army for online battles has these units. Empty: it has its usual ones.
  std::vector<int> unites;
  COLUMNS("big_quests_tasks", big_quest_id, type, target, unites)
};
struct BigQuestTarget {
  int id = 0;
  std::string field_name;  // the currency to pay in; the game uses TaskKind::currency instead
  std::string pic;
  Localised name;
  COLUMNS("big_quests_targets", field_name, pic, name)
};
struct BigQuestEvent {
  int id = 0;
  std::string quests_id;                // "1,2,5"
  std::string date_start, date_finish;  // "YYYY-MM-DD HH:MM:SS"
  std::string icon;
  Localised name;
  COLUMNS("big_quests_events", quests_id, date_start, date_finish, icon, name)
};

struct Product {
  int id = 0;
  std::string name, tag, extra;
  enum { forMoney = 1, forMedals, forGold };
  int type = forMoney;
  std::string purchase_id;  // the product's key in the app store
  // `price_1`: in medals or gold. `price_2`: for real money, the former price in dollars. `discount`: per
  // cent.
  double price_1 = 0, price_2 = 0, discount = 0;
  int subscr_days = 0, subscr_months = 0;
  int coins = 0, soldiers = 0, steel = 0, badges = 0, horns = 0, gold = 0;
  // Ids, and how many of each: units, gadgets, parts of a building, days with a general.
  std::vector<int> units_id, units_num, gadgets_id, gadgets_num, buildings_id, buildings_num, generals_id,
      generals_num;
  COLUMNS("products", name, tag, extra, type, purchase_id, price_1, price_2, discount, subscr_days,
          subscr_months, coins, soldiers, steel, badges, horns, gold, units_id, units_num, gadgets_id,
          gadgets_num, buildings_id, buildings_num, generals_id, generals_num)
};

struct SpecialOffer {
  int id = 0;
  int type = 0;        // player::Offer::Type
  int product_id = 0;  // 0: chosen by `type`
  std::string date_start, date_end;
  int sort = 0;     // position in the series of offers without a date
  int mission = 0;  // offered after this mission
  int unit_id = 0, unit_number = 0, gadget_id = 0, gadget_number = 0, building_id = 0, building_number = 0;
  int general_id = 0, ganeral_dates_num = 0;  // ganeral_dates_num: days that the general serves
  COLUMNS("special_offer", type, product_id, date_start, date_end, sort, mission, unit_id, unit_number,
          gadget_id, gadget_number, building_id, building_number, general_id, ganeral_dates_num)
};
struct SpecialEventText {
  int id = 0;
  int special_offer_id = 0;
  Localised name, date;
  COLUMNS("special_events_translation", special_offer_id, name, date)
};

struct PromoTarget {
  int id = 0;
  enum { purchase = 1, none, oncePerPlayer };
  int type = 0;
  Localised text;
  COLUMNS("promo_targets", type, text)
};
struct PromoPrizeType {
  int id = 0;
  enum { premiumDays = 1, coins, medals, steel, soldiers, general, units, horns };
  int type = 0;
  int dict_id = 0;
  Localised prize_name;
  COLUMNS("promo_prize_type", type, dict_id, prize_name)
};

}
