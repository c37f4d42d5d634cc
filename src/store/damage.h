// Finds damage in database files, and notes in a file that something was lost.
#pragma once
#include <filesystem>
#include <set>
#include <string>

#include "store/sqlite.h"

namespace store {

// Checks the whole database, or one table. Only the latter also compares the table with its indexes, because that
// takes seconds for a million rows.
bool isSound(Database&, const std::string& table = "");

// Name and type of each column, such as "status INTEGER 0"; the 0 says that it isn't part of the primary key.
std::set<std::string> columnsOf(Database&, const std::string& table);

// A flipped bit can rename a table or a column. SQLite doesn't notice that, and the program would create an empty
// one beside it. So a file contains a checksum of the names and types of all columns. signColumns() updates it.
void signColumns(Database&);
// `copy`: a former copy of the file. Without it, nobody can say which names were right.
bool areNamesDamaged(Database&, const std::filesystem::path& copy);

// A mark in the file that something was lost, and that nobody has been told yet. A repaired file has it.
bool hasLosses(Database&);
void markLosses(Database&, bool);

}
