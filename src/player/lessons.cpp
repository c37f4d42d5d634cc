#include "player/lessons.h"

#include <nlohmann/json.hpp>

namespace player {

using nlohmann::json;

bool Lessons::getTutorialStepState(int step) const {
  const json steps = settings.getJson("tutorial_steps");
  const auto state = steps.find(std::to_string(step));
  return state != steps.end() && *state != false;
}

bool Lessons::updateTutorialStepState(int step, bool state) {
  json steps = settings.getJson("tutorial_steps");
  if (!steps.is_object()) steps = json::object();  // a new player's is an empty list
  steps[std::to_string(step)] = state;
  return settings.setJson("tutorial_steps", steps);
}

}
