#pragma once
#include <string>
#include <string_view>

namespace content {

// The marks that the game fills in or colours (#, ##1, ##N, @word@)
// must be the same in every language. Gives what differs, or nothing.
std::string compareMarks(const std::string& english, const std::string& translation);

// As it is set in print: no sign of a French sentence begins a line. A mark stays a word of its own.
std::string typeset(std::string_view language, const std::string& text);

// Texts of this shape would be read as a list.
bool looksLikeList(const std::string& text);

}
