// What the player wins. These functions choose a prize and save it; only then does a window show it. core::Tuning
// contains the tables of prizes.
//
// An online victory brings:
// - turns of the prize wheel; so does a draw in which units were lost
// - as much steel as a train brings: home::Economy::takeVictorySteel()
// - for members of a clan: the clan's prize, and points for its growth (clans/clan_growth.h)
// - in the hunt for the super-heavy tank: a part of a building instead of the clan's prize
// - stars (online/duel.h)
// - for the first victory of a day, two boxes: giveDailyPrizes(); for many in a day: giveTopPrizes()
// - for a finished quest of the online window, units: online::Lobby::takeQuestReward()
// A place in a war or in the cup brings the boxes of giveContestPrizes().
//
// Prizes for missions are in campaign/payout.h, those for tasks and big quests in player/quests.h.
#pragma once
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "core/tuning.h"
#include "player/player_module.h"

namespace player {

// Gives the player a prize, and twice as much with premium time. `extraSteps`: see Wallet::settle().
[[nodiscard]] bool givePrize(Player&, Goods, const std::function<bool()>& extraSteps = {});

struct BattleSuccess {
  bool isWon = false;             // false: a draw
  bool isHunt = false;            // for the super-heavy tank
  bool isChosenOpponent = false;  // a challenge, or a battle of the cup: the clan gives no prize
};
// Saves what an online victory or draw brings. The player takes most of it later, at the base.
[[nodiscard]] bool giveBattlePrizes(Player&, const BattleSuccess&);

// --- prize wheels

struct Wheel {
  static constexpr std::size_t SIZE = 10, STOP = 5;  // the player wins the prize at STOP
  GoodsList prizes;
  const Goods& won() const { return prizes[STOP]; }
};

// The wheel after an online battle. Amounts of soldiers, steel and coins grow with the level of the headquarters.
// The prizes stay the same until turnBattleWheel() has given one of them, even if the game is restarted.
Wheel drawBattleWheel(Player&);
// Gives the prize, and takes one of the turns. False: the player has no turn, or saving failed.
[[nodiscard]] bool turnBattleWheel(Player&, const Wheel&);
int turnsForBattle(const Player&);  // 2 while the player has won once today, else 1

// Boxes of gadgets, which the player buys for medals. Each contains the prizes of three wheels.
enum class GadgetBox { standard, silver, golden };
Price priceOf(const Player&, GadgetBox);
std::vector<Wheel> buyGadgetBox(Player&, GadgetBox);  // empty: the player can't pay, or saving failed
std::optional<Wheel> giveGoldenGadget(Player&);       // one more wheel, for players with premium time

// The box of the main shop. It contains medals, coins or steel, and also gadgets, rare tanks and a general for
// one day. Returns the content; empty: the player can't pay, or saving failed.
GoodsList buyPrizeBox(Player&);

// --- prizes in two boxes

// The second box is for players with premium time. Other players get it if they buy premium time in its window.
struct PrizeBoxes {
  GoodsList own, premium;
};

// These functions choose the prizes and give them to the player. Nullopt: they couldn't be saved.

// For the first online victory of a day, or for a daily task. Both boxes also contain the task's `reward`.
std::optional<PrizeBoxes> giveDailyPrizes(Player&, const GoodsList& reward = {});
// For many online victories in a day. `tier`: 1 (the best) to 4.
std::optional<PrizeBoxes> giveTopPrizes(Player&, int tier);
// For a place in a war or in the cup, from 1. `remote`: the prizes that the server has chosen.
std::optional<PrizeBoxes> giveContestPrizes(Player&, core::Contest, int place, const GoodsList& remote = {});
std::optional<PrizeBoxes> giveStagePrizes(Player&);  // for a stage of the cup

// Makes the random choices in a prize table, and returns its goods. `remote`: the server's goods, which replace the
// entries of the kind `remote`.
GoodsList drawPrizes(Player&, const core::Prizes&, const GoodsList& remote = {});
PrizeBoxes drawDailyPrizes(Player&);  // only shows what could be won, and gives nothing

}
