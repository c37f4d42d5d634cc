#pragma once
#include <array>
#include <optional>

#include "api/clans.h"
#include "player/player.h"
#include "store/goods.h"

namespace clans {

// A clan grows along three lines: its members' victories give points to them, and the line that it has chosen
// decides what they get for each. Units; gadgets; money, steel or soldiers.
inline constexpr std::array LINES{"power", "wisdom", "wealth"};

// What a victory brings a member; nothing: this game doesn't know the thing.
std::optional<store::Goods> clanPrize(const player::Player&, const api::ClanGrowth&);

// Points that the player may give after a victory: more with premium, and for some gadgets of his last
// battle.
int growthPoints(const player::Player&);

// What the last victory still owes him: the setting `upclan`.
enum class Spoils { none, prize, points };
// Pays the prize, once. False: there are no points to give either.
[[nodiscard]] bool payClanPrize(player::Player&, const store::Goods&);
void endVictory(player::Player&);  // its points are given, or given up

}
