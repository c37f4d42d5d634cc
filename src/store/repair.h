#pragma once
#include <filesystem>

#include "store/sqlite.h"

namespace store {

// Copies what can still be read of a damaged database into an empty one, row by row, from both ends of each
// table. Answers the number of rows.
int copyReadableRows(const std::filesystem::path& from, Database& to);

// Moves a damaged database away, with all that belongs to it, and answers where to. Every one is kept: somebody
// may yet read more of it.
std::filesystem::path moveDamagedFile(const std::filesystem::path& file);

}
