// Filters for texts that players write for each other: names and messages.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace server {

bool isValidName(std::string_view);
// Removes characters that the game's fonts lack, and signs that would colour the text around them or change its
// direction. `longest`: in bytes; no character is cut in half. Empty: nothing readable is left.
std::string filterText(std::string_view, std::size_t longest);
// Unicode case folding for the scripts that names may use. Two names are equal if their folded forms are.
std::string foldCase(std::string_view);

}
