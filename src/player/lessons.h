// Records which lessons of the tutorial the player has seen.
#pragma once
#include <nlohmann/json_fwd.hpp>

#include "player/player_module.h"

namespace player {

class Lessons : PlayerModule {
 public:
  explicit Lessons(Player& player) : PlayerModule(player) {}
  bool getTutorialStepState(int step) const;  // the lesson was shown
  bool updateTutorialStepState(int step, bool state);
  bool isUnwanted(int step) const;  // the player closed it, so it isn't shown again
  bool sendAway(int step);

 private:
  nlohmann::json steps() const;
  bool keep(int step, nlohmann::json state);
};

}
