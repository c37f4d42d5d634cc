#pragma once
#include <string>
#include <string_view>

namespace content {

// A translation must have the same marks as the English text: #, ##1, @word@. Returns the difference, or an
// empty text.
std::string compareMarks(const std::string& english, const std::string& translation);

// Applies the typographic rules of a language: no line of a French text begins with a punctuation mark. Marks
// stay separate words.
std::string typeset(std::string_view language, const std::string& text);

// The build would read such a text as a list.
bool looksLikeList(const std::string& text);

}
