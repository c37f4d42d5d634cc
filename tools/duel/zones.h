#pragma once

namespace store {
class Dictionary;
}

// Battles for zones between each ready-made army and the bot. The player's side sends all units to the
// nearest zone that it doesn't hold, and calls the units that its zones offer. It should win 40 to 60 % of
// the battles. Returns false if an army doesn't.
bool fightForZones(const store::Dictionary&, int battles);
