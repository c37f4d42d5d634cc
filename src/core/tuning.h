#pragma once
#include <array>
#include <span>
#include <string_view>
#include <vector>

#include "core/format.h"
#include "core/units.h"

namespace core {

// What a prize table may hold. A prize that names no id is drawn: see Wallet::draw.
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
  int id = 0;               // gadget, general, unit; 0: any row of the given type
  int type = 0;             // of the drawn row
  std::vector<int> rare;    // levels of rare_tanks, of which one is drawn
  std::vector<Kind> among;  // for random: the resources of which one is drawn
};
using Prizes = std::vector<PrizeItem>;

struct UnitCount {
  int id = 0, num = 0;
};

// The numbers by which economy, offers, opponent search, clans and prizes are balanced. Given to whoever
// needs it, so a test can hand in others.
struct Tuning {
  // medals to extend the base to size 1, 2, 3 ...; beyond the list each size costs `increase` more
  std::array<int, 7> base_extend_price = {0, 2, 2, 2, 3, 4, 5};
  int base_extend_increase = 1;
  int baseExtendPrice(int size) const;

  int pump_money_max = 50;  // each oil rig lifts the money and steel caps by this and its level's limit_up

  int mp_opponent_timeout = 180, mp_battle_delay = 30;  // s

  std::vector<int> hq_offer_missions = {2, 10, 15, 20, 25, 30}, tanks_offer_missions = {9, 18, 27};
  int tanks_offer_repeat = 30, premium_bonuses_repeat = 51;  // entries of the base
  std::vector<int> horns_wnd_show = {1, 2};                  // horns left

  int clan_coats_num = 19, clan_flags_num = 9, clan_create_price = 5;
  std::array<int, 3> gadgets_price = {1, 3, 5};  // medals: standard, silver, golden box

  int tanks_special_offer_time = DAY, tanks_special_offer_delay = DAY;  // s
  int free_premium_days = 2;
  int generals_active_time = 24;  // hours that one piece of a general prize serves

  std::vector<int> plane_as_tank = {unit::B_17, unit::HALIFAX, unit::SPITFIRE},
                   man_as_plane = {unit::C_47, unit::C_47_FULL, unit::C_54};  // never fly over the base

  std::vector<int> daily_bonus;                // unit of each day
  std::array<std::vector<int>, 6> rare_tanks;  // pools; [0] is level 1, the rarest

  // One slot of a hundred after an online victory.
  // The numbers grow with the headquarters but for medals and units.
  struct NetPrizes {
    struct Share {
      int prob, num;
    } recruits, steel, coins, medals, units;
    struct Pool {
      int from, to;  // headquarters levels; to 0: all above
      std::vector<int> units;
    };
    std::vector<Pool> ids;
  } net_prizes;

  struct ClanPrizes {
    std::vector<Prizes> royal, clans, superbowl, best, champ, stage, netplay;
  } clan_prizes;                     // by place
  std::array<Prizes, 4> top_prizes;  // places 1, 50, 100, 200

  struct Gift {
    PrizeItem::Kind kind;
    int num;
    std::vector<int> ids;
  };
  std::array<Gift, 3> gifts;  // the giver picks one id of each
  struct {
    int id, num;
  } gift_reward;  // the receiver gets this too

  std::vector<std::vector<UnitCount>> ready_army;  // one is drawn for the offer

  Tuning();
};

// Armies that the game proposes. An entry is a group of five units.
constexpr std::array BASE_ARMY_UNITS = {unit::REGIMENTAL_GUN, unit::T34_76, unit::RIFLEMAN,
                                        unit::SU_76,          unit::BT_5,   unit::ASSAULT_SOLDIER,
                                        unit::T34_76},
                     GERMAN_ARMY_UNITS = {unit::TIGER,  unit::PANTHER,      unit::GERMAN_RIFLEMAN,
                                          unit::STUG_3, unit::PANZERWERFER, unit::HUMMEL,
                                          unit::FLAK_36},
                     NOOB_ARMY_UNITS = {unit::RIFLEMAN, unit::KV_85,     unit::MATILDA, unit::BM_13,
                                        unit::PE_8,     unit::CHURCHILL, unit::AA_TRUCK};

// By family: room for those that an online battle lends, and three more groups of the heaviest units.
inline constexpr std::array ONLINE_WEIGHTS = {0, 100, 40, 85, 40};

struct ReadyArmy {
  int price = 0;           // steel
  std::vector<int> units;  // one of each group, up to seven
};
ReadyArmy baseArmy(int hqLevel);                // pack of an online battle
int freeGroups(int hqLevel);                    // that it lends to everybody, the first of BASE_ARMY_UNITS
constexpr int OWN_ARMY = 10;                    // level of the headquarters from which on one has his own
ReadyArmy missionArmy(int party, int mission);  // every mission of the campaign has one
ReadyArmy packMissionArmy(int mission);

}
