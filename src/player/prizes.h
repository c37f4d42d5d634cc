// What the player wins on prize wheels. core::Tuning contains the tables of prizes. A prize is saved before a
// window shows it.
#pragma once
#include <optional>
#include <vector>

#include "player/player_module.h"

namespace player {

// Gives the player a prize, and twice as much with premium time. `also`: see Wallet::settle().
[[nodiscard]] bool givePrize(Player&, Goods, const std::function<bool()>& also = {});

// --- prize wheels

struct Wheel {
  static constexpr std::size_t SIZE = 10, STOP = 5;  // the player wins the prize at STOP
  GoodsList prizes;
  const Goods& won() const { return prizes[STOP]; }
};

// The wheel after an online victory or draw. Amounts of soldiers, steel and coins grow with the level of the
// headquarters. The prizes stay the same until turnBattleWheel() has given one of them.
Wheel drawBattleWheel(Player&);
[[nodiscard]] bool turnBattleWheel(Player&, const Wheel&);  // gives the prize, and takes one of the turns
int turnsForBattle(const Player&);                          // 2 for the first victory of the day, else 1

// Boxes of gadgets, which the player buys for medals.
enum class GadgetBox { standard, silver, golden };
Price priceOf(const Player&, GadgetBox);
// Takes the price, and gives the prizes of three wheels. Empty: the player can't pay, or no gadget has this
// grade.
std::vector<Wheel> buyGadgetBox(Player&, GadgetBox);
std::optional<Wheel> giveGoldenGadget(Player&);  // one more wheel, for players with premium time

}
