#pragma once

namespace store {
class Dictionary;
}

// Lets each army of a list in zones.cpp fight the bot for the five zones, `battles` times. The player's side
// sends all units to the nearest zone that it doesn't hold, and calls reinforcements. Prints how often each
// army wins. Returns false if an army wins too seldom or too often: most should win 40 to 60 %.
bool fightForZones(const store::Dictionary&, int battles);

// Lets simulated people who see the game for the first time fight their first three online battles. Prints how
// often they win. `first`: the first random seed.
void fightAsNewcomers(const store::Dictionary&, int people, int first);
