#pragma once
#include <filesystem>

#include "problems.h"
#include "translations.h"

namespace content {

// Checks the interface texts of content/texts.json and writes them to assets/texts, unless `isCheck`. Missing
// translations are noted, because the game shows the English text instead.
void buildTexts(const std::filesystem::path& root, bool isCheck, Translations&, Problems&);

}
