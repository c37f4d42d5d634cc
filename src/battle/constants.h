// Constants of the battle rules. More of them stand in the files that use them.
#pragma once

namespace battle {

// Online battles, in seconds. MULTIPLAYER_TOTAL_TIME restarts when a flag begins to move. At its end, the
// battle is a draw if OnlineTerms::endsInDraw is set.
constexpr int MULTIPLAYER_TOTAL_TIME = 240;
constexpr int ZONE_HOLDING_TIME = 60, ZONE_REINFORCEMENT_TIME = 15, ZONE_REINFORCEMENT_TIME_FULL = 60;

// damage
constexpr float GUN_DAMAGE_RADIUS = 50, BOMB_DAMAGE_RADIUS = 50, MINE_DAMAGE_RADIUS = 300;
constexpr float LONG_RANGE_ARTILLERY_DAMAGE_RADIUS = 100;
constexpr float MAX_DAMAGE_FIRE_DISTANCE = 0.85f;  // full damage up to this share of a main gun's range
// With this value of BattleRules::groupRadius, most groups keep their shape when they move.
constexpr int DISPERSION_DIMENSIONS = 400;
constexpr float DAMAGE_PENALTY_IN_HOUSE = 0.99f;

// vision
constexpr float VISION_RATIO_FOR_HOUSES = 0.7f;
constexpr int VISIBLE_CELLS_AROUND_THE_TOWER = 20;
constexpr int SCOUT_PLANE_TIME = 210;  // s
constexpr int SCOUT_PLANE_VISION = 8;  // cells to each side

// soldiers
constexpr int SOLDIERS_CROUCHING_TIME_AFTER_SHOT = 5;  // s
constexpr float SOLDIERS_CROUCHING_PENALTY_ON_DAMAGE = 0.8f, SOLDIERS_CROUCHING_VISION_PENALTY = 0.75f;
constexpr int SOLDIERS_IDLE_TIME = 30;  // s
constexpr float SOLDIERS_IDLE_ROTATION_CHANCE = 0.5f;
// A soldier's longest stop after a shot, in ms.
constexpr int SOLIDER_MACHINE_GUN_COOL_DOWN_TIME = 2000;

// others
constexpr int MINE_INSTALLING_TIME = 3000, TANK_PARALYZE_TIME = 5000;  // ms
constexpr int BURY_TIME = 10;  // s; how long a tank takes to dig itself in or out
constexpr float DISTANCE_BETWEEN_UNITS_FOR_SMASHING = 60;
constexpr int DEAD_BODIES = 10, CRATERS_ON_LEVEL = 20;
constexpr int FORMATION_STRETCH_CELLS = 8;
constexpr float EDITOR_UNIT_SPEED = 50;

}
