// Filters for texts that players write for each other: names and messages.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace server {

bool isValidName(std::string_view);
// Keeps only letters, digits, common signs and spaces. `longest`: in bytes; a longer text is cut between two
// characters.
std::string filterText(std::string_view, std::size_t longest);
// Replaces capital letters by small ones. The server treats two names as equal if the results are equal.
std::string foldCase(std::string_view);

}
