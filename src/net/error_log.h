// Writes errors of the running game to a file, and sends them to the server at the next start.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/app.h"

namespace net {

class ErrorLog : public engine::Owner {
 public:
  explicit ErrorLog(engine::App&);  // also logs the last run's crash, unless the game was updated since

  // Each record contains the results of these two functions. app::Game sets the functions.
  std::function<std::string()> userid = [] { return "0"; }, lastServerRequest = [] { return ""; };

  void write(std::string_view message, std::string_view trace);
  // The report for the server, a JSON list; nullopt if the log is empty.
  std::optional<std::string> createReport() const;
  // Sends the report. After the server has stored it, empties the log, except for errors written meanwhile.
  void sendReport(std::string_view address);

 private:
  const std::filesystem::path file;
};

}
