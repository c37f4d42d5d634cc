#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "battle/battle.h"
#include "battle/referee.h"
#include "battle/setup.h"
#include "core/tuning.h"
#include "kit/context.h"
#include "online/open_duel.h"
#include "player/player.h"

namespace online {

// From what a duel is entered with to what a battle needs.

bool isWaterMap(std::string_view map);  // ships and planes come from its zones
// Both armies around their start cells, under the numbers by which both devices know them.
// Whether another device takes part is known from the rules by now.
void placeArmies(battle::BattleSetup&, const OpenDuel&, const core::Tuning&);
// Groups of five, by kind, as a player would place them.
std::vector<battle::PlacedUnit> readyArmy(const std::vector<int>& kinds);

// What a duel leaves in the player's data.
struct DuelResult {
  enum Kind : std::uint8_t {
    won,
    lost,
    drawn,
    unheard,  // lost, if the other one has won: the server will tell
  } kind = lost;
  bool hasSurrendered = false;  // whoever lost
  battle::EndReason reason = battle::EndReason::none;
  int starsBefore = 0, stars = 0;
  std::array<int, 3> losses{}, kills{};  // vehicles, infantry, guns
  bool hasPrize() const {                // a draw has to be fought for
    constexpr std::array<int, 3> nobody{};
    return kind == won || (kind == drawn && (losses != nobody || kills != nobody));
  }
};
int starsAtStake(const player::Player&);  // what a defeat costs him now
// When it begins: units from the stock, the price of a bought army, gadgets that wear out. All or nothing.
[[nodiscard]] bool payForDuel(player::Player&, const OpenDuel&);
// When it is over: survivors, stars, victories and statistics. Nothing: the disk refused, so it is still owed.
std::optional<DuelResult> recordDuel(player::Player&, const battle::Outcome&, const OpenDuel& = {},
                                     bool isUnheard = false);
// At the start: the game ended in the middle of a duel, which is a defeat, unless his line was cut. The stars that it
// has cost; nothing: none was broken, or the server will tell.
std::optional<int> loseBrokenDuel(player::Player&, api::Server&);
void noteLine(player::Player&, std::int64_t battle, bool isCut);  // of the duel that runs
// At home: asks how duels have ended that nobody could tell of. `lost` hears of the stars that one has cost.
void askForUnheardDuels(engine::Owner&, player::Player&, api::Server&, const std::function<void(int)>& lost);
// What has become of the other player by the end.
enum class OpponentState : std::uint8_t {
  there,  // or there was only a bot from the start
  gone,   // for good: he can't report his victory, so we report our defeat
  cut,    // we have lost him, or never met: our victory takes nothing from him
};
void tellServer(api::Server&, const OpenDuel&, const battle::Outcome&, const DuelResult&,
                OpponentState = OpponentState::there);

}
