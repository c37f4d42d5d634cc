// Functions for UTF-8 texts, in which a letter takes one to four bytes.
#pragma once
#include <string_view>

namespace engine {

int letters(std::string_view text);
// A part of the text. `first` (from 0) and `count` are in letters; count -1: to the end.
std::string_view part(std::string_view text, int first, int count = -1);
// The start of the text: at most this many bytes, without a broken letter at the end.
std::string_view cut(std::string_view text, std::size_t bytes);

char32_t nextLetter(std::string_view text, std::size_t& at);  // moves `at` on; a broken byte is U+FFFD

}
