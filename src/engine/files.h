// Files and digests. For everything else about files use std::filesystem.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::optional<std::string> readFile(const std::filesystem::path&);  // nothing: missing or unreadable
// Makes missing folders, writes beside the old file and renames: a crash leaves the old or the new file,
// never half.
bool writeFile(const std::filesystem::path&, std::string_view bytes);
bool writePrivateFile(const std::filesystem::path&, std::string_view bytes);  // only its owner may read it
bool appendFile(const std::filesystem::path&, std::string_view bytes);

// Whether a name from outside may become the name of a file: it stays in its folder, and isn't hidden there.
bool isFileName(std::string_view);

// The nearest folder above the program, or else above the present one, that holds all of these. Empty: none.
std::filesystem::path folderWith(std::initializer_list<const char*> names);

std::string hex(std::string_view bytes);  // two lower-case digits each
std::string md5Hex(std::string_view);     // 32 digits
std::string hmacMd5Hex(std::string_view key, std::string_view text);

}
