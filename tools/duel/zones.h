#pragma once

namespace store {
class Dictionary;
}

// Battles for zones between the bot and somebody who sends everybody to the nearest foreign zone and calls what
// his zones have ready, with each ready army. He should win 40 to 60 of 100. False: with some army he doesn't.
bool fightForZones(const store::Dictionary&, int battles);
