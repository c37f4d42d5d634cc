#pragma once
#include <filesystem>

#include "problems.h"

namespace content {

// Checks the interface texts of content/texts and, unless only checking, writes them to assets/texts.
void buildTexts(const std::filesystem::path& root, bool isCheck, Problems&);

}
