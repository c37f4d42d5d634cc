// Converts battle reports to JSON and back. One table in report_codec.cpp lists the fields of each report for
// both directions.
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
// Returns nothing if the action is unknown, or if a required field is missing, has the wrong type or exceeds
// its limits. The battle checks whether the report can be true.
std::optional<battle::Report> decodeReport(std::string_view action, const nlohmann::json& value);

nlohmann::json encodePoint(core::MapPoint);
std::optional<core::MapPoint> decodePoint(const nlohmann::json&);

}
