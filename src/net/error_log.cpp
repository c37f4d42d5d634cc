/*
 * Appends errors as JSON records to a log file and turns them into a report for the server. The
 * constructor takes over a crash left by the last run, write() adds records, and createReport()
 * picks those worth sending. sendReport() posts them and cuts the reported part off the file once
 * the server has confirmed it; records written in between stay.
 */
#include "net/error_log.h"

#include <nlohmann/json.hpp>

#include "core/constants.h"
#include "core/format.h"
#include "engine/files.h"
#include "net/protocol.h"

namespace net {

using nlohmann::json;

namespace {

constexpr std::size_t LONGEST_LOG = 256 << 10, LONGEST_TEXT = 8 << 10;

std::string shortened(std::string_view text) { return std::string(text.substr(0, LONGEST_TEXT)); }

// The log contains JSON records, each followed by a comma. If the log is damaged, returns only the first
// record. If the first record is damaged, too, returns an empty list.
json readRecords(const std::string& log) {
  // `{"a":1},{"b":2},` is cut after its last brace and becomes `[{"a":1},{"b":2}]`. If more than
  // commas, spaces and line ends follow that brace, a record is incomplete and the log counts as
  // damaged.
  const auto end = log.find_last_of('}');
  if (end != std::string::npos && log.find_first_not_of(", \r\n", end + 1) == std::string::npos)
    if (auto all = parseJson('[' + log.substr(0, end + 1) + ']', LONGEST_LOG * 2); all && all->is_array())
      return *all;
  // In `{"a":1},{"b` the first brace is at 0 and "}," at 6, so the 7 characters `{"a":1}` are
  // parsed.
  const auto first = log.find('{'), last = log.find("},");
  if (first != std::string::npos && last != std::string::npos && first < last)
    if (auto record = parseJson(std::string_view(log).substr(first, last + 1 - first)))
      return json::array({*record});
  return json::array();
}

// Shortens the game's folders in a message to "..", because they usually contain the name of the computer's user.
std::string withoutFolders(std::string message, const engine::Folders& folders) {
  for (const auto& folder : {folders.documents.parent_path(), folders.resources}) {
    // A root folder is skipped, or each "/" in the message would be replaced.
    if (!folder.is_absolute() || !folder.has_relative_path()) continue;
    const std::string name = folder.string();
    for (std::size_t at = 0; (at = message.find(name, at)) != message.npos;)
      message.replace(at, name.size(), "..");
  }
  return message;
}

// A missing field gives an empty text, and a value that is no string its JSON: the empty list that
// write() stores for no last request becomes "[]".
std::string text(const json& record, const char* name) {
  const auto found = record.find(name);
  return found == record.end() ? "" : found->is_string() ? found->get<std::string>() : dumpJson(*found);
}

}

ErrorLog::ErrorLog(engine::App& app) : Owner(app), file(app.ports().folders.documents / "errnew.log") {
  const auto crash = app.ports().folders.documents / "crash.txt";
  const auto left = engine::readFile(crash);
  if (!left) return;
  // The first line holds the version, the second the signal, and the rest is the trace:
  // "3.1\n11\nframes" is logged as "Crash: 11" with the trace "frames". A file with fewer than two
  // line breaks isn't logged, but is removed like the others, so that no crash is reported at each
  // start.
  const auto version = left->find('\n'), signal = left->find('\n', version + 1);
  if (signal != std::string::npos && left->substr(0, version) == app.ports().device.version)
    write("Crash: " + left->substr(version + 1, signal - version - 1), left->substr(signal + 1));
  std::error_code error;
  std::filesystem::remove(crash, error);
}

void ErrorLog::write(std::string_view message, std::string_view trace) {
  std::error_code error;
  const auto size = std::filesystem::file_size(file, error);
  // A full log keeps its old records and drops new ones. As the size is tested before the writing,
  // the file can exceed the limit by one record. An error means that there may be no file yet, so
  // writing goes on.
  if (!error && size > LONGEST_LOG) return;
  engine::Clock& clock = app().ports().clock;
  const auto date = core::formatDate(clock.epoch(), [&](std::int64_t time) { return clock.zone(time); });
  const std::string last = lastServerRequest();
  const json record{{"date", date.date + ' ' + date.time},
                    {"errorMessage", shortened(message)},
                    {"stackTrace", shortened(trace)},
                    {"lastServerRequest", last.empty() ? json::array() : json(last)},
                    {"appVersion", app().ports().device.version},
                    {"userid", userid()}};
  engine::appendFile(file, dumpJson(record) + ',');
}

std::optional<std::string> ErrorLog::createReport() const {
  const auto log = engine::readFile(file);
  if (!log || std::none_of(log->begin(), log->end(), [](unsigned char c) { return std::isalpha(c); }))
    return {};
  const engine::Device& device = app().ports().device;
  json records = readRecords(*log);
  if (records.empty())
    records.push_back({{"errorMessage", "BROKEN error file"}, {"appVersion", device.version}});

  // The list stays empty if all of several records are of other versions. It is still sent as
  // "[]", and after the confirmation these records leave the file, too.
  json report = json::array();
  for (const json& record : records) {
    if (!record.is_object() || !record.contains("appVersion")) continue;
    // Skips errors of other versions, which may be fixed already. A single record is always reported.
    if (records.size() > 1 && text(record, "appVersion") != device.version) continue;
    report.push_back({{"date", text(record, "date")},
                      {"appName", core::APP_NAME},
                      {"appVersion", device.version},
                      {"platform", device.system + ' ' + device.systemVersion},
                      {"architectureInfo", device.architecture},
                      {"deviceModel", device.model},
                      {"lang", device.language},
                      {"userid", userid()},
                      {"errorMessage", withoutFolders(text(record, "errorMessage"), app().ports().folders)},
                      {"stackTrace", text(record, "stackTrace") +
                                         " || last request:" + text(record, "lastServerRequest")}});
  }
  return dumpJson(report);
}

void ErrorLog::sendReport(std::string_view address) {
  const auto report = createReport();
  if (!report) return;
  std::error_code error;
  // Marks the end of the reported part. If 900 bytes were reported and the log has 1,100 when the
  // answer comes, the last 200 remain. If the size can't be read, file_size() returns the largest
  // number, and nothing is cut.
  const auto reported = std::filesystem::file_size(file, error);
  app().http.send(*this,
                  {.url = std::string(address) + std::string(ERROR_REPORT),
                   .method = "POST",
                   .body = Form().add("action", "report_error").add("data", *report),
                   .headers = {{"User-Agent", "Quissel Network Agent/1.00"},
                               {"Content-Type", "application/x-www-form-urlencoded"},
                               {"Accept-Language", "en-US"}}},
                  [this, reported](const engine::HttpAnswer& answer) {
                    if (answer.status != 200 || answer.body == "0") return;
                    if (const auto log = engine::readFile(file); log && log->size() >= reported)
                      engine::writeFile(file, std::string_view(*log).substr(reported));
                  });
}

}
