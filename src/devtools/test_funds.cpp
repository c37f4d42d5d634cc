/*
 * Tops up poor players and sets the progress of all, in one transaction.
 */
#include "devtools/test_funds.h"

namespace devtools {

void giveTestFunds(player::Player& player) {
  std::ignore = player.transaction([&player] {
    const bool isPoor = player.getSetting("balance") < 1000;
    // The chain stops at the first setter that fails, and the transaction gets false.
    return (!isPoor || (player.setSetting("balance", 2000) && player.setSetting("soldiers", 1000) &&
                        player.setSetting("badges", 1000))) &&
           player.setSetting("current_mission", 11) && player.setSetting("steel", 1000) &&
           player.setSetting("online_battles", 50);
  });
}

}
