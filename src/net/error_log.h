// What went wrong in a running game is written down and
// sent to the server at the next start; the game goes on.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/app.h"

namespace net {

class ErrorLog : public engine::Owner {
 public:
  explicit ErrorLog(engine::App&);  // takes over what a crash of the last run has left

  // What a record tells beside the error; the game sets them as soon as it knows.
  std::function<std::string()> userid = [] { return "0"; }, lastServerRequest = [] { return ""; };

  void write(std::string_view message, std::string_view trace);
  // The records of this version as a JSON list; nothing: there is nothing to tell.
  std::optional<std::string> createReport() const;
  // What was reported leaves the file when the server has it; what came meanwhile stays.
  void sendReport(std::string_view address);

 private:
  const std::filesystem::path file;
};

}
