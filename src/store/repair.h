// Repairs damaged database files.
//
// At each start, the program calls finishRepair(), then isDamaged(). It repairs a damaged file with rescueRows() and
// replaceDamagedFile(). When all tables are there, keepCopy() copies the file for the next repair.
#pragma once
#include <filesystem>
#include <set>
#include <string>

#include "store/damage.h"

namespace store {

// Reads the whole file. An empty one counts as damaged if there is a copy of it.
bool isDamaged(const std::filesystem::path& file);

// Keeps a copy of a sound database beside it, unless the disk is full or the database very large.
void keepCopy(Database&, const std::filesystem::path& file);
std::filesystem::path copyOf(const std::filesystem::path& file);

// Writes a new database beside a damaged one, with all rows that can still be read: in each table, the rows
// before the first damage and those after the last one. If there is a copy, the others come from it. Returns the
// names of the tables that are complete.
std::set<std::string> rescueRows(const std::filesystem::path& file);

// Replaces the damaged file by the new one. Damaged files are never deleted, because more might be rescued later.
void replaceDamagedFile(const std::filesystem::path& file);

// Call it before a database is opened. If the damaged file has gone, and the new one hasn't taken its place, it
// does so now: the program was killed meanwhile, or somebody has moved the damaged file away.
void finishRepair(const std::filesystem::path& file);

}
