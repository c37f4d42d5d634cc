// Rescues data from a damaged database file.
#pragma once
#include <filesystem>

#include "store/sqlite.h"

namespace store {

// Copies all rows that can still be read into an empty database, from both ends of each table. Returns their
// number.
int copyReadableRows(const std::filesystem::path& from, Database& to);

// Moves a damaged database and its log files away and returns the new path. Damaged files are never deleted,
// because more might be rescued later.
std::filesystem::path moveDamagedFile(const std::filesystem::path& file);

}
