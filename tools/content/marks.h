#pragma once
#include <string>
#include <string_view>

namespace content {

// A translation must have the same marks as the English text: #, ##1, @word@. Returns the difference, or an
// empty text.
std::string compareMarks(const std::string& english, const std::string& translation);

// In a French text, replaces ' by the printed apostrophe, and the spaces before ! ? : ; by no-break spaces, so
// that no line begins with these signs. After a mark such as ##1, the space stays, because a mark must be a
// separate word.
std::string typeset(std::string_view language, const std::string& text);

// True for a text in [] or {}. Tables contain lists and objects in this form.
bool looksLikeList(const std::string& text);

}
