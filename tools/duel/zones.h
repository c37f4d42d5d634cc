#pragma once

namespace store {
class Dictionary;
}

// Battles for zones between each ready-made army and the bot. The player's side sends all units to the
// nearest zone that it doesn't hold, and calls the units that its zones offer. Most armies should win 40 to
// 60 % of the battles; zones.cpp has the ranges of the others. Returns false if an army is out of its range.
bool fightForZones(const store::Dictionary&, int battles);
