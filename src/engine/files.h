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

std::string md5Hex(std::string_view);  // 32 lower-case hex digits
std::string hmacMd5Hex(std::string_view key, std::string_view text);

}
