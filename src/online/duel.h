// What happens before and after the simulation of an online battle: placing the armies, paying for the
// battle, and saving and reporting its result.
#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "battle/battle.h"
#include "battle/bots/duel_bot.h"
#include "battle/referee.h"
#include "battle/setup.h"
#include "core/tuning.h"
#include "online/open_duel.h"
#include "player/player.h"

namespace api {
class Server;
}

namespace online {

// `hasPeer`: another device leads the other army; otherwise, a bot does.
void placeArmies(battle::BattleSetup&, const OpenDuel&, const core::Tuning&, bool hasPeer = false);
// Five units of each kind. Each kind is a group, placed in a row of its own.
std::vector<battle::PlacedUnit> placeInRows(const std::vector<int>& kinds);

// The bot that leads the opponent's army in a battle for zones. It is slow against beginners, and against players
// who keep losing.
std::unique_ptr<battle::DuelBot> botAgainst(const player::Player&, std::uint64_t seed);

struct DuelResult {
  enum Kind : std::uint8_t {
    won,
    lost,
    drawn,
    open,  // the player was offline at the end, and has lost if the opponent was online (see loseOpenDuel)
  } kind = lost;
  bool hasSurrendered = false;  // one of the two players has surrendered
  battle::EndReason reason = battle::EndReason::none;
  int starsBefore = 0, stars = 0;
  std::array<int, 3> losses{}, kills{};  // vehicles, infantry, guns
  // A victory brings a prize. A draw brings one only if a unit was lost on either side.
  bool hasPrize() const {
    constexpr std::array<int, 3> nobody{};
    return kind == won || (kind == drawn && (losses != nobody || kills != nobody));
  }
};
int starsAtStake(const player::Player&);  // stars that a defeat would cost now
// Takes what the battle costs: the player's own units, the price of a ready army, and gadgets that wear out.
// False: nothing was taken.
[[nodiscard]] bool payForDuel(player::Player&, const OpenDuel&);
// Saves the result: surviving units, stars, victories, statistics and prizes (player/prizes.h). Returns nullopt
// if it couldn't be saved; then try again.
std::optional<DuelResult> recordDuel(player::Player&, const battle::Outcome&, const OpenDuel& = {});
// Call it when the game starts. If the last run ended during an online battle, saves a defeat, and returns
// how many stars it cost. Returns nullopt if there was no such battle.
std::optional<int> loseBrokenDuel(player::Player&, api::Server&);
// Call it when the server has counted a defeat. If the result of the last battle was open, saves the defeat, and
// returns how many stars it cost.
std::optional<int> loseOpenDuel(player::Player&);
// The connection to the opponent at the end of the battle.
enum class OpponentState : std::uint8_t {
  there,   // connected, or a bot from the start
  silent,  // for 5 s or longer; if we have lost, we report it, because the opponent may be offline
  cut,     // our connection was lost, or the opponent never joined: our victory costs the opponent nothing
};
void tellServer(api::Server&, const OpenDuel&, const battle::Outcome&, const DuelResult&,
                OpponentState = OpponentState::there);

}
