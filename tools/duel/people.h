#pragma once

namespace store {
class Dictionary;
}

// Battles of two devices whose players give random orders of all kinds, which bots never do. Half of the
// connections are bad. Half of the battles are for zones, half are hunts for a tank. Returns false if a
// battle ended differently on the two devices, or if units differed too often although the connection was good.
bool compareRandomBattles(const store::Dictionary&, int battles);
