#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "problems.h"

namespace content {

// Pictures that the tables name and that don't exist.
std::vector<std::string> missingPictures(const std::filesystem::path& root,
                                         const std::filesystem::path& database);

// Checks that each unit has a sound, and a sprite sheet with all frames.
void checkPictures(const std::filesystem::path& root, const std::filesystem::path& database, Problems&);

}
