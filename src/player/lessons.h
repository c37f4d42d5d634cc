// Stores which lessons of the tutorial the player has seen or no longer needs.
#pragma once
#include <nlohmann/json_fwd.hpp>

#include "player/player_module.h"

namespace player {

class Lessons : PlayerModule {
 public:
  explicit Lessons(Player& player) : PlayerModule(player) {}
  bool isPassed(int step) const;  // the player has seen the lesson or no longer needs it
  bool pass(int step);
  bool isUnwanted(int step) const;  // the player closed the lesson before its end, so it isn't shown again
  bool sendAway(int step);

 private:
  nlohmann::json steps() const;
  bool keep(int step, nlohmann::json state);
};

}
