#pragma once
#include <string>

// The text of a level, out of the archive that the game is shipped with. Throws where there is none.
std::string shippedLevel(const std::string& name);
