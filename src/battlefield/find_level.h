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

// Finds a level by name: among those that the program brought along, the downloaded ones, the server's.
// Answers with an empty map and the reason when there is none that can be played. A name with "/" is a path.
using LevelFound = std::function<void(battle::Read<std::shared_ptr<const battle::LevelMap>>)>;
void findLevel(engine::Owner&, kit::Context&, std::string name, std::shared_ptr<const battle::Catalogue>,
               const battle::BattleRules&, LevelFound);

}
