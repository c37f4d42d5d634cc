// How clans grow. A clan can specialize in power, wisdom or wealth: its three lines. After a victory, a
// member gives points to them. When a line has enough points, the clan reaches the next level, and that line
// decides what a victory brings its members.
#pragma once
#include <array>
#include <optional>

#include "api/clans.h"
#include "player/player.h"
#include "store/goods.h"

namespace clans {

// Power brings units; wisdom gadgets; wealth coins, steel or soldiers.
inline constexpr std::array LINES{"power", "wisdom", "wealth"};

// What a victory brings a member. Empty if this version doesn't know the unit or gadget.
std::optional<store::Goods> clanPrize(const player::Player&, const api::ClanGrowth&);

// The points that the player can give after a victory. Premium time and some gadgets of the last battle bring
// more.
int growthPoints(const player::Player&);

// What the last victory still owes the player; stored in the setting `upclan`.
enum class Spoils { none, prize, points };
// Pays the prize if it is still owed. False: nothing is owed, or it couldn't be saved.
[[nodiscard]] bool payClanPrize(player::Player&, const store::Goods&);
void endVictory(player::Player&);  // notes that nothing more is owed: the points were given or lost

}
