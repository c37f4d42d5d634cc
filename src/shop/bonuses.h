// The free bonuses of the shop: units for each day, and prizes for players with many online victories. The
// server decides when a bonus is due. The goods are credited even if the window has closed meanwhile.
#pragma once
#include "kit/context.h"
#include "player/player.h"
#include "store/goods.h"

namespace shop {

class Bonuses : public engine::Owner {
 public:
  Bonuses(engine::App&, kit::Context&);

  struct Daily {
    int day = 0;  // from 1; 0: no bonus for this player now
    bool isActive = false;
  };
  Daily daily() const;
  static constexpr int UNITS = 3;  // units in each daily bonus
  void takeDaily(std::function<void(bool)> done);

  struct Top {
    std::int64_t wins = 0;
    // The victories of the players in places 1, 50, 100 and 200 of today's leaderboard.
    std::array<std::int64_t, 4> thresholds{};
    int tier = 5;           // 1 (the best) to 4; 5: below all tiers
    float progress = 0;     // filled part of the progress bar, 0 to 1
    std::int64_t wait = 0;  // seconds until the bonus is due
    bool isListed = false;  // false: the leaderboard is empty
    bool mayTake() const { return isListed && tier < 5 && wait <= 0; }
  };
  Top top() const;
  static constexpr std::array<int, 4> PLACES{1, 50, 100, 200};
  static constexpr std::array<float, 4> MARKS{1, 0.714f, 0.433f, 0.147f};  // `progress` at each tier
  // Chooses a random prize of this tier, and one of each lower tier.
  static store::GoodsList drawTop(player::Player&, int tier);
  // Opens a window with the prizes, and calls `done` with them. Without a prize, `done` gets an empty list.
  void takeTop(std::function<void(const store::GoodsList&)> done);

 private:
  kit::Context& context;
  player::Player& player;
};

}
