// Keeps a copy of each database, which takes its place when the disk has damaged it.
#pragma once
#include <filesystem>

#include "store/sqlite.h"

namespace store {

std::filesystem::path copyPath(const std::filesystem::path& file);

// Call it before a database is opened. Reads the whole file. If there is a copy, a missing or empty file counts as
// damaged, too.
bool isDamaged(const std::filesystem::path& file);

// Moves a damaged file away and puts its copy in its place. If the program is killed meanwhile, the next start does
// the rest. Returns false if there is no sound copy: then nothing has changed.
[[nodiscard]] bool replaceByCopy(const std::filesystem::path& file);
// Renames the file, because somebody might rescue more by hand.
void moveAway(const std::filesystem::path& file);

// Copies a sound database, unless the disk is full or the database very large.
void keepCopy(Database&, const std::filesystem::path& file);

}
