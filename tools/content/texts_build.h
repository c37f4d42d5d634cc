#pragma once
#include <filesystem>

#include "problems.h"
#include "translations.h"

namespace content {

// Checks the interface texts of content/texts.json and writes them to assets/texts, unless `isCheck`. A
// missing translation is no problem, only a gap in `Translations`: the game shows the English text instead.
void buildTexts(const std::filesystem::path& root, bool isCheck, Translations&, Problems&);

}
