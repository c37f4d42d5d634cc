// Finds the place that the current lesson wants the player to tap, so that scripts can follow the lessons.
#pragma once
#include <optional>

#include "engine/app.h"

namespace app {

// The lesson's button, the control in the spotlight, or the place between the arrows on the map.
std::optional<engine::Vec> lessonTarget(engine::App&);

}
