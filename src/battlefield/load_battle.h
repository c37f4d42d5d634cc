#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "battle/setup.h"
#include "engine/scenes.h"
#include "kit/context.h"

namespace battlefield {

// What all battles of this player begin with. `seed` 0: drawn.
battle::BattleSetup setupFor(engine::App&, const player::Player&, battle::BattleRules,
                             std::uint64_t seed = 0);

// The way from the name of a map to a battle on the screen.
struct BattleLoading {
  std::string map;                           // a name, or a path
  bool isOnline = false;                     // the server may have a newer one
  bool isCovered = false;                    // something else hides the scene: no loading screen
  std::function<std::string()> found = {};   // the level is in the setup; answers why nobody can fight here
  std::function<bool()> ready = {};          // the steps wait for it; unset: at once
  std::vector<std::function<void()>> steps;  // battle, field, controls: a plate of the loading screen each
  std::function<void()> done;
  std::function<void(const std::string& problem)> failed;
};

// An online map, as the server has it now or as it was fetched before. Answers its file, or "": there is
// none.
void fetchOnlineLevel(engine::Owner&, kit::Context&, const std::string& name,
                      std::function<void(const std::string& file)> found);

// Finds the level, puts it and the ways that were prepared for it into the setup, and runs the steps. Either
// `done` or `failed` is called, if the scene still stands; the loading screen goes in any case.
void loadBattle(engine::Scene&, kit::Context&, battle::BattleSetup&, BattleLoading);

}
