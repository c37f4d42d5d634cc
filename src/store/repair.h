// Rescues data from a damaged database file.
#pragma once
#include <filesystem>

#include "store/sqlite.h"

namespace store {

// Replaces a damaged database by a new one that contains all rows that can still be read: in each table, the
// rows before the first damage and those after the last one. Returns the new path of the damaged file.
// Damaged files are never deleted, because more might be rescued later.
std::filesystem::path replaceDamagedFile(const std::filesystem::path& file);

}
