#pragma once
#include <string>

namespace content {

// The marks that the game fills in or colours (#, ##1, ##N, @word@)
// must be the same in every language. Gives what differs, or nothing.
std::string compareMarks(const std::string& english, const std::string& translation);

// Texts of this shape would be read as a list.
bool looksLikeList(const std::string& text);

}
