// Stores which lessons of the tutorial the player has seen or no longer needs.
#pragma once
#include <nlohmann/json_fwd.hpp>

#include "player/player_module.h"

namespace player {

class Lessons : PlayerModule {
 public:
  explicit Lessons(Player& player) : PlayerModule(player) {}
  bool isPassed(int lesson) const;  // the player has seen the lesson or no longer needs it
  bool pass(int lesson);
  bool isDismissed(int lesson) const;  // the player closed the lesson before its end, so it isn't shown again
  bool dismiss(int lesson);

 private:
  nlohmann::json steps() const;
  bool save(int lesson, nlohmann::json state);
};

}
