#include "player/lessons.h"

#include <nlohmann/json.hpp>

namespace player {

using nlohmann::json;

namespace {
// Stored instead of `true` for a lesson that the player has closed before its end.
constexpr const char* UNWANTED = "unwanted";
}

json Lessons::steps() const {
  json steps = settings.getJson("tutorial_steps");
  return steps.is_object() ? steps : json::object();  // for new players the setting is an empty list
}

bool Lessons::isPassed(int step) const {
  const json all = steps();
  const auto state = all.find(std::to_string(step));
  return state != all.end() && *state != false;
}

bool Lessons::pass(int step) { return isUnwanted(step) || keep(step, true); }
bool Lessons::isUnwanted(int step) const { return steps().value(std::to_string(step), json()) == UNWANTED; }
bool Lessons::sendAway(int step) { return keep(step, UNWANTED); }

bool Lessons::keep(int step, json state) {
  json all = steps();
  all[std::to_string(step)] = std::move(state);
  return settings.setJson("tutorial_steps", all);
}

}
