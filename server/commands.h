// The operator's commands. They also work while the server runs.
#pragma once
#include <filesystem>
#include <stdexcept>
#include <string>
#include <vector>

#include "server/database.h"

namespace server {

using Words = std::vector<std::string>;

struct UsageError : std::runtime_error {  // a mistake in the command line
  using std::runtime_error::runtime_error;
};
std::int64_t numberOf(const std::string& word);  // throws UsageError

struct Command {
  std::string_view name;
  std::size_t words;  // how many follow the name
  void (*run)(ServerDatabase&, const Words& words, const std::filesystem::path& data);
};
const Command* findCommand(std::string_view name);  // null: there is no such command
extern const char COMMANDS_HELP[];

}
