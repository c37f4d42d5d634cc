// Names for the rows of the dictionary table `units`.
#pragma once

// These numbers never change, because saved games, levels and the games of other players contain them.
namespace core::unit {

constexpr int IS_1 = 1, KV_1 = 2, SU_76 = 3, KV_85 = 4, T34_76 = 5, T34_85 = 6, MOTORCYCLE = 7,
              PPSH_GUNNER = 8, RECRUIT = 9, GUN_45MM = 10;
constexpr int BA_10 = 11, T_26 = 12, AA_GUN_37MM = 13, ZIS_3 = 14, BT_5 = 15, ISU_152 = 16, MINE_TRUCK = 17,
              PZ_2 = 18, PZ_3 = 19, PZ_4 = 20;
constexpr int PANTHER = 21, TIGER = 22, KING_TIGER = 23, ASSAULT_SOLDIER = 24, REGIMENTAL_GUN = 25,
              AA_GUN_85MM = 26, ML_20 = 27, ANTI_TANK_RIFLEMAN = 28, SCOUT = 29, MORTAR_82MM = 30;
constexpr int RIFLEMAN = 31, B_4 = 32, BM_13 = 33, MAXIM_GUNNER = 34, HETZER = 35, JAGDPANTHER = 36,
              STURMTIGER = 37, MILITIAMAN = 38, PAK_40 = 39, INFANTRY_GUN = 40;
constexpr int GERMAN_MOTORCYCLE = 41, MP40_GUNNER = 42, STAFF_CAR = 43, JU_87 = 44, HE_111 = 45, OFFICER = 46,
              GERMAN_MINE_TRUCK = 47, GRENADIER = 48, SFH_18 = 49, FLAK_36 = 50;
constexpr int GERMAN_RIFLEMAN = 51, STUG_3 = 52, SU_122 = 53, SU_57 = 54, SU_85 = 55, SCOUT_CAR = 56,
              IL_2 = 57, PE_8 = 58, PANZERFAUST_SOLDIER = 59, PO_2 = 60;
constexpr int MORTAR_80MM = 61, MATILDA = 62, MINE = 63, HEAVY_MINE = 64, YAK_9 = 65, LI_2 = 66, JU_52 = 67,
              M40 = 68, OBJECT_279 = 69, AA_TRUCK = 70;
constexpr int PZ_38T = 71, PANZERWERFER = 72, ZEVO = 73, SNIPER = 74, CRUSADER = 75, CHURCHILL = 76,
              BS_3 = 77, OT_34 = 78, JEEP = 79, GERMAN_SNIPER = 80;
constexpr int HUMMEL = 81, MG42_GUNNER = 82, PZ_1C = 83, SNOWMAN = 84, GROUND_GUN_88MM = 85, TRACTOR = 86,
              MARINE = 87, LOCOMOTIVE = 88, COVERED_WAGON = 89, FLAT_WAGON = 90;
constexpr int ARMOURED_WAGON = 91, T_44 = 92, M26E4 = 93, PERSHING = 94, TP_7 = 95, T30 = 96, BM_13N = 97,
              STUART = 98, BISON = 99, FT_17 = 100;
constexpr int LOCUST = 101, SDKFZ_232 = 102, BISHOP = 103, LEOPARD = 104, T_28 = 105, COMET = 106, M60 = 107,
              M10 = 108, M48 = 109, SDKFZ_7_AA = 110;
constexpr int LANDING_CRAFT = 111, M3_GUN = 112, SHERMAN = 113, CROMWELL = 114, LEE = 115, CHAFFEE = 116,
              MO_4 = 117, S_BOAT = 118, SHERMAN_E8 = 119, PT_BOAT = 120;
constexpr int ELEFANT = 121, JAGDTIGER = 122, IS_3 = 123, KV_5 = 124, KV_2 = 125, B_17 = 126, PAK_44 = 127,
              GERMAN_FLAMETHROWER = 128, COMMAND_TANK = 129, KARL = 130;
constexpr int BERGEPANTHER = 131, RADIO_HALFTRACK = 132, FLAME_HALFTRACK = 133, GERMAN_HALFTRACK = 134,
              HS_129 = 135, M3A1 = 136, M2_HALFTRACK = 137, M3_HALFTRACK = 138, GREYHOUND = 139,
              DEERHOUND = 140;
constexpr int STAGHOUND = 141, BOARHOUND = 142, RHINO = 143, AMBULANCE = 144, PARATROOPER = 145,
              MINE_HALFTRACK = 146, M39 = 147, GUN_57MM = 148, M16 = 149, M19 = 150;
constexpr int M5 = 151, AA_GUN_90MM = 152, HOWITZER_105MM = 153, CALLIOPE = 154, GUN_155MM = 155,
              HOWITZER_8IN = 156, HOWITZER_240MM = 157, P_47 = 158, P_47_BOMBER = 159, C_47 = 160;
constexpr int C_47_FULL = 161, HALIFAX = 162, C_54 = 163, AMERICAN_RIFLEMAN = 164, THOMPSON_GUNNER = 165,
              RANGER = 166, BAR_GUNNER = 167, ENGINEER = 168, BAZOOKA_SOLDIER = 169, MORTAR_60MM = 170;
constexpr int AMERICAN_FLAMETHROWER = 171, SPITFIRE = 172, BF_109 = 173;

}

namespace core {
constexpr int UNITS = unit::BF_109;  // the greatest unit id
}
