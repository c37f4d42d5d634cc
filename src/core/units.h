// Names for the rows of the dictionary table `units` that rules need, such as the first army or mines. tuning.cpp
// names the units that only its lists need.
#pragma once

// These numbers never change, because saved games, levels and the games of other players contain them.
namespace core::unit {

constexpr int KV_1 = 2, SU_76 = 3, KV_85 = 4, T34_76 = 5, T34_85 = 6, RECRUIT = 9, GUN_45MM = 10, T_26 = 12,
              PZ_2 = 18, PANTHER = 21, TIGER = 22, ASSAULT_SOLDIER = 24, REGIMENTAL_GUN = 25,
              ANTI_TANK_RIFLEMAN = 28, SCOUT = 29, RIFLEMAN = 31, BM_13 = 33, RESERVIST = 38,
              INFANTRY_GUN = 40, MP40_GUNNER = 42, JU_87 = 44, HE_111 = 45, FLAK_36 = 50,
              GERMAN_RIFLEMAN = 51, STUG_3 = 52, IL_2 = 57, PE_8 = 58, PO_2 = 60, MATILDA = 62, MINE = 63,
              HEAVY_MINE = 64, LI_2 = 66, JU_52 = 67, AA_TRUCK = 70, PZ_38T = 71, PANZERWERFER = 72,
              ZEVO = 73, CHURCHILL = 76, HUMMEL = 81, PZ_1C = 83, SNOWMAN = 84, GROUND_GUN_88MM = 85,
              TRACTOR = 86, LOCOMOTIVE = 88, STUART = 98, LANDING_CRAFT = 111, MO_4 = 117, S_BOAT = 118,
              PT_BOAT = 120, KV_5 = 124, C_54 = 163, AMERICAN_RIFLEMAN = 164, MORTAR_60MM = 170;

}
