#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "problems.h"

namespace content {

// Pictures that the tables name and that don't exist.
std::vector<std::string> missingPictures(const std::filesystem::path& root,
                                         const std::filesystem::path& database);

// Checks that each sheet has the frames that its kind of unit needs.
void checkSheets(const std::filesystem::path& root, const std::filesystem::path& database, Problems&);

}
