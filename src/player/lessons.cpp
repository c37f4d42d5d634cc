#include "player/lessons.h"

#include <nlohmann/json.hpp>

namespace player {

using nlohmann::json;

namespace {
// Stored instead of `true` for a lesson that the player has closed before its end.
constexpr const char* DISMISSED = "unwanted";
}

json Lessons::steps() const {
  json steps = settings.getJson("tutorial_steps");
  return steps.is_object() ? steps : json::object();  // for new players the setting is an empty list
}

bool Lessons::isPassed(int lesson) const {
  const json all = steps();
  const auto state = all.find(std::to_string(lesson));
  return state != all.end() && *state != false;
}

bool Lessons::pass(int lesson) { return isDismissed(lesson) || save(lesson, true); }
bool Lessons::isDismissed(int lesson) const {
  return steps().value(std::to_string(lesson), json()) == DISMISSED;
}
bool Lessons::dismiss(int lesson) { return save(lesson, DISMISSED); }

bool Lessons::save(int lesson, json state) {
  json all = steps();
  all[std::to_string(lesson)] = std::move(state);
  return settings.setJson("tutorial_steps", all);
}

}
