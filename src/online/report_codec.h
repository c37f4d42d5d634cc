// Converts battle reports to JSON and back. One table in report_codec.cpp lists the fields of each report for
// both directions. decodeReport() checks everything that comes from the other device: types and limits.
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
// Returns nothing if a field is missing, of the wrong type or beyond its limits. The battle itself checks
// whether the report is plausible.
std::optional<battle::Report> decodeReport(std::string_view action, const nlohmann::json& value);

nlohmann::json encodePoint(core::MapPoint);
std::optional<core::MapPoint> decodePoint(const nlohmann::json&);

}
