#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "problems.h"

namespace content {

// Pictures that the tables name and that don't exist.
std::vector<std::string> missingPictures(const std::filesystem::path& root,
                                         const std::filesystem::path& database);

// Checks that the units' sounds exist, that no frame is missing in their sprite sheets, and that each building of the
// home base has an outline.
void checkPictures(const std::filesystem::path& root, const std::filesystem::path& database, Problems&);

}
