// How clans grow. Each clan has three lines: power, wisdom and wealth. After a victory, a member gives points
// to the lines. When a line has enough points, the clan reaches the next level. From then on, this line decides
// what a victory brings the members.
#pragma once
#include <array>
#include <optional>

#include "api/clans.h"
#include "player/player.h"
#include "store/goods.h"

namespace clans {

// Power brings units, wisdom brings gadgets, wealth brings coins, steel or soldiers.
inline constexpr std::array LINES{"power", "wisdom", "wealth"};

// What a victory brings a member. Empty: nothing, or a unit or gadget that this version doesn't know.
std::optional<store::Goods> clanPrize(const player::Player&, const api::ClanGrowth&);

// The points that the player can give after a victory. Premium time brings more, and so do some gadgets that
// the player's general had in the last battle.
int growthPoints(const player::Player&);

}
