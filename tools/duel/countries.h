#pragma once

namespace store {
class Dictionary;
}

// Online battles between equal players of different countries, with armies of equal price, at three levels of
// the headquarters. Each country should win 45 to 55 % against each other country, and the host 46 to 54 %.
// Returns false if a share is out of its range. Also prints the squads that help each country most, because
// players will find them.
bool compareCountries(const store::Dictionary&, int battles);
