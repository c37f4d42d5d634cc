#pragma once
#include <filesystem>

#include "problems.h"
#include "translations.h"

namespace content {

// Checks the interface texts of content/texts.json and, unless only checking, writes them to assets/texts.
// What a language lacks is noted, for the game shows it in English.
void buildTexts(const std::filesystem::path& root, bool isCheck, Translations&, Problems&);

}
