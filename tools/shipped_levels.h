#pragma once
#include <string>

// Reads a level from the archive that is shipped with the game. Throws if it isn't there.
std::string shippedLevel(const std::string& name);
