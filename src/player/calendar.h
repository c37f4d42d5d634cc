#pragma once
#include <nlohmann/json_fwd.hpp>

#include "player/affair.h"

namespace player {

// A note of what ran under the last date that nobody doubts. `since`: that date; `at`: the one that came in its place.
bool isSettled(const nlohmann::json& doubt,
               Time last);  // the new date was right; `last`: he played until then
bool isRightAgain(const nlohmann::json& doubt, Time now);
constexpr Time ERROR = 31 * 86'400;  // no more than that is given by a date that is nearly right

}
