// The messages that open an online battle and tell how it ended.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "battle/online_armies.h"
#include "store/goods.h"

namespace online {

struct Opponent {
  std::int64_t id = 0;
  std::string name;
  int edition = 1;  // country of the army: 1 Soviet, 2 German, 3 American
  int wins = 0, avatar = 0;
};

using battle::TankHunt;

// How the player got the army. The price of a ready army is paid when the battle begins, so a search for an
// opponent costs nothing.
struct Hire {
  bool isReady = false;      // a ready army instead of the player's own
  store::Price price;        // of the ready army
  bool isBeginners = false;  // one of the few ready armies that beginners get for free
};

// Opens the battle:
//   app.scenes.go(online::OpenDuel{...});
struct OpenDuel {
  std::int64_t battleId = 0;  // the server's number for the battle
  std::string key;            // secret part of the names of the battle's channels
  std::string map;            // name of an online map
  int mapId = 0;              // the server's number for the map
  Opponent opponent;
  // The cells are relative to the army's start cell on the map, which counts as (5, 5) here.
  std::vector<battle::PlacedUnit> army, opponentArmy;
  battle::General opponentGeneral;
  std::optional<TankHunt> hunt;  // empty: the two players fight each other for the zones
  bool isHost = true;
  bool isFake = true;             // the other player is a bot on this device
  bool isChosenOpponent = false;  // a challenge, or a battle of the cup
  bool isLedByBot = false;        // for tests: a bot leads the player's own army
  std::int64_t warEnd = 0;        // when the war or battle of the best ends that this battle is for; 0: none
  Hire hire;
  std::uint64_t seed = 0;  // the server gives both devices the same one; 0: a random one is chosen
  bool isCovered = false;  // the versus screen covers the scene, so there is no loading screen
};

// For developers: the placed army fights on an online map without another player.
struct OpenSkirmish {
  std::vector<battle::PlacedUnit> army;  // the units' cells are relative, as in OpenDuel
};

// The battle has begun, so the versus screen can disappear.
struct DuelStarted {};
// The opponent's device hasn't joined the battle yet. The game waits for it, for this many more seconds.
struct OpponentIsLate {
  int seconds = 0;
};

// The battle is over and its result is saved. Sent once, before the result window opens.
struct DuelEnded {
  OpenDuel duel;
  bool isWon = false, isDraw = false;
};

}
