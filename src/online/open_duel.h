#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "battle/setup.h"
#include "store/goods.h"

namespace online {

// The other player, as the versus screen and the results show him.
struct Opponent {
  std::int64_t id = 0;
  std::string name;
  int edition = 1;  // whose army he leads: 1, 2, 3
  int wins = 0, avatar = 0;
};

// Both players against one super-heavy tank, which drives from zone to zone.
struct TankHunt {
  int hp = 100000;
  int seconds = 600;    // then it has won
  int restSeconds = 5;  // in each zone
};

// How the player came by his army. It is paid when the battle begins: nobody pays for a search.
struct Hire {
  bool isReady = false;      // a whole army from the market, not his own
  store::Price price;        // for it
  bool isBeginners = false;  // one of the few that cost nothing
};

// What the battle of two players is entered with:
//   app.scenes.go(online::OpenDuel{...});
struct OpenDuel {
  std::int64_t battleId = 0;  // the server's record
  std::string key;            // to the channel on which the two devices talk
  std::string map;            // a level of the online maps
  int mapId = 0;              // the server's number for it
  Opponent opponent;
  // Cells as on the placement map, whose (5, 5) is the start cell.
  std::vector<battle::PlacedUnit> army, opponentArmy;
  battle::General opponentGeneral;
  std::optional<TankHunt> hunt;  // none: they fight each other for the zones
  bool isHost = true;
  bool isFake = true;        // nobody was found: a bot plays the other side on this device
  bool isChallenge = false;  // he was named; it wasn't chance
  bool isLedByBot = false;   // our army, too: for trials
  std::int64_t warEnd = 0;   // of the clans' or the leaders' war for which it is fought; 0: none
  Hire hire;
  std::uint64_t seed = 0;  // the same on both devices; 0: drawn
  bool isCovered = false;  // the versus screen hides the scene until the battle runs: no loading screen
};

// Developers only: the army that stands on the placement map fights on an online map, without another player.
struct OpenSkirmish {
  std::vector<battle::PlacedUnit> army;  // cells as in OpenDuel
};

// The map stands and the battle runs: whoever covers the screen gets out of the way.
struct DuelStarted {};

// The duel is over and everything is saved. Sent once, before its result window opens.
struct DuelEnded {
  OpenDuel duel;
  bool isWon = false, isDraw = false;
};

}
