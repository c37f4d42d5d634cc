// Rescues data from a damaged database file.
#pragma once
#include <filesystem>

#include "store/sqlite.h"

namespace store {

bool isSound(Database&);  // reads the whole file

// Keeps a copy of a sound database beside it, unless the disk is full.
void keepCopy(Database&, const std::filesystem::path& file);

// Replaces a damaged database by a new one that contains all rows that can still be read: in each table, the
// rows before the first damage and those after the last one. If there is a copy, the others come from it.
// Returns the new path of the damaged file. Damaged files are never deleted, because more might be rescued later.
std::filesystem::path replaceDamagedFile(const std::filesystem::path& file);

// Call it before a database is opened. If the program was killed while the new file took the damaged one's
// place, there is no file, and the new one waits under another name.
void finishRepair(const std::filesystem::path& file);

// A mark in the file that something was lost, and that the player hasn't been told yet. A repaired file has it.
bool hasLosses(Database&);
void markLosses(Database&, bool);

}
