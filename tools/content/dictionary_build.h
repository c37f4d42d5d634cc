#pragma once
#include <filesystem>

#include "problems.h"
#include "translations.h"

namespace content {

// Writes all tables of content/dictionary into a new database file.
void buildDictionary(const std::filesystem::path& root, const std::filesystem::path& database, Translations&,
                     Problems&);

}
