#pragma once
#include <unistd.h>

#include <filesystem>
#include <nlohmann/json_fwd.hpp>

#include "problems.h"
#include "translations.h"

namespace content {

// Writes all tables of content/dictionary into a new database file.
void buildDictionary(const std::filesystem::path& root, const std::filesystem::path& database, Translations&,
                     Problems&);

// A temporary dictionary. It replaces the old one only if there are no mistakes.
struct Draft {
  std::filesystem::path file =
      std::filesystem::temp_directory_path() / ("dictionary-" + std::to_string(getpid()) + ".db");
  Draft() { std::filesystem::remove(file); }
  ~Draft() { std::filesystem::remove(file); }
};

}
