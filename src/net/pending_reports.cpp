#include "net/pending_reports.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace net {

using nlohmann::json;

PendingReports::PendingReports(player::Player& player, const std::string& server)
    : player(player), server(server) {}

void PendingReports::begin(const Report& report) {
  sending.insert(report);
  keep(report, true);
}

void PendingReports::end(const Report& report, bool isHeard) {
  sending.erase(report);
  if (isHeard) keep(report, false);
}

void PendingReports::keep(const Report& report, bool isPending) {
  constexpr std::size_t MOST = 20;
  const json entry{server, report.request, report.form};
  json reports = player.settings.getJson("reports");
  if (!reports.is_array()) reports = json::array();
  reports.erase(std::remove(reports.begin(), reports.end(), entry), reports.end());
  if (isPending) reports.push_back(entry);
  if (reports.size() > MOST) reports.erase(reports.begin());
  player.settings.setJson("reports", reports);
}

std::vector<PendingReports::Report> PendingReports::unsent() const {
  std::vector<Report> found;
  for (const json& entry : player.settings.getJson("reports")) {
    const bool isSound = entry.is_array() && entry.size() == 3 &&
                         std::ranges::all_of(entry, [](const json& part) { return part.is_string(); });
    if (!isSound || entry[0] != server) continue;
    const Report report{entry[1], entry[2]};
    if (!sending.contains(report)) found.push_back(report);
  }
  return found;
}

}
