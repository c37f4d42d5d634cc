// Constants that several files need.
#pragma once

namespace battle {

constexpr int ZONE_HOLDING_TIME = 60, ZONE_REINFORCEMENT_TIME_FULL = 60;  // seconds
constexpr int EARLIEST_DEFEAT = 30;  // s; no army takes all zones sooner, unless the program was changed
constexpr int MINE_INSTALLING_TIME = 3000;  // ms
constexpr float BOMB_DAMAGE_RADIUS = 50;
constexpr float MAX_DAMAGE_FIRE_DISTANCE = 0.85f;  // full damage up to this share of a main gun's range

}
