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
  explicit ErrorLog(engine::App&);  // also reads what a crash of the last run has left

  // Fields of each record. The game sets these functions as soon as it knows the values.
  std::function<std::string()> userid = [] { return "0"; }, lastServerRequest = [] { return ""; };

  void write(std::string_view message, std::string_view trace);
  // The log as a JSON list; nothing: it is empty.
  std::optional<std::string> createReport() const;
  // Sends the report, and removes its records from the file when the server has them. Newer records stay.
  void sendReport(std::string_view address);

 private:
  const std::filesystem::path file;
};

}
