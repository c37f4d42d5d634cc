#pragma once
#include <array>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>

#include "player/player.h"
#include "store/goods.h"

namespace progress {

// How a clan grows: its members' victories give points to three lines, and the line that it has chosen
// decides what they get for each.
struct ClanGrowth {
  static constexpr std::array LINES{"power", "wisdom", "wealth"};  // units; gadgets; money, steel or soldiers
  std::string flag;
  std::array<int, 3> points{};
  int needWins = 1;  // points that a line needs at this level
  store::Goods prize;
};
// The server's answer to getClanInfo; nothing: the clan is gone, or the answer makes no sense.
std::optional<ClanGrowth> readClanGrowth(const player::Player&, const nlohmann::json&);

// Points that the player may give after a victory: more with premium, and for some gadgets of his last
// battle.
int growthPoints(const player::Player&);

// Pays the prize of the last victory, once.
bool payClanPrize(player::Player&, const store::Goods&);

}
