// Finds and reads a level by name: in the game's own archive, among downloaded files, then on the server.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "battle/catalogue.h"
#include "battle/level_map.h"
#include "battle/rules.h"
#include "engine/owner.h"
#include "kit/context.h"

namespace battlefield {

// If `name` contains "/", findLevel() reads the level file at this path. If the level is missing or damaged,
// LevelFound gets a null pointer and the reason.
using LevelFound = std::function<void(battle::Read<std::shared_ptr<const battle::LevelMap>>)>;
void findLevel(engine::Owner&, kit::Context&, std::string name, std::shared_ptr<const battle::Catalogue>,
               const battle::BattleRules&, LevelFound);

}
