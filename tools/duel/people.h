#pragma once

namespace store {
class Dictionary;
}

// Battles of two devices whose players do at random all that the orders offer, which bots never do: over good lines and
// bad ones, half of them for zones, half hunting a tank together. False: two devices ended differently, somebody was
// taken for a cheat, or too often units weren't the same for both though the line was good.
bool comparePeople(const store::Dictionary&, int battles);
