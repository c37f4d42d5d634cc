#pragma once
#include <filesystem>

#include "problems.h"
#include "translations.h"

namespace content {

// Builds data/main.db from content/dictionary. If there are mistakes, the old file stays. With `isCheck` it always
// stays, and it is a mistake if it is older than its sources.
void updateDictionary(const std::filesystem::path& root, bool isCheck, Translations&, Problems&);

}
