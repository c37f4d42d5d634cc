#pragma once
#include "kit/context.h"
#include "player/player.h"
#include "store/goods.h"

namespace shop {

// What the shop gives away: each day units of another kind, and prizes for those who win often. The server
// knows when they are due; the goods are credited here, whether or not a window still waits for them.
class Bonuses : public engine::Owner {
 public:
  Bonuses(engine::App&, kit::Context&);

  struct Daily {
    int day = 0;  // from 1; 0: there is none for this player now
    bool isActive = false;
  };
  Daily daily() const;
  static constexpr int UNITS = 3;  // a day
  void takeDaily(std::function<void(bool)> done);

  struct Top {
    std::int64_t wins = 0;
    // Places 1, 50, 100 and 200 of the top list and the wins that they take.
    std::array<std::int64_t, 4> thresholds{};
    int tier = 5;           // 1 to 4; 5: below all of them
    float progress = 0;     // 0 to 1 on the way through all tiers
    std::int64_t wait = 0;  // s until it is due
    bool isListed = false;  // somebody has won at all
    bool mayTake() const { return isListed && tier < 5 && wait <= 0; }
  };
  Top top() const;
  static constexpr std::array<int, 4> PLACES{1, 50, 100, 200};
  static constexpr std::array<float, 4> MARKS{1, 0.714f, 0.433f, 0.147f};  // of the tiers on the way
  // A tier brings the prizes of those below it.
  static store::GoodsList drawTop(player::Player&, int tier);
  // What the player got; nothing when the server didn't agree. A window shows it, and what premium time adds.
  void takeTop(std::function<void(const store::GoodsList&)> done);

 private:
  kit::Context& context;
  player::Player& player;
};

}
