#include "core/tuning.h"

#include <algorithm>

#include "core/units.h"

namespace core {

using namespace unit;

namespace {

// Rows of the dictionary table `units` that only these lists name.
constexpr int IS_1 = 1, ISU_152 = 16, PZ_4 = 20, KING_TIGER = 23, MORTAR_82MM = 30, B_4 = 32, HETZER = 35,
              JAGDPANTHER = 36, STURMTIGER = 37, PAK_40 = 39, GERMAN_MINE_TRUCK = 47, GRENADIER = 48,
              SU_122 = 53, SU_85 = 55, PANZERFAUST_SOLDIER = 59, M40 = 68, OBJECT_279 = 69, CRUSADER = 75,
              BS_3 = 77, T_44 = 92, M26E4 = 93, PERSHING = 94, T30 = 96, BM_13N = 97, LEOPARD = 104,
              T_28 = 105, COMET = 106, M60 = 107, M10 = 108, M48 = 109, SDKFZ_7_AA = 110, SHERMAN = 113,
              LEE = 115, SHERMAN_E8 = 119, ELEFANT = 121, JAGDTIGER = 122, IS_3 = 123, KV_2 = 125, B_17 = 126,
              PAK_44 = 127, GERMAN_FLAMETHROWER = 128, COMMAND_TANK = 129, KARL = 130, BERGEPANTHER = 131,
              RADIO_HALFTRACK = 132, FLAME_HALFTRACK = 133, GERMAN_HALFTRACK = 134, HS_129 = 135,
              CALLIOPE = 154, THOMPSON_GUNNER = 165;

using Item = PrizeItem;

Item resource(Item::Kind kind, int num) { return {kind, num}; }
Item drawn(Item::Kind kind, int num, int type) { return {.kind = kind, .num = num, .type = type}; }
Item rareTanks(int num, std::vector<int> levels) {
  return {.kind = Item::rare_tank, .num = num, .rare = std::move(levels)};
}
Item anyResource(int num) {
  return {.kind = Item::random, .num = num, .among = {Item::coin, Item::steel, Item::soldier}};
}

// Prizes by place. The winner gets `first` medals, the following places get fewer.
std::vector<Prizes> byPlace(int places, int first) {
  std::vector<Prizes> table;
  for (int place = 1; place <= places; ++place) {
    const int level = std::min(1 + place / 2, 6);
    table.push_back({resource(Item::badge, std::max(first / place, 1)),
                     rareTanks(std::max(6 - place, 1), {level}),
                     anyResource(std::max(200 / place, 20)),
                     {.kind = Item::remote}});
  }
  return table;
}

}

int Tuning::baseExtendPrice(int size) const {
  const int listed = int(base_extend_price.size());
  if (size < 1) return 0;
  return size <= listed ? base_extend_price[std::size_t(size - 1)]
                        : base_extend_price.back() + base_extend_increase * (size - listed);
}

constexpr int UNIT_OF_THE_DAY[] = {
    T_28,
    TIGER,
    LEOPARD,
    KV_85,
    KING_TIGER,
    CHURCHILL,
    JAGDPANTHER,
    COMET,
    STURMTIGER,
    M26E4,
    T30,
    M60,
    COMET,
    M48,
    SHERMAN_E8,
    M26E4,
    T30,
    ELEFANT,
    JAGDTIGER,
    IS_3,
    KV_5,
    KV_2,
    GROUND_GUN_88MM,
    PANZERFAUST_SOLDIER,
    COMET,
    STURMTIGER,
    M26E4,
    T30,
    M60,
    COMET,
    M48,
    FLAK_36,
    M26E4,
    T30,
    B_17,
    KING_TIGER,
    PAK_44,
    GERMAN_FLAMETHROWER,
    SHERMAN_E8,
    ELEFANT,
    JAGDTIGER,
    IS_3,
    KV_5,
    KV_2,
    B_17,
    PAK_44,
    GERMAN_FLAMETHROWER,
    COMMAND_TANK,
    KARL,
    BERGEPANTHER,
    RADIO_HALFTRACK,
    FLAME_HALFTRACK,
    GERMAN_HALFTRACK,
    KV_2,
    GERMAN_HALFTRACK,
    ELEFANT,
    GERMAN_HALFTRACK,
    KARL,
    RADIO_HALFTRACK,
    FLAME_HALFTRACK,
    GERMAN_HALFTRACK,
    HS_129,
    GERMAN_FLAMETHROWER,
    M48,
    ELEFANT,
    KV_2,
    B_17,
    KARL,
    ISU_152,
    KING_TIGER,
};

Tuning::Tuning()
    : daily_bonus(std::begin(UNIT_OF_THE_DAY), std::end(UNIT_OF_THE_DAY)),
      rare_tanks{{{IS_3, JAGDTIGER, M60, M48, STURMTIGER, T30, KV_5, M26E4, ISU_152, OBJECT_279},
                  {KING_TIGER, JAGDPANTHER, STURMTIGER, PERSHING, B_17, BM_13N, KV_2, ELEFANT},
                  {KV_85, IS_1, M40, CHURCHILL, COMET, T_44, FLAK_36, SU_122, BM_13, SHERMAN_E8, B_4,
                   GERMAN_HALFTRACK, BERGEPANTHER},
                  {KV_1, PANTHER, TIGER, ANTI_TANK_RIFLEMAN, BM_13, STUG_3, PERSHING, LI_2, M10, MATILDA},
                  {STUART, SU_85, HETZER, MORTAR_82MM, PANZERFAUST_SOLDIER, HE_111, SU_122, PANTHER, MATILDA,
                   CRUSADER, T_28, LEOPARD},
                  {PZ_38T, SDKFZ_7_AA, PZ_4, SU_76, HUMMEL, T34_76, GRENADIER, PE_8, GERMAN_RIFLEMAN,
                   GERMAN_MINE_TRUCK, BS_3, HETZER, SHERMAN, STUG_3, LEE}}} {
  net_prizes = {
      .recruits = {30, 10},
      .steel = {25, 12},
      .coins = {25, 15},
      .medals = {5, 3},
      .units = {15, 2},
      // The prizes of clans go through these lists, too (levelOf() in server/clans.cpp). They mustn't get much
      // worse from one level to the next.
      .ids = {{0, 4, {RIFLEMAN, T_26, GUN_45MM, PAK_40, STUG_3, LEE, GERMAN_RIFLEMAN, AMERICAN_RIFLEMAN}},
              {5, 9, {T34_76, PZ_4, SHERMAN, SU_76, SDKFZ_7_AA, GRENADIER, PANZERWERFER, BM_13}},
              {10, 19, {T34_85, FLAK_36, SHERMAN_E8, SU_85, HETZER, CHURCHILL, PANTHER, SU_122}},
              {20, 0, {IS_1, KING_TIGER, PERSHING, JAGDPANTHER, COMET, KV_2, B_17, ELEFANT}}}};

  const auto prizesOf = [this](Contest contest) -> auto& { return contest_prizes[std::size_t(contest)]; };
  prizesOf(Contest::leadersWar) = byPlace(10, 30);
  prizesOf(Contest::clanWar) = byPlace(5, 20);
  prizesOf(Contest::superClanWar) = byPlace(3, 50);
  prizesOf(Contest::best) = byPlace(10, 100);
  prizesOf(Contest::cup) = {
      {resource(Item::badge, 100), drawn(Item::general, 5, 3), rareTanks(5, {1}), {.kind = Item::remote}}};
  stage_prizes = {resource(Item::badge, 2), drawn(Item::gadget, 1, 2), rareTanks(2, {3, 4})};
  daily_prizes = {anyResource(50), rareTanks(1, {5, 6}), drawn(Item::gadget, 1, 3)};
  top_prizes = {Prizes{rareTanks(10, {1})}, Prizes{rareTanks(7, {2})}, Prizes{rareTanks(5, {3})},
                Prizes{resource(Item::badge, 3)}};

  gifts = {Gift{Item::gadget, 3, {1, 7, 13, 17, 21, 25, 27}},
           Gift{Item::unit, 5, {KV_85, TIGER, CHURCHILL, COMET, SHERMAN_E8, KV_2}},
           Gift{Item::general, 3, {28, 29, 31, 32}}};
  gift_reward = {3, 1};

  ready_army = {{{T34_76, 10}, {RIFLEMAN, 15}, {KV_85, 5}, {BM_13, 5}},
                {{PANTHER, 10}, {GERMAN_RIFLEMAN, 15}, {TIGER, 5}, {PANZERWERFER, 5}},
                {{SHERMAN, 10}, {THOMPSON_GUNNER, 15}, {SHERMAN_E8, 5}, {CALLIOPE, 5}}};
}

ReadyArmy baseArmy(int hqLevel) {
  const int level = std::clamp(hqLevel, 1, 20);
  return {25 * level, {REGIMENTAL_GUN, level < 10 ? T34_76 : T34_85, RIFLEMAN, SU_85, IL_2, T34_76, KV_1}};
}

int freeGroups(int hqLevel) { return hqLevel >= 10 ? 2 : hqLevel >= 7 ? 3 : 4; }

}
