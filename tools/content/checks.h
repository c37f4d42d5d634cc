#pragma once
#include <filesystem>

#include "problems.h"

namespace content {

// Opens the finished dictionary as the game does, once for each edition, and looks for what would go wrong in
// play.
void checkDictionary(const std::filesystem::path& root, const std::filesystem::path& database, Problems&);

}
