// Opens a battle: finds its level, fills the setup, and builds the scene behind the loading screen.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "battle/setup.h"
#include "engine/scenes.h"
#include "kit/context.h"

namespace battlefield {

// The setup of a new battle of this player, without level and army. `seed` 0: random.
battle::BattleSetup setupFor(engine::App&, const player::Player&, battle::BattleRules,
                             std::uint64_t seed = 0);

struct BattleLoading {
  std::string map;         // a name or a path
  bool isOnline = false;   // asks the server for the newest version of the map first
  bool isCovered = false;  // something else hides the scene, so there is no loading screen
  // Called when the level is in the setup; returns why it can't be played, or "".
  std::function<std::string()> findProblem = {};
  std::function<bool()> ready = {};  // the steps begin when it returns true; empty: at once
  // These steps build battle, field and controls. The loading screen shows progress after each step.
  std::vector<std::function<void()>> steps;
  std::function<void()> done;
  std::function<void(const std::string& problem)> failed;
};

// Finds an online map: the server's version, or the one that was downloaded before. `found` gets its path, or
// "" if there is none.
void fetchOnlineLevel(engine::Owner&, kit::Context&, const std::string& name,
                      std::function<void(const std::string& file)> found);

// Calls either `done` or `failed`, unless the scene ends first. The loading screen is removed in any case.
void loadBattle(engine::Scene&, kit::Context&, battle::BattleSetup&, BattleLoading);

}
