// Rescues data from a damaged database file.
#pragma once
#include <filesystem>

#include "store/sqlite.h"

namespace store {

// Copies the rows of each table into an empty database: from the start up to the first damage, and from the
// end back to the last damage. Returns the number of copied rows.
int copyReadableRows(const std::filesystem::path& from, Database& to);

// Moves a damaged database and its log files away and returns the new path. Damaged files are never deleted,
// because more might be rescued later.
std::filesystem::path moveDamagedFile(const std::filesystem::path& file);

}
