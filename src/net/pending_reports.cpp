/*
 * Keeps reports as [server, name, form] arrays in the "reports" setting until the server has them.
 * begin() and end() enclose each sending, and `sending` holds the reports between the two, so that
 * unsent() doesn't offer them a second time.
 */
#include "net/pending_reports.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace net {

using nlohmann::json;

PendingReports::PendingReports(player::Player& player, const std::string& server)
    : player(player), server(server) {}

void PendingReports::begin(const Report& report) {
  constexpr std::size_t MOST_REPORTS = 20;
  sending.insert(report);
  // Removes an equal entry first, so a resent report moves to the end instead of being stored
  // twice.
  json reports = storedWithout(report);
  reports.push_back({server, report.name, report.form});
  if (reports.size() > MOST_REPORTS) reports.erase(reports.begin());
  player.settings.setJson("reports", reports);
}

void PendingReports::end(const Report& report, bool isHeard) {
  sending.erase(report);
  // An unheard report stays stored, and unsent() returns it again.
  if (isHeard) player.settings.setJson("reports", storedWithout(report));
}

json PendingReports::storedWithout(const Report& report) const {
  json reports = player.settings.getJson("reports");
  if (!reports.is_array()) return json::array();
  const json entry{server, report.name, report.form};
  reports.erase(std::remove(reports.begin(), reports.end(), entry), reports.end());
  return reports;
}

std::vector<PendingReports::Report> PendingReports::unsent() const {
  std::vector<Report> found;
  for (const json& entry : player.settings.getJson("reports")) {
    // Entries of another shape are skipped, because their conversion to strings below would throw.
    const bool isSound = entry.is_array() && entry.size() == 3 &&
                         std::ranges::all_of(entry, [](const json& part) { return part.is_string(); });
    if (!isSound || entry[0] != server) continue;
    const Report report{entry[1], entry[2]};
    if (!sending.contains(report)) found.push_back(report);
  }
  return found;
}

}
