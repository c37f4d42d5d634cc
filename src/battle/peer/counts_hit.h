// Which device of an online battle counts a hit.
#pragma once
#include "battle/ids.h"

namespace battle {
struct Unit;
struct World;

// Whether this device counts a hit on a unit or, if `on` is null, on a building or mine. If it doesn't, it only
// shows the hit. The device that counts a hit reports the result (report.h). Fences break on both devices.
//   - Between two opponents, each device counts the hits on the other player's units. The blasts of a player's
//     shells, bombs and mines only count on this player's device. Direct shots at buildings count on both devices.
//   - Between two partners, both devices count everything, except that only the partner's device counts a blast of
//     their own side on the partner's units.
// `blastOf`: whose blast it is; none: a direct shot, or a mine of the level.
bool countsHit(const World&, const Unit* on, Side blastOf = Side::none);

}
