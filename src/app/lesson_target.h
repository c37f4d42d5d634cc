#pragma once
#include <optional>

#include "engine/app.h"

namespace app {

// Where the lesson that is shown now wants the player to tap: its button, the control in the light, or the
// place on the map between the arrows. A drive file follows the lessons by it.
std::optional<engine::Vec> lessonTarget(engine::App&);

}
