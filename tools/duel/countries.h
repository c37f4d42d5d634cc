#pragma once

namespace store {
class Dictionary;
}

// Simulates online battles between players of different countries who have the same money for their armies.
// There are battles for three levels of the headquarters. At each level, a country should win 45 to 55 % of its
// battles against another country, and the host 46 to 54 %. Returns false if a share is out of its range. Also
// prints the squads that help each country most.
bool compareCountries(const store::Dictionary&, int battles);
