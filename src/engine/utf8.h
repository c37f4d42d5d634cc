// Texts are UTF-8: a letter takes one to four bytes.
#pragma once
#include <string_view>

namespace engine {

int letters(std::string_view text);                                       // how many
std::string_view part(std::string_view text, int first, int count = -1);  // letters from 0; -1: to the end
std::string_view cut(std::string_view text, std::size_t bytes);           // at most so many, no broken letter

char32_t nextLetter(std::string_view text, std::size_t& at);  // and moves on; a broken byte is U+FFFD

}
