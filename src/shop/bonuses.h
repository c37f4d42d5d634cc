// The free bonuses: units every day, and prizes for players with many online victories that day. The server
// grants or refuses them. The player gets them even if they close the shop before the server answers.
#pragma once
#include "kit/context.h"
#include "player/player.h"
#include "store/goods.h"

namespace shop {

class Bonuses : public engine::Owner {
 public:
  Bonuses(engine::App&, kit::Context&);

  struct Daily {
    int day = 0;  // number of the next daily bonus, from 1; 0: the shop shows no daily bonus
    bool isActive = false;
  };
  Daily daily() const;
  static constexpr int UNITS = 3;  // units in each daily bonus
  void takeDaily(std::function<void(bool)> done);

  struct Top {
    std::int64_t wins = 0;
    // The number of victories that the player needs today for each tier, from 1 to 4.
    std::array<std::int64_t, 4> thresholds{};
    int tier = 5;           // 1 (the best) to 4; 5: below all tiers
    float progress = 0;     // filled part of the progress bar, 0 to 1
    std::int64_t wait = 0;  // seconds until the player may take the bonus again
    bool isKnown = false;   // false: the server hasn't sent `thresholds` yet
    bool mayTake() const { return isKnown && tier < 5 && wait <= 0; }
  };
  Top top() const;
  static constexpr std::array<int, 4> TIER_PLACES{1, 50, 100, 200};
  static constexpr std::array<float, 4> TIER_PROGRESS{1, 0.714f, 0.433f, 0.147f};  // `progress` at each tier
  // If the server agrees, gives the player the prizes and shows them in a window.
  void takeTop(std::function<void()> done);

 private:
  kit::Context& context;
  player::Player& player;
};

}
