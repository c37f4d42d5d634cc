// Battle reports as they travel: each has a name and fields, which stand in one table (report_codec.cpp) for both
// ways. Only here do the line and the battle know of each other: behind decodeReport() everything is typed and within
// limits.
#pragma once
#include <nlohmann/json.hpp>
#include <optional>
#include <string_view>

#include "battle/peer/report.h"

namespace online {

struct EncodedReport {
  std::string_view action;
  nlohmann::json value;
};
EncodedReport encodeReport(const battle::Report&);

bool isReport(std::string_view action);
// Nothing: a field is missing, of the wrong kind or beyond its limits. Whether a report fits the battle is
// for the battle to say.
std::optional<battle::Report> decodeReport(std::string_view action, const nlohmann::json& value);

// A place of the map by itself.
nlohmann::json encodePoint(core::MapPoint);
std::optional<core::MapPoint> decodePoint(const nlohmann::json&);

}
