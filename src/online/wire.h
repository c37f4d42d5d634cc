// Battle reports as they travel: each has a name and fields, which stand in one table (wire.cpp) for both
// ways. Only here do the line and the battle know of each other: behind read() everything is typed and within
// limits.
#pragma once
#include <nlohmann/json.hpp>
#include <optional>
#include <string_view>

#include "battle/peer/report.h"

namespace online {

struct Wired {
  std::string_view action;
  nlohmann::json value;
};
Wired write(const battle::Report&);

bool isReport(std::string_view action);
// Nothing: a field is missing, of the wrong kind or beyond its limits. Whether a report fits the battle is
// for the battle to say.
std::optional<battle::Report> read(std::string_view action, const nlohmann::json& value);

// A place of the map by itself.
nlohmann::json writePoint(core::MapPoint);
std::optional<core::MapPoint> readPoint(const nlohmann::json&);

}
