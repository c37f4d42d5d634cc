#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace content {

// Pictures that the tables name and that don't exist.
std::vector<std::string> missingPictures(const std::filesystem::path& root,
                                         const std::filesystem::path& database);

}
