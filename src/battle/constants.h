// Constants that several files need.
#pragma once

namespace battle {

constexpr int ZONE_HOLDING_TIME = 60, ZONE_UNITS_TIME = 60;  // seconds
constexpr int EARLIEST_DEFEAT = 30;  // s; no army takes all zones sooner, unless the program was changed
constexpr int MINE_LAYING_MS = 3000;
constexpr float BOMB_DAMAGE_RADIUS = 50;
constexpr float FULL_DAMAGE_RANGE_SHARE = 0.85f;  // full damage up to this share of a main gun's range

}
