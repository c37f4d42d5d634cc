#pragma once
#include <nlohmann/json_fwd.hpp>

#include "player/player_module.h"

namespace player {

// Which lessons the player has been given.
class Lessons : PlayerModule {
 public:
  explicit Lessons(Player& player) : PlayerModule(player) {}
  bool getTutorialStepState(int step) const;  // true: that lesson has been given
  bool updateTutorialStepState(int step, bool state);
  bool isUnwanted(int step) const;  // he has sent it away, and it stays away
  bool sendAway(int step);

 private:
  nlohmann::json steps() const;
  bool keep(int step, nlohmann::json state);
};

}
