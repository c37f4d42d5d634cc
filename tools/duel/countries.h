#pragma once

namespace store {
class Dictionary;
}

// Online battles between equal players of different countries, whose armies cost the same: early, middle and late.
// Each country should win 45 to 55 of 100 against each other one, and the host 46 to 54. False: one doesn't.
// Also tells which squads win most for their country: somebody will find out.
bool compareCountries(const store::Dictionary&, int battles);
