// The balancing numbers of economy, offers, matchmaking, clans and prizes.
#pragma once
#include <array>
#include <span>
#include <string_view>
#include <vector>

#include "core/format.h"
#include "core/units.h"

namespace core {

// An entry of a prize table. Wallet::draw turns it into goods, and draws what the entry leaves open.
struct PrizeItem {
  enum Kind {
    badge,
    coin,
    steel,
    soldier,
    horn,
    gadget,
    general,
    unit,
    rare_tank,
    remote,
    random
  } kind = badge;
  int num = 1;
  int id = 0;  // of a gadget, general or unit; 0: a random one whose type is `type`
  int type = 0;
  std::vector<int> rare;    // levels of rare_tanks to draw from
  std::vector<Kind> among;  // for random: resources to draw from
};
using Prizes = std::vector<PrizeItem>;

struct UnitCount {
  int id = 0, num = 0;
};

struct Tuning {
  // Medals to extend the base to size 1, 2, 3 ... After the end of the list each size costs
  // `base_extend_increase` more.
  std::array<int, 7> base_extend_price = {0, 2, 2, 2, 3, 4, 5};
  int base_extend_increase = 1;
  int baseExtendPrice(int size) const;

  // Each oil rig raises the limits of coins and steel by this number plus the `limit_up` of the rig's level.
  int pump_money_max = 50;

  // Seconds to search for an online opponent, and then to wait until the opponent's game joins the battle.
  int mp_opponent_timeout = 180, mp_battle_delay = 30;

  std::vector<int> hq_offer_missions = {2, 10, 15, 20, 25, 30}, tanks_offer_missions = {9, 18, 27};
  int tanks_offer_repeat = 30, premium_bonuses_repeat = 51;  // visits to the base between two offers
  // The player pays a horn to end a wait. With these numbers of horns left, the game always asks for
  // a confirmation.
  std::vector<int> horns_wnd_show = {1, 2};

  int clan_coats_num = 19, clan_flags_num = 9, clan_create_price = 5;
  std::array<int, 3> gadgets_price = {1, 3, 5};  // medals for the standard, silver and golden box

  // Seconds that a special offer lasts, and seconds before it begins.
  int tanks_special_offer_time = DAY, tanks_special_offer_delay = DAY;
  int free_premium_days = 2;
  int generals_active_time = 24;  // hours; for a general, PrizeItem::num is multiplied by this

  // Planes that the base doesn't show when they leave the airfield.
  std::vector<int> plane_as_tank = {unit::B_17, unit::HALIFAX, unit::SPITFIRE},
                   man_as_plane = {unit::C_47, unit::C_47_FULL, unit::C_54};

  std::vector<int> daily_bonus;                // units of a player's first, second ... daily bonus
  std::array<std::vector<int>, 6> rare_tanks;  // lists to draw from; [0] is level 1, the rarest

  // The prize wheel after an online battle. `prob`: the chance in per cent. `num`: the amount; recruits,
  // steel and coins are multiplied by the headquarters' level.
  struct NetPrizes {
    struct Share {
      int prob, num;
    } recruits, steel, coins, medals, units;
    struct Pool {
      int from, to;  // headquarters levels; `to` 0: no upper limit
      std::vector<int> units;
    };
    std::vector<Pool> ids;
  } net_prizes;

  struct ClanPrizes {
    std::vector<Prizes> royal, clans, superbowl, best, champ, stage, netplay;
  } clan_prizes;  // by place, from the first; `stage` and `netplay`: the same prizes for all
  // For place 1 by victories of the day, and for the best 50, 100 and 200 players. A player also gets the
  // prizes that follow their own in this list.
  std::array<Prizes, 4> top_prizes;

  struct Gift {
    PrizeItem::Kind kind;
    int num;
    std::vector<int> ids;
  };
  std::array<Gift, 3> gifts;  // three parts of each present; the sender chooses one id for each part
  struct {
    int id, num;
  } gift_reward;  // the fourth part of each present: an award

  // After two or more lost online battles in a row, the game offers one of these armies for sale.
  std::vector<std::vector<UnitCount>> ready_army;

  Tuning();
};

// Armies for online battles that players needn't build. Each entry is a group of five units.
constexpr std::array BASE_ARMY_UNITS = {unit::REGIMENTAL_GUN, unit::T34_76, unit::RIFLEMAN,
                                        unit::SU_76,          unit::BT_5,   unit::ASSAULT_SOLDIER,
                                        unit::T34_76},
                     GERMAN_ARMY_UNITS = {unit::TIGER,  unit::PANTHER,      unit::GERMAN_RIFLEMAN,
                                          unit::STUG_3, unit::PANZERWERFER, unit::HUMMEL,
                                          unit::FLAK_36},
                     NOOB_ARMY_UNITS = {unit::RIFLEMAN, unit::KV_85,     unit::MATILDA, unit::BM_13,
                                        unit::PE_8,     unit::CHURCHILL, unit::AA_TRUCK};

// Weight limits of an army in online battles, by Family. The groups from freeGroups() count, too.
inline constexpr std::array ONLINE_WEIGHTS = {0, 100, 40, 85, 40};

// An army that players hire for one battle.
struct ReadyArmy {
  int price = 0;           // steel for a mission, coins for an online battle
  std::vector<int> units;  // the unit of each group, up to seven
};
ReadyArmy baseArmy(int hqLevel);  // the ready army for online battles
int freeGroups(int hqLevel);  // online battles lend the player this many groups, the first of BASE_ARMY_UNITS
// From this headquarters level on, bots get other armies and play better.
constexpr int EXPERIENCED_LEVEL = 10;
ReadyArmy missionArmy(int party, int mission);
ReadyArmy packMissionArmy(int mission);

}
