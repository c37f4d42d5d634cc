// What players write for one another: names, messages. Everybody who draws it sees plain text.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace server {

bool isValidName(std::string_view);
// Without what the fonts lack and what would turn or colour the text around it, cut between letters after so
// many bytes. Empty: nothing of it can be read.
std::string filterText(std::string_view, std::size_t longest);
// In small letters, also beyond ASCII. Two names that are alike when folded are the same name.
std::string foldCase(std::string_view);

}
