#pragma once
#include <string>

// Returns the text of a level from the archive of all levels. Throws if the archive or the level is missing.
std::string shippedLevel(const std::string& name);
