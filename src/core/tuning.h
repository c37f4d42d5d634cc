// The balancing numbers of economy, offers, matchmaking, clans and prizes.
#pragma once
#include <array>
#include <span>
#include <string_view>
#include <vector>

#include "core/format.h"
#include "core/kinds.h"
#include "core/units.h"

namespace core {

// An entry of a prize table. player::drawPrizes() turns it into goods, and chooses at random what the entry
// leaves open.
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
  std::vector<int> rare;    // for rare_tank: possible levels of the tank
  std::vector<Kind> among;  // for Kind::random: one of these is drawn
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

  // How many seconds a special offer lasts, and how many seconds pass before the next one begins.
  int tanks_special_offer_time = DAY, tanks_special_offer_delay = DAY;
  int free_premium_days = 2;
  int generals_active_time = 24;  // hours; for a general, PrizeItem::num is multiplied by this

  std::vector<int> daily_bonus;                // ids of the units in a player's first, second ... daily bonus
  std::array<std::vector<int>, 6> rare_tanks;  // kinds of units by level; [0] is level 1, the rarest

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

  std::array<std::vector<Prizes>, CONTESTS> contest_prizes;  // by Contest, then by place
  Prizes stage_prizes;                                       // for each stage of the cup that a player wins
  Prizes daily_prizes;  // for the first online victory of a day, and for a daily task
  // Prizes for the most online victories in a day: for the best player, the best 50, 100 and 200. The best
  // player gets all four prizes, the others of the best 50 get the last three, and so on.
  std::array<Prizes, 4> top_prizes;

  struct Gift {
    PrizeItem::Kind kind;
    int num;
    std::vector<int> ids;
  };
  std::array<Gift, 3> gifts;  // three of a present's four parts; the sender chooses one of the `ids` for each
  struct {
    int id, num;
  } gift_reward;  // the fourth part of each present, from the dictionary table `rewards`

  // After two or more lost online battles in a row, the game offers one of these armies for sale.
  std::vector<std::vector<UnitCount>> ready_army;

  Tuning();
};

// Ready-made armies for online battles. Each entry is a group of five units.
constexpr std::array GERMAN_ARMY_UNITS = {unit::TIGER,  unit::PANTHER,      unit::GERMAN_RIFLEMAN,
                                          unit::STUG_3, unit::PANZERWERFER, unit::HUMMEL,
                                          unit::FLAK_36},
                     BEGINNERS_ARMY_UNITS = {unit::RIFLEMAN, unit::KV_85,     unit::MATILDA, unit::BM_13,
                                             unit::PE_8,     unit::CHURCHILL, unit::AA_TRUCK};

// Weight limits of an army in online battles, by Family. The weight of free groups counts, too.
inline constexpr std::array ONLINE_WEIGHTS = {0, 100, 40, 85, 40};

// An army that players hire for one battle.
struct ReadyArmy {
  int price = 0;           // steel for a mission, coins for an online battle
  std::vector<int> units;  // the unit id of each group; up to seven groups
};
ReadyArmy baseArmy(int hqLevel);  // the ready army for online battles
// In an online battle, the player gets the first of these groups for free. freeGroups() returns how many.
inline constexpr std::array FREE_GROUPS = {unit::REGIMENTAL_GUN, unit::T34_76, unit::RIFLEMAN, unit::SU_76};
int freeGroups(int hqLevel);
// In this number of online battles, a new player meets easier bots, no sea map and no tank hunt.
constexpr int BEGINNER_BATTLES = 10;
// From this headquarters level on, bots get other armies and play better.
constexpr int EXPERIENCED_LEVEL = 10;

}
